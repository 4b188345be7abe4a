import QtQuick
import Tamiro.Auth
import Tamiro.Core

// The other ways to sign in, below the form: Apple's and Google's, each where there is such a sign-in.
Column {
    id: ways

    required property string keyPrefix

    width: parent.width
    visible: appleSupported.state || googleSupported.state
    spacing: 12
    bottomPadding: 12

    GoogleSignInAction { id: google }
    AppleSignInAction { id: apple }
    GoogleSignInSupported { id: googleSupported }
    AppleSignInSupported { id: appleSupported }

    AuthOrDivider {}
    AppleSignInButton {
        objectName: ways.keyPrefix + "-apple-signin"
        visible: appleSupported.state
        loading: apple.state.loading
        onStarted: apple.notifier.submit().then(ways, null,
            () => Overlays.showTamiroNotice(AuthError.appleSignInErrorMessage(), TamiroNoticeVariant.Warning))
    }
    GoogleSignInButton {
        objectName: ways.keyPrefix + "-google-signin"
        visible: googleSupported.state
        loading: google.state.loading
        onStarted: google.notifier.submit().then(ways, null,
            () => Overlays.showTamiroNotice(AuthError.googleSignInErrorMessage(), TamiroNoticeVariant.Warning))
    }
}

import QtQuick
import Tamiro.Auth
import Tamiro.Core

// The other ways to sign in, below the form: the Google button always, Apple's where there is such a sign-in.
Column {
    id: ways

    required property string keyPrefix

    width: parent.width
    spacing: 12

    GoogleSignInAction { id: google }
    AppleSignInAction { id: apple }
    AppleSignInSupported { id: appleSupported }

    Loader {
        width: parent.width
        active: appleSupported.state
        visible: active
        sourceComponent: AppleSignInButton {
            objectName: ways.keyPrefix + "-apple-signin"
            loading: apple.state.loading
            onStarted: apple.notifier.submit().then(ways, null,
                () => Overlays.showTamiroNotice(AuthError.appleSignInErrorMessage(), TamiroNoticeVariant.Warning))
        }
    }
    GoogleSignInButton {
        objectName: ways.keyPrefix + "-google-signin"
        loading: google.state.loading
        onStarted: google.notifier.submit().then(ways, null,
            () => Overlays.showTamiroNotice(AuthError.googleSignInErrorMessage(), TamiroNoticeVariant.Warning))
    }
}

import Tamiro.Core

// Stands where the user enters a secret, while no key service takes it: `NotKeptNotice { message: … }`. It says that the
// program forgets the secret when it ends.
TamiroNoticeCard {
    width: parent.width
    variant: TamiroNoticeVariant.Info
    visible: notKept.state

    SecretsNotKeptState { id: notKept }
}

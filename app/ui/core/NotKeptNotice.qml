import Tamiro.Core

// Says where a secret is given that it is gone once the program ends, on a computer without a key service:
// `NotKeptNotice { message: … }`.
TamiroNoticeCard {
    width: parent.width
    variant: TamiroNoticeVariant.Info
    visible: missing.state

    KeyServiceMissingState { id: missing }
}

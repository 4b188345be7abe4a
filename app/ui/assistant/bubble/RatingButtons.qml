import QtQuick
import Tamiro.Assistant
import Tamiro.L10n

// What the learner thinks of a reply. Pressing the present rating takes it back.
Row {
    id: buttons

    required property var record // an AssistantRow
    readonly property int rating: MessageActions.ratingOf(record, ratings.state?.value)
    readonly property bool isReady: !busy && !ratings.state.loading
    property bool busy: false

    function rate(wanted) {
        busy = true;
        MessageActions.rate(record, wanted === rating ? MessageActions.NoRating : wanted).then(buttons, () => busy = false);
    }

    ReplyRatings { id: ratings }

    MessageButton {
        objectName: "assistant-message-rating-retry"
        visible: ratings.state.hasFailure
        icon.name: "refresh"
        text: L10n.t("assistant.feedbackLoadRetry")
        onClicked: ratings.invalidate()
    }
    MessageButton {
        objectName: "assistant-message-helpful"
        visible: !ratings.state.hasFailure
        enabled: buttons.isReady
        loading: buttons.busy
        chosen: buttons.rating === MessageActions.Helpful
        icon.name: "thumb-up"
        text: L10n.t("assistant.helpfulResponse")
        on: chosen
        onClicked: buttons.rate(MessageActions.Helpful)
    }
    MessageButton {
        objectName: "assistant-message-unhelpful"
        visible: !ratings.state.hasFailure
        enabled: buttons.isReady
        chosen: buttons.rating === MessageActions.Unhelpful
        icon.name: "thumb-down"
        text: L10n.t("assistant.unhelpfulResponse")
        on: chosen
        onClicked: buttons.rate(MessageActions.Unhelpful)
    }
}

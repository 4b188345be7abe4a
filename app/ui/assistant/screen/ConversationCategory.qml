import QtQuick
import Tamiro.L10n

// What conversations are about, by the name of their ChatScopeKind.
QtObject {
    readonly property var names: ["general", "word", "wordbook", "quiz"]

    function labelOf(name) {
        switch (name) {
        case "word": return L10n.t("words.title");
        case "wordbook": return L10n.t("wordbooks.title");
        case "quiz": return L10n.t("quiz.title");
        }
        return L10n.t("assistant.sessionTitleGeneral");
    }
}

import QtQuick
import Tamiro.Core
import Tamiro.GameOcr
import Tamiro.L10n

// What there is to tell of reading a game: how it goes, and what came of the last text.
Item {
    id: news

    property var snapshot // a GameVocabularySnapshot
    property string remark
    readonly property string found: {
        const { phase, code, total } = snapshot;
        return phase === "loading" ? "" : total > 0 ? L10n.t("gameOcr.wordCount", { count: total })
            : code !== "ready" ? L10n.t(GameOcrMessages.gameOcrMessage(code)) : "";
    }
    readonly property string translation: snapshot.translationStatus === "ready" ? snapshot.translation
        : snapshot.translationStatus === "error" ? L10n.t("gameOcr.translationFailed") : ""

    News { message: news.remark }
    News { message: news.found }
    News { message: news.translation }
}

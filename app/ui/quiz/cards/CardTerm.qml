import QtQuick
import Tamiro.Quiz
import Tamiro.Theme
import Tamiro.Words

// The word of a card, as large as it can stand there.
KanjiText {
    style: {
        const font = Theme.displayLarge;
        const scale = text.length <= 5 ? 1.35 : text.length <= 9 ? 1 : 0.7;
        return Qt.font({ family: font.family, weight: font.weight, pixelSize: Math.round(font.pixelSize * scale) });
    }
    horizontalAlignment: Text.AlignHCenter
}

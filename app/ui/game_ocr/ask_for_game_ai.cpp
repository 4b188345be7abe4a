#include "app/ui/game_ocr/ask_for_game_ai.h"

#include "l10n/texts.h"

Task<bool> askForGameAi(std::shared_ptr<Overlays> overlays, QString title, QString message, QString confirmKey)
{
    const QVariant agreed =
        co_await overlays->showDialog({qmlType(u"Tamiro.GameOcr"_s, u"GameAiDialog"_s),
                                       {{u"title"_s, title}, {u"message"_s, message}, {u"confirmKey"_s, confirmKey}}});
    co_return agreed.toBool();
}

Task<bool> askToSendCapture(std::shared_ptr<Overlays> overlays, AiProvider provider, QString confirmKey)
{
    return askForGameAi(overlays, textOf("gameOcr.aiConfirmTitle"),
                        textOf("gameOcr.aiConfirmMessage", {{"provider", infoOf(fixedModel(provider)).label},
                                                            {"vendor", infoOf(provider).company}}),
                        confirmKey);
}

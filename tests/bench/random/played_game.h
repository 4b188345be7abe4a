#pragma once
#include "app/data/game/game_ai.h"
#include "app/native/game_ocr/profiles/game_profile_controller.h"
#include "platform/channels/channels_provider.h"
#include "tests/support/scripted_bridge.h"

#include <QRandomGenerator>

// A game beside the program that says something else now and then, and a model that reads it as well.
class PlayedGame
{
public:
    PlayedGame()
    {
        m_bridge.choose({100, 100, 300, 80});
        m_bridge.listening.reset(); // the program listens
    }

    std::vector<ProviderOverride> overrides()
    {
        const std::optional<GameAiConfiguration> key{
            {.maskedKey = QStringLiteral("sk-…1"), .model = AiModel::openaiLuna}};
        return {overrideWith(channelsProvider, [this](Ref) { return m_bridge.bridge->channels(); }),
                overrideWith(gameVisionConfigurationProvider, [key](Ref) { return key; }),
                overrideWith(gameTranslationConfigurationProvider, [key](Ref) { return key; }),
                overrideWith(gameAiOcrRecognizerProvider,
                             [](Ref) -> GameAiOcrRecognizer {
                                 return [](const QByteArray &, const CancelToken &) {
                                     return Task<QString>::ready(QStringLiteral("夜空に星が光る"));
                                 };
                             }),
                overrideWith(gameTextTranslatorProvider, [](Ref) -> GameTextTranslator {
                    return [](const QString &text, const CancelToken &) { return Task<QString>::ready(text); };
                })};
    }

    void goOn(QRandomGenerator &random)
    {
        static const QStringList dialogues{QStringLiteral("学校で日本語を勉強する"), QStringLiteral("空が青い"),
                                           QStringLiteral("猫がいる\n犬が走る"), QString()};
        m_bridge.script.failure = random.bounded(30) == 0 ? int(ScreenFailure::TimedOut) : -1;
        m_bridge.script.show(dialogues[random.bounded(int(dialogues.size()))]);
        if (m_bridge.host.selectors == 0)
            return;
        if (random.bounded(3) == 0)
            Q_EMIT m_bridge.host.selectionCancelled();
        else
            Q_EMIT m_bridge.host.areaDragged(m_bridge.screen.shownMonitors.first(), {100, 100, 300, 80});
    }

    // Nobody draws regions by chance.
    void describe(ProviderContainer &container)
    {
        if (m_saving && !m_saving->task().isDone())
            return;
        const GameProfileState state = container.read(gameProfileProvider);
        if (state.loading || !state.profiles.isEmpty())
            return;
        const QVariantList regions{QVariant::fromValue(CaptureRegion{
                                       .id = QStringLiteral("name"), .label = QStringLiteral("Name"), .right = 0.5}),
                                   QVariant::fromValue(CaptureRegion{
                                       .id = QStringLiteral("line"), .label = QStringLiteral("Line"), .left = 0.5})};
        const GameProfileTarget window{QStringLiteral("w:7"), QStringLiteral("window"), QStringLiteral("/games/game"),
                                       QStringLiteral("Game"), QStringLiteral("game · Game")};
        m_saving = container.notifier(gameProfileProvider)
                       .save({}, QStringLiteral("Game"), regions, QVariant::fromValue(window));
    }

private:
    ScriptedBridge m_bridge;
    std::optional<Reply> m_saving;
};

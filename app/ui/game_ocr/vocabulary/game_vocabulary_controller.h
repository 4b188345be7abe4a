#pragma once
#include "app/domain/game/game_event.h"
#include "platform/state/provider.h"
#include "platform/state/provider_watcher.h"
#include "platform/state/reply.h"

// The words of the last recognised text, and what goes on around them.
struct GameVocabularyState
{
    Q_GADGET
    Q_PROPERTY(GameVocabularySnapshot snapshot MEMBER snapshot CONSTANT)
    Q_PROPERTY(bool autoAi MEMBER autoAi CONSTANT)
    Q_PROPERTY(bool autoTranslation MEMBER autoTranslation CONSTANT)
    Q_PROPERTY(bool liveAi MEMBER liveAi CONSTANT)
    Q_PROPERTY(bool aiReading MEMBER aiReading CONSTANT)
    Q_PROPERTY(bool autoAiBusy MEMBER autoAiBusy CONSTANT)
    Q_PROPERTY(bool canReadWithAi MEMBER canReadWithAi CONSTANT)
    Q_PROPERTY(bool canReadScreenWithAi MEMBER canReadScreenWithAi CONSTANT)
    Q_PROPERTY(QString aiFailure MEMBER aiFailure CONSTANT)
    Q_PROPERTY(int epoch MEMBER epoch CONSTANT)
public:
    GameVocabularySnapshot snapshot = {};
    bool autoAi = false; // the switches, which are off at each start
    bool autoTranslation = false;
    bool liveAi = false;              // the screen is captured for a model again and again
    bool aiReading = false;           // a model reads now
    bool autoAiBusy = false;          // by itself
    bool canReadWithAi = false;       // the picture of the last result
    bool canReadScreenWithAi = false; // the chosen region
    QString aiFailure = {};           // of reading by itself
    int epoch = 0;                    // grows whenever all of this is cleared

    bool operator==(const GameVocabularyState &) const = default;
};

// Makes words of recognised text, whichever way it comes, and has the window above the game show them too. It works as
// long as the program does, from the first look at it.
class GameVocabularyController : public Notifier<GameVocabularyState>
{
    Q_OBJECT
public:
    GameVocabularyState build() override;

    struct Analysis
    {
        bool force = false; // also when nothing has changed
        bool fromAi = false;
        bool translateSource = false;
    };
    Task<> analyze(QString text, Analysis how);
    Q_INVOKABLE Reply analyze(const QString &text) { return analyze(text, Analysis()); }
    Q_INVOKABLE Reply analyzeEdited(const QString &text); // that the user has changed or chosen
    // Of a run of a capture profile. Without `forOverlay` the main window alone shows it.
    void acceptProfileText(const QString &text, bool forOverlay = true);
    // While the user works on the text, newer ones wait.
    Q_INVOKABLE void holdLiveText(bool hold);
    Q_INVOKABLE void clear();

    // Have the picture read by a model: the chosen region captured anew, or that of the last result.
    Q_INVOKABLE Reply readWithAi(bool captureFresh);
    Q_INVOKABLE Reply readImmediatelyWithAi();
    Q_INVOKABLE void startLiveAi();
    Q_INVOKABLE Reply stopLiveAi();
    // Both stay off without a consent and a key.
    Q_INVOKABLE void setAutoAi(bool on);
    Q_INVOKABLE void setAutoTranslation(bool on);
    Q_INVOKABLE void retryTranslation();

    Q_INVOKABLE Reply loadBooks();
    Task<> act(GameWordAction action);
    Q_INVOKABLE Reply act(const QVariant &action) { return act(action.value<GameWordAction>()); }
};
extern const NotifierProvider<GameVocabularyController> gameVocabularyProvider;

class GameVocabulary : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    GameVocabulary() : ProviderWatcher(watching(gameVocabularyProvider)) {}
};

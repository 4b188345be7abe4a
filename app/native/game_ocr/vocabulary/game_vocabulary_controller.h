#pragma once
#include "app/data/auth/user_work.h"
#include "app/native/game_ocr/game_ocr_bridge.h"
#include "app/native/game_ocr/vocabulary/found_words.h"
#include "app/native/game_ocr/vocabulary/held_text.h"
#include "app/native/game_ocr/vocabulary/live_ai_reading.h"
#include "app/native/game_ocr/vocabulary/text_translation.h"
#include "platform/state/reply.h"

// The words of the last recognized text, and what goes on around them.
struct GameVocabularyState
{
    Q_GADGET
    Q_PROPERTY(GameVocabularySnapshot snapshot MEMBER snapshot CONSTANT)
    Q_PROPERTY(bool autoAi MEMBER autoAi CONSTANT)
    Q_PROPERTY(bool autoTranslation MEMBER autoTranslation CONSTANT)
    Q_PROPERTY(bool liveAi MEMBER liveAi CONSTANT)
    Q_PROPERTY(bool aiReading MEMBER aiReading CONSTANT)
    Q_PROPERTY(QString aiFailure MEMBER aiFailure CONSTANT)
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

// Makes words of recognized text, whichever way it comes, and has the window above the game show them too. It works as
// long as the program does, from the first look at it. Each subject has a file of its own beside this one.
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
    // Of a run of a capture profile, or of live reading by a model. Without `forOverlay` the main window alone shows
    // it.
    void acceptProfileText(const QString &text, bool forOverlay = true);
    // While the user works on the text, newer ones wait.
    void holdLiveText(bool hold);
    Q_INVOKABLE void clear();

    // Have the picture read by a model: the chosen region captured anew, or that of the last result.
    Q_INVOKABLE Reply readWithAi(bool captureFresh);
    Reply readImmediatelyWithAi();
    Reply startLiveAi();
    Reply stopLiveAi();
    // Both stay off without a consent and a key.
    void setAutoAi(bool on);
    Q_INVOKABLE void setAutoTranslation(bool on);
    Q_INVOKABLE void retryTranslation();

    Q_INVOKABLE Reply loadBooks();
    Task<> act(GameWordAction action);
    Q_INVOKABLE Reply act(const QVariant &action) { return act(action.value<GameWordAction>()); }

private:
    // What is shown (game_vocabulary_controller.cpp)
    using Change = std::function<void(GameVocabularySnapshot &)>;
    void change(const Change &change); // what the user was about to do with the rows is out of date
    void refresh();                    // it is not: only their marks, the translation or a progress have changed
    void show(GameVocabularySnapshot next);
    void showSwitches(); // here only
    void showAbove();
    GameVocabularyState stateWith(GameVocabularySnapshot snapshot) const;
    void clear(const Change &alsoChange);
    UserWork userWork() const { return ref.read(userWorkProvider); }
    void forgetUser();
    void changeLanguage();

    // What the program around us reads (recognized_text.cpp)
    enum class Reset { Done, Running, Failed };
    Task<> resetNative();
    Task<> resetBeforeReading();
    Task<> resetAndStart();
    void receive(const GameOcrEvent &event);
    void receiveState(const GameOcrStateEvent &event);
    void receiveResult(const GameOcrResultEvent &result, bool isReplay);
    void accept(const GameOcrResultEvent &result, const QString &identity);
    Task<> acceptUnlessRead(GameOcrResultEvent result, QString identity, UserWork work);

    // Words of a text (word_lookup.cpp)
    Task<> lookUp(QString text, Analysis how, AppLanguage language, UserWork work);
    void showNoNewWords(GameVocabularyPhase phase, const QString &code, const QString &text);
    Task<> markRegistered(UserWork work);

    // Reading by a model (ai_reading.cpp)
    struct AiReading
    {
        bool captureFresh = false;
        bool forOverlay = false;
        std::optional<QString> automaticSource = {}; // the recognized text that it replaces
    };
    bool canReadWithAi() const;
    bool canReadScreenWithAi() const;
    Task<> readWithAi(AiReading how);
    UserWork showAiReading(const AiReading &how);
    Task<> readPicture(AiReading how, UserWork work);
    Task<QByteArray> pictureToRead(bool captureFresh);
    Task<> takeAiText(QString text, bool isAutomatic);
    void noteAiFailure(const QString &code);
    void failAiReading(const std::exception_ptr &failure, bool isAutomatic);
    CancelToken beginAiReading();
    bool cancelAiReading(); // gives whether there was one
    void useRecognizedText();
    void disableAutoAi();
    void tellLiveAi(bool begins = false);
    Task<> beginLiveAi();
    LiveAiReading::Game liveGame();
    Task<std::optional<QString>> readLivePicture(QByteArray picture);

    // What the user does with the words (word_actions.cpp)
    Task<> loadOwnBooks(UserWork work);
    void choose(const QString &bookId);
    Task<> add(QString rowId, QString bookId);

    std::shared_ptr<GameOcrBridge> m_bridge;
    std::shared_ptr<void> m_listening;
    FoundWords m_words;
    HeldText m_held;
    std::shared_ptr<TextTranslation> m_translation;
    std::shared_ptr<LiveAiReading> m_live;

    bool m_forOverlay = true;           // else what is shown is for the main window alone
    GameVocabularySnapshot m_above;     // what the window above the game shows
    QString m_saveFailure;              // shown until the user does something else
    std::shared_ptr<const int> m_epoch; // another one after each clearing
    CancelToken m_saving;               // goes on after a clearing, but not for another user

    Reset m_reset = Reset::Done; // so that nothing read for one user is taken for another's
    CancelToken m_resetting;
    bool m_profileWasStopped = false;
    bool m_nativeRunning = false;
    GameOcrStateOrder m_states;
    qint64 m_acceptedSequence = -1; // results up to it are known
    qint64 m_screenSequence = -1;   // whose picture a model may read
    qint64 m_snapshotSequence = 0;
    std::optional<QString> m_acceptedIdentity;
    CancelToken m_comparison;

    struct Analysed
    {
        QString identity;
        AppLanguage language = {};
        bool operator==(const Analysed &) const = default;
    };
    std::optional<Analysed> m_analysed;
    QString m_foundIn; // identity of the text that the words were found in
    CancelToken m_lookup;
    CancelToken m_loadingBooks;

    AiSwitch m_autoAi;
    std::optional<CancelToken> m_aiReading;
    std::optional<QString> m_automaticSource;
    QByteArray m_freshAiPicture; // that the last reading of the screen was made from
    QString m_aiFailure;
    bool m_hasSavedSince = false; // a word, after that failure
    int m_emptyReadings = 0;      // in a row, by live reading
};
extern const NotifierProvider<GameVocabularyController> gameVocabularyProvider;

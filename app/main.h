#pragma once
#include "platform/state/container.h"

class Channels;
class QQuickView;

struct StartOptions
{
    QString dataFolder; // for settings and all local data; empty: the user's folders for this program
    std::vector<ProviderOverride> overrides;
    // In which a new user is greeted, if the interface speaks it: a tag such as "en-GB".
    std::function<QString()> firstLanguage = [] { return QString(); };
};

// The running application: what its window shows, and all its state.
class Tamiro
{
public:
    Tamiro(QQuickView &window, StartOptions options);
    ~Tamiro();
    Tamiro(const Tamiro &) = delete;
    Tamiro &operator=(const Tamiro &) = delete;

    ProviderContainer &container() { return *m_container; }

private:
    QQuickView &m_window;
    std::unique_ptr<ProviderContainer> m_container;
    std::vector<std::shared_ptr<void>> m_kept; // what must work as long as the application runs
};

// Once for the process, after the QGuiApplication exists.
void prepareApplication();

// Where the settings lie that the program uses by itself.
QString settingsFolder();
// And all other data of this machine.
QString localFolder();
// The one that this machine's user has chosen for programs, as a tag.
QString systemLanguage();

// Fills the window. Nothing when its root screen cannot be created.
std::unique_ptr<Tamiro> startTamiro(QQuickView &window, StartOptions options = {});

// Fills a small window, in place of all else, that says of another running program that it doesn't answer. Language and
// colours are those of the `settings` folder. The window needs what is returned.
std::shared_ptr<void> noAnswerMain(QQuickView &window, const QString &settings);

// Fills the small window above a game, and keeps what works behind it. None when its screen cannot be created.
std::shared_ptr<void> gameOverlayMain(QQuickView &window, std::shared_ptr<Channels> channels);

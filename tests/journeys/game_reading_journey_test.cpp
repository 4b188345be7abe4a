#include "app/native/game_ocr/game_ocr_controller.h"
#include "app/ui/core/picture_file.h"
#include "app/ui/game_ocr/vocabulary/game_vocabulary_controller.h"
#include "l10n/texts.h"
#include "platform/channels/channels_provider.h"
#include "tests/support/main_window.h"
#include "tests/support/scripted_bridge.h"

using namespace Qt::StringLiterals;

// A learner reads along in a game, and corrects what was read badly.
class GameReadingJourneyTest : public QObject
{
    Q_OBJECT
    DevServer server;
    ScriptedBridge bridge;
    std::optional<QString> pickedPicture;
    std::unique_ptr<MainWindow> window;

    GameOcrState native() { return window->container().read(gameOcrControllerProvider); }

private Q_SLOTS:
    void initTestCase()
    {
        bridge.listening.reset(); // the main window listens
        window = std::make_unique<MainWindow>(
            server, std::vector{overrideWith(channelsProvider, [this](Ref) { return bridge.bridge->channels(); }),
                                overrideWith(pictureFilePickerProvider, [this](Ref) -> PictureFilePicker {
                                    return [this](const QString &) {
                                        return Task<std::optional<QString>>::ready(pickedPicture);
                                    };
                                })});
        QTRY_COMPARE(window->location(), u"/login"_s);
        window->signIn();
        QTRY_COMPARE(window->location(), u"/words"_s);
        QVERIFY(window->click(u"desktop-game-open"_s));
        QTRY_COMPARE(window->location(), u"/game-ocr"_s);
    }
    void cleanupTestCase() { window.reset(); }

    void looks()
    {
        QTRY_VERIFY(window->find(u"game-ocr-scan-toggle"_s));
        window->takePictures(u"game-reading-empty"_s);
        window->view().resize(1440, 900);
        window->takePictures(u"game-reading-wide"_s);
        window->view().resize(960, 680);
        window->takePictures(u"game-reading-small"_s);
        window->theme().setTextScale(1.5);
        window->takePictures(u"game-reading-large-text"_s);
        QVERIFY(window->click(u"game-ocr-options-toggle"_s));
        QTRY_VERIFY(window->find(u"game-ocr-settings-done"_s));
        window->takePictures(u"game-settings-large-text"_s);
        window->theme().setTextScale(1);
        window->takePictures(u"game-settings"_s);
    }
};

int main(int argc, char **argv) { return runBridgeTest<QGuiApplication, GameReadingJourneyTest>(argc, argv); }
#include "game_reading_journey_test.moc"

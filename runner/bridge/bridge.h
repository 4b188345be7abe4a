#pragma once
#include "platform/recognition/text_recogniser.h"
#include "runner/bridge/bridge_host.h"

// What the bridge stands on. Tests give it a scripted one.
struct BridgeSystem
{
    ScreenAccess *screen = nullptr; // none: nothing can be read off the screen
    std::function<bool()> canRecognise = &canRecogniseText;
    std::function<std::unique_ptr<TextRecogniser>()> loadRecogniser = &loadTextRecogniser; // on the bridge's own thread
};

// Answers what `app` asks of the program around it: reading text off the screen and out of pictures, the overlay above
// a game, and the folder for attachments. `system.screen` and `host` outlive it.
class Bridge : public QObject
{
    Q_OBJECT
public:
    Bridge(QString dataFolder, BridgeSystem system, BridgeHost &host);
    ~Bridge() override;

    // Those of the main window's engine. Goes before the container that uses them, so that nothing waits for an answer.
    std::shared_ptr<Channels> channels() const;
};

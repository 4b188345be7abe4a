#include "platform/async/background.h"

namespace {

class BackgroundThreads : public QThreadPool
{
public:
    BackgroundThreads()
    {
        setMaxThreadCount(std::max(4, maxThreadCount())); // a long job mustn't keep short ones waiting
        qAddPostRoutine([] { backgroundThreads().waitForDone(); });
    }
};

} // namespace

QThreadPool &backgroundThreads()
{
    static BackgroundThreads threads;
    return threads;
}

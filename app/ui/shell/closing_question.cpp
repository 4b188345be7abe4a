#include "app/ui/shell/closing_question.h"

#include "app/routing/router.h"
#include "platform/desktop/bring_to_front.h"

#include <QEvent>
#include <QGuiApplication>

namespace {

class ClosingQuestion : public QObject
{
public:
    ClosingQuestion(QWindow &window, ProviderContainer &container) : m_window(window), m_container(container)
    {
        qGuiApp->installEventFilter(this);
    }
    bool eventFilter(QObject *target, QEvent *event) override
    {
        if (event->type() == QEvent::Quit)
            m_mayClose = true; // the windows are closed next
        if (event->type() != QEvent::Close || target != &m_window || m_mayClose)
            return false;
        if (!m_asking)
            ask(this, m_container.read(routerProvider)).detach();
        event->setAccepted(m_mayClose);
        return !m_mayClose;
    }

private:
    static Task<> ask(QPointer<ClosingQuestion> self, std::shared_ptr<Router> router)
    {
        const auto answer = router->mayCloseAll();
        if (answer.isDone()) {
            self->m_mayClose = answer.result();
            co_return;
        }
        self->m_asking = true;
        bringToFront(self->m_window);
        const bool agreed = co_await answer;
        if (!self)
            co_return;
        self->m_asking = false;
        self->m_mayClose = agreed;
        if (agreed)
            self->m_window.close();
    }

    QWindow &m_window;
    ProviderContainer &m_container;
    bool m_asking = false;
    bool m_mayClose = false;
};

} // namespace

std::shared_ptr<void> askBeforeClosing(QWindow &window, ProviderContainer &container)
{
    return std::make_shared<ClosingQuestion>(window, container);
}

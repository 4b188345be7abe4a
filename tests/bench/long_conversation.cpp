#include "app/data/local/stores.h"
#include "app/theme/fonts.h"
#include "app/theme/theme.h"
#include "app/ui/assistant/view_model/assistant_state.h"
#include "platform/state/provider_watcher.h"
#include "tests/bench/bench.h"
#include "tests/support/chat_stores.h"

#include <QQmlContext>
#include <QQuickView>
#include <QTest>

#include <cstdio>

using namespace Qt::StringLiterals;

namespace {

const QString passage =
    u"**食べる** means *to eat*, and what is eaten takes を. It is an ichidan verb, so る gives way:\n\n"
    "- 食べます, 食べない, 食べて\n- 毎朝パンを食べます。\n\n"
    "In stories 食う is rougher, and 召し上がる is for others: see `敬語`.\n\n"_s;

// The open conversation in a window; its last reply is being written.
class Conversation
{
public:
    explicit Conversation(int rowCount)
    {
        for (int i = 0; i < rowCount; ++i) {
            const QString id = QString::number(i);
            m_rows << (i % 2 ? answer(id, i, passage.repeated(3 + i % 5)) : question(id, i));
        }
        setProviderContainer(m_view.rootContext(), &m_container);
        m_view.engine()->addImportPath(u"qrc:/qml"_s);
        Theme::of(*m_view.engine()).setReducedMotion(true);
        m_view.setInitialProperties({{u"conversation"_s, state()}});
        m_view.setResizeMode(QQuickView::SizeRootObjectToView);
        m_view.resize(1120, 820);
        m_view.setSource(QUrl(u"qrc:/qml/Tamiro/Assistant/MessageList.qml"_s));
        m_view.show();
        QTest::qWait(300); // rows near the view are made in between
    }
    ~Conversation() { m_view.setSource({}); }

    void receivePiece()
    {
        m_reply += passage.mid(m_reply.size() % passage.size(), 12);
        m_rows.last() = answer(m_rows.last()->id, int(m_rows.size()), m_reply, ChatMessageStatus::streaming);
        m_view.rootObject()->setProperty("conversation", state());
    }
    // False at the beginning of the conversation.
    bool scrollUp()
    {
        QObject *list = m_view.rootObject()->findChild<QObject *>(u"assistant-messages"_s);
        QMetaObject::invokeMethod(m_view.rootObject(), "scrollBy", Q_ARG(QVariant, -200));
        QMetaObject::invokeMethod(m_view.rootObject(), "keepPlace");
        return !list->property("atYBeginning").toBool();
    }
    int items() { return countItems(*m_view.contentItem()); }

private:
    static int countItems(const QQuickItem &item)
    {
        int count = 1;
        for (const QQuickItem *child : item.childItems())
            count += countItems(*child);
        return count;
    }
    QVariant state()
    {
        m_state.setMessages(m_rows);
        return QVariant::fromValue(m_state);
    }

    ProviderContainer m_container{
        {overrideWith(preferenceStoreProvider, [](Ref) { return std::make_shared<PreferenceStore>(); })}};
    ChatRows m_rows;
    AssistantState m_state;
    QString m_reply;
    QQuickView m_view;
};

} // namespace

void benchLongConversation()
{
    loadFonts();
    const int few = Conversation(100).items();
    Conversation conversation(2000);
    const int many = conversation.items();

    const double slowest = longestGap([&] {
        QEventLoop loop;
        QTimer pieces, frames;
        QObject::connect(&pieces, &QTimer::timeout, &loop, [&] { conversation.receivePiece(); });
        QObject::connect(&frames, &QTimer::timeout, &loop, [&] {
            if (!conversation.scrollUp())
                loop.quit();
        });
        pieces.start(20);
        frames.start(16);
        loop.exec();
    });
    std::printf(
        "A conversation of 2,000 rows, scrolled through while 50 pieces a second arrive: the window stands still for "
        "%.1f ms at most (16); %d items, %d for 100 rows\n",
        slowest, many, few);
}

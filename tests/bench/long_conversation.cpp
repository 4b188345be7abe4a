#include "app/data/local/stores.h"
#include "app/theme/fonts.h"
#include "app/theme/theme.h"
#include "app/ui/assistant/view_model/assistant_state.h"
#include "app/ui/core/short_turns.h"
#include "platform/state/provider_watcher.h"
#include "tests/bench/bench.h"
#include "tests/support/chat_stores.h"

#include <QQmlContext>
#include <QQuickView>
#include <QTest>

#include <cstdio>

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
        makeInShortTurns(*m_view.engine());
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
        say(m_reply, ChatMessageStatus::streaming);
    }
    void say(const QString &text, ChatMessageStatus status)
    {
        m_rows.last() = answer(m_rows.last()->id, int(m_rows.size()), text, status);
        m_view.rootObject()->setProperty("conversation", state());
    }
    void narrow() { m_view.resize(m_view.width() - 40, m_view.height()); }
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

// The window's longest standstill in each step of a long reply.
static void benchLongReply(const char *name, const QString &text)
{
    Conversation conversation(4);
    const auto longest = [](const std::function<void()> &step) {
        return longestGap([&] {
            step();
            QEventLoop loop;
            QTimer::singleShot(500, &loop, &QEventLoop::quit);
            loop.exec();
        });
    };
    const double opened = longest([&] { conversation.say(text, ChatMessageStatus::streaming); });
    double piece = std::numeric_limits<double>::max();
    for (int i = 1; i <= 10; ++i)
        piece =
            std::min(piece, longest([&] { conversation.say(text + passage.left(i), ChatMessageStatus::streaming); }));
    const double finished = longest([&] { conversation.say(text, ChatMessageStatus::complete); });
    const double resized = longest([&] { conversation.narrow(); });
    std::printf("a reply of %lld letters, %s: a piece holds the window for %.1f ms (at most 16); its appearance for "
                "%.1f, its end for %.1f and a narrower window for %.1f (at most 100)\n",
                text.size(), name, piece, opened, finished, resized);
}

void benchLongReplies()
{
    loadFonts();
    const QString sentence = u"昔々、ある所におじいさんがいました。 옛날 어느 곳에 할아버지가 있었습니다."_s;
    benchLongReply("line by line", (sentence + u'\n').repeated(450));
    benchLongReply("without a line break", (sentence + u' ').repeated(450));
    benchLongReply("in paragraphs of a letter", u"あ\n\n"_s.repeated(20'000));
    benchLongReply("in one line", (sentence + u' ').repeated(27'000));
}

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

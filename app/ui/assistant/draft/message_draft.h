#pragma once
#include "app/domain/chat/chat_scope.h"
#include "app/routing/nav_guard.h"
#include "app/ui/assistant/draft/picked_files.h"
#include "app/ui/core/overlays.h"
#include "platform/state/records.h"

// Something attached to the message that is being written.
class DraftAttachment
{
    Q_GADGET
    QML_VALUE_TYPE(draftAttachment)
    Q_PROPERTY(int id MEMBER id CONSTANT)
    Q_PROPERTY(bool isPhoto READ isPhoto CONSTANT)
    Q_PROPERTY(bool isPdf READ isPdf CONSTANT)
    Q_PROPERTY(QString name READ name CONSTANT)
    Q_PROPERTY(QByteArray bytes READ bytes CONSTANT)
public:
    int id = 0;
    AcceptedAttachment file;

    bool isPhoto() const { return file.kind == AttachmentKind::image; }
    bool isPdf() const { return file.kind == AttachmentKind::pdf; }
    QString name() const { return file.name; }
    QByteArray bytes() const { return file.bytes; }
    bool operator==(const DraftAttachment &other) const { return id == other.id; }
};

QString attachmentRejectionText(AttachmentRejection reason);

// The next message of a conversation while it is being written: its text, and what it carries.
class MessageDraft : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("each conversation has its own")
    Q_PROPERTY(QString text READ text WRITE setText NOTIFY textChanged)
    Q_PROPERTY(bool webSearch READ webSearch WRITE setWebSearch NOTIFY changed)
    Q_PROPERTY(Records attachments READ attachments NOTIFY changed) // DraftAttachment
    Q_PROPERTY(int count READ count NOTIFY changed)
    Q_PROPERTY(bool attaching MEMBER m_attaching NOTIFY attachingChanged) // what was chosen isn't here yet
public:
    MessageDraft(ProviderContainer *container, QObject *parent) : QObject(parent), m_container(container) {}

    const QString &text() const { return m_text; }
    void setText(const QString &text);
    bool webSearch() const { return m_webSearch; }
    void setWebSearch(bool on);
    Records attachments() const { return m_attachments; }
    int count() const { return int(m_attachments.size()); }
    QList<AcceptedAttachment> files() const;
    bool isEmpty() const { return m_text.trimmed().isEmpty() && m_attachments.isEmpty(); }
    // Whether anything in it is the learner's own.
    bool isBegun() const { return !isEmpty() && (m_text != m_suggestion || !m_attachments.isEmpty()); }

    // A question to begin with. It takes the place of another such question, and follows what the learner has written.
    void suggest(const QString &question);
    // What the learner has sent before, an AssistantRow, in place of all that is here.
    Q_INVOKABLE Reply writeAgain(const QVariant &sent, bool withAttachments = true);
    Q_INVOKABLE bool isOtherThan(const QVariant &sent) const; // and would be lost then
    // Asks the user what to attach, and tells them why something cannot be.
    Q_INVOKABLE Reply attach();
    Q_INVOKABLE void remove(int index);
    // Everything, {text, attachments, webSearch, scope} for AssistantViewModel::send(); nothing is left here.
    Q_INVOKABLE QVariantMap take();
    // Before what was written and attached since.
    void putBack(const QString &text, const QList<AcceptedAttachment> &attachments, bool webSearch = false);

    // A question that came back is about the same as before, unless it is changed.
    void keepScope(const ChatScope &scope) { m_scope = scope; }

Q_SIGNALS:
    void changed();
    void textChanged();
    void attachingChanged();
    void aboutToMove(); // to another draft, with what is still being typed

private:
    static Task<> attach(QPointer<MessageDraft> draft, std::shared_ptr<Overlays> overlays, AttachmentPicker pick);
    static Task<> attachAgain(QPointer<MessageDraft> draft, ChatRow sent);
    bool holds(const ChatMessage &sent) const;
    void setAttaching(bool attaching);
    QList<AttachmentKind> kinds() const;
    void add(const QList<AcceptedAttachment> &files);

    const QPointer<ProviderContainer> m_container;
    QString m_text;
    QString m_suggestion;
    QString m_broughtBack; // the id of the message that this was begun with
    bool m_webSearch = false;
    ChatScope m_scope; // none for whatever the learner has before them
    QList<DraftAttachment> m_attachments;
    int m_lastId = 0;
    bool m_attaching = false;
};

// The drafts of a user, by the session keys of their conversations. They last until the program ends or the user signs
// out, whatever pages and sheets close meanwhile: only then is the learner asked.
class MessageDrafts : public QObject
{
    Q_OBJECT
public:
    explicit MessageDrafts(ProviderContainer &container);

    // Without a key it is what the learner writes before there is a conversation.
    MessageDraft &of(const QString &sessionKey);
    void moveEarlyOneTo(const QString &sessionKey);
    // The conversations in which the learner has something of their own unsent.
    const QSet<QString> &begun() const { return m_begun; }

Q_SIGNALS:
    void begunChanged();

private:
    void lookWhatIsBegun();

    const QPointer<ProviderContainer> m_container;
    QHash<QString, MessageDraft *> m_drafts;
    QSet<QString> m_begun;
    const NavGuardRegistration m_guard;
};
extern const Provider<std::shared_ptr<MessageDrafts>> messageDraftsProvider;

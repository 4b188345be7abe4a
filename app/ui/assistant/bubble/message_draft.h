#pragma once
#include "app/ui/assistant/bubble/picked_files.h"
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

// What the next message carries beside its text.
class MessageDraft : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Records attachments READ attachments NOTIFY changed) // DraftAttachment
    Q_PROPERTY(int count READ count NOTIFY changed)
    Q_PROPERTY(bool attaching MEMBER m_attaching NOTIFY attachingChanged) // what was chosen isn't here yet
public:
    Records attachments() const { return m_attachments; }
    int count() const { return int(m_attachments.size()); }

    // Asks the user what to attach, and tells them why something cannot be.
    Q_INVOKABLE Reply attach();
    Q_INVOKABLE void remove(int index);
    // Everything, for AssistantViewModel::send(); nothing is left here.
    Q_INVOKABLE QVariant take();
    // Before what was attached since; `attachments` as take() gave them.
    Q_INVOKABLE void restore(const QVariant &attachments);
    void restore(const QList<AcceptedAttachment> &attachments);

Q_SIGNALS:
    void changed();
    void attachingChanged();

private:
    static Task<> attach(QPointer<MessageDraft> draft, std::shared_ptr<Overlays> overlays, AttachmentPicker pick);
    void setAttaching(bool attaching);
    QList<AttachmentKind> kinds() const;
    void add(const QList<AcceptedAttachment> &files);

    QList<DraftAttachment> m_attachments;
    int m_lastId = 0;
    bool m_attaching = false;
};

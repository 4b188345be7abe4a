#include "app/ui/assistant/bubble/message_draft.h"

void MessageDraft::attach() {}

void MessageDraft::remove(int index)
{
    if (index < 0 || index >= count())
        return;
    m_attachments.removeAt(index);
    Q_EMIT changed();
}

QVariant MessageDraft::take()
{
    QList<AcceptedAttachment> taken;
    for (const DraftAttachment &attachment : std::exchange(m_attachments, {}))
        taken += attachment.file;
    Q_EMIT changed();
    return QVariant::fromValue(taken);
}

void MessageDraft::restore(const QVariant &attachments) { restore(attachments.value<QList<AcceptedAttachment>>()); }

void MessageDraft::restore(const QList<AcceptedAttachment> &attachments)
{
    QList<DraftAttachment> restored;
    for (const AcceptedAttachment &file : attachments)
        restored += {++m_lastId, file};
    m_attachments = restored + m_attachments;
    Q_EMIT changed();
}

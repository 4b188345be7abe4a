#pragma once
#include "app/domain/chat/attachments.h"
#include "platform/state/provider.h"

enum class AttachmentSource { photos, files };

// Lets the user choose what to attach, in the system's dialog. It gives paths, none when they changed their mind.
using AttachmentPicker = std::function<Task<QStringList>(AttachmentSource)>;
extern const Provider<AttachmentPicker> attachmentPickerProvider;

struct PickedFiles
{
    QList<AttachmentCandidate> files;
    bool unreadable = false; // one or more of them
};

// These read files, and belong on a worker thread.

// Photos are made anew: no larger than a model needs, without the place where they were taken, and of one type. What
// comes after as many as there is room for isn't read.
PickedFiles readPhotos(const QStringList &paths, qsizetype room);
// Nor is what is too large for a message anyway.
PickedFiles readFiles(const QStringList &paths);

#pragma once
#include "platform/async/task.h"

#include <QStringList>

#include <optional>

struct FileKind
{
    QString name;           // "Pictures"
    QStringList extensions; // "png", without a dot
};

// Lets the user choose a file to read, in the system's own dialog over the window in use. Answers with its path, or
// with nothing when the user changed their mind. `folder` is where the dialog begins.
Task<std::optional<QString>> chooseFile(QString title, FileKind kind, QString folder = {});
// The same for as many files as the user likes; none when they changed their mind.
Task<QStringList> chooseFiles(QString title, FileKind kind, QString folder = {});

// Lets the user say where a new file shall lie. The system asks them before it takes the place of another. Answers as
// above.
Task<std::optional<QString>> chooseNewFile(QString title, QString suggestedName, QString acceptLabel);

#include "platform/desktop/program_library.h"

#include <QCoreApplication>

#include <stdexcept>

QString programLibraryPath(const QString &name)
{
#ifdef Q_OS_WIN
    const QString file = name + u".dll"_s;
#else
    const QString file = u"lib"_s + name + u".so"_s;
#endif
    return QCoreApplication::applicationDirPath() + u'/' + file;
}

ProgramLibrary::ProgramLibrary(const QString &path) : m_library(path)
{
    m_library.setLoadHints(QLibrary::PreventUnloadHint);
    if (!m_library.load())
        throw std::runtime_error(m_library.errorString().toStdString());
}

ProgramLibrary::Function ProgramLibrary::function(const char *name) const
{
    if (const QFunctionPointer found = m_library.resolve(name))
        return {found};
    throw std::runtime_error(m_library.fileName().toStdString() + " has no " + name);
}

#include "platform/desktop/program_process.h"

#include <QGuiApplication>

#ifdef Q_OS_WIN
#include "platform/storage/local_data_folder.h"

#include <qt_windows.h>

#include <shobjidl.h>

bool restrictLibrarySearch()
{
    return SetDefaultDllDirectories(LOAD_LIBRARY_SEARCH_SYSTEM32 | LOAD_LIBRARY_SEARCH_APPLICATION_DIR);
}

std::unique_ptr<QGuiApplication> beginApplication(int &argc, char **argv)
{
    return std::make_unique<QGuiApplication>(argc, argv);
}

void identifyProcess(const QString &identity)
{
    if (packageIdentity().isEmpty())
        SetCurrentProcessExplicitAppUserModelID(identity.toStdWString().c_str());
}
#endif

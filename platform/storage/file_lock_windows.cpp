#include "platform/storage/file_lock.h"

#ifdef Q_OS_WIN
#include "platform/storage/files.h"

#include <qt_windows.h>

static HANDLE handleOf(qintptr file) { return reinterpret_cast<HANDLE>(file); }

static bool lockWhole(HANDLE file)
{
    OVERLAPPED start = {};
    return LockFileEx(file, LOCKFILE_EXCLUSIVE_LOCK | LOCKFILE_FAIL_IMMEDIATELY, 0, MAXDWORD, MAXDWORD, &start);
}

FileLock::FileLock(const QString &path)
{
    const QString native = longWindowsPath(path);
    const HANDLE file = CreateFileW(reinterpret_cast<const wchar_t *>(native.utf16()), GENERIC_READ | GENERIC_WRITE,
                                    FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE, nullptr, OPEN_ALWAYS,
                                    FILE_ATTRIBUTE_NORMAL, nullptr);
    m_file = reinterpret_cast<qintptr>(file); // INVALID_HANDLE_VALUE is -1
    if (file != INVALID_HANDLE_VALUE && lockWhole(file))
        m_state = State::Held;
    else if (const DWORD error = GetLastError(); error == ERROR_LOCK_VIOLATION || error == ERROR_SHARING_VIOLATION)
        m_state = State::HeldByAnother;
}

FileLock::~FileLock()
{
    if (m_file != -1)
        CloseHandle(handleOf(m_file));
}
#endif

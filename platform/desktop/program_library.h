#pragma once
#include <QLibrary>

// The path of a library that may lie beside the program: "speech" gives ".../speech.dll" or ".../libspeech.so".
QString programLibraryPath(const QString &name);

// A library that the program is not linked with: it is loaded when it is needed, and stays until the program ends.
// Everything here throws with the loader's text. Any thread.
class ProgramLibrary
{
public:
    explicit ProgramLibrary(const QString &path);

    // Becomes a pointer to a function of whatever kind it is put into.
    struct Function
    {
        const QFunctionPointer address;

        template <typename F>
        operator F *() const
        {
            return reinterpret_cast<F *>(address);
        }
    };
    Function function(const char *name) const;

private:
    mutable QLibrary m_library; // it notes what it has looked up
};

#include "app/theme/icons.h"

#include "platform/desktop/assets.h"

#include <QFile>

// Lines of a name, a space and the character's code, in the order of the names: searched as they are, since a hash of
// all 5,000 would cost more than the few look-ups of a run.
static QByteArray readNames()
{
    QFile file(assetPath(u"fonts/tabler-icons.names"_s));
    if (!file.open(QIODevice::ReadOnly))
        qWarning("%s cannot be read", qPrintable(file.fileName()));
    return file.readAll();
}

static char32_t iconCode(QByteArrayView name)
{
    static const QByteArray names = readNames();
    qsizetype from = 0;
    qsizetype to = names.size();
    while (from < to) {
        const qsizetype middle = from + (to - from) / 2;
        const qsizetype start = names.lastIndexOf('\n', middle - 1) + 1;
        const qsizetype end = names.indexOf('\n', middle);
        const QByteArrayView line = QByteArrayView(names).sliced(start, end - start);
        const qsizetype space = line.indexOf(' ');
        const int order = name.compare(line.first(space));
        if (order == 0)
            return line.sliced(space + 1).toByteArray().toUInt(nullptr, 16);
        if (order < 0)
            to = start;
        else
            from = end + 1;
    }
    return 0;
}

QString iconCharacter(const QString &name)
{
    if (name.isEmpty())
        return {};
    const char32_t code = iconCode(name.toLatin1());
    if (!code)
        qWarning("There is no icon \"%s\"", qPrintable(name));
    return code ? QString::fromUcs4(&code, 1) : QString();
}

#include <QDir>
#include <QDirIterator>
#include <QRegularExpression>
#include <QTest>

// Where code stands, and what it may not include: what lies above it.
struct Layer
{
    const char *folder;
    const char *forbidden;
};
static constexpr Layer layers[] = {
    {"platform", "^(app|api|l10n|runner|backend)/"},
    {"api", "^(app/(data/(services|auth|repositories|local)|domain|native|routing|ui|theme)|runner|backend)/"},
    {"app/domain", "^(app/(data|native|routing|ui|theme)|platform/(http|storage|desktop)|runner|backend)/"},
    {"app/data", "^(app/(routing|ui|theme)|runner|backend)/"},
    {"app/native", "^(app/(routing|ui|theme)|runner|backend)/"},
    {"app/ui", "^(runner|backend)/"},
    {"backend", "^(app|runner)/"},
};

class LayersTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void includesPointDownwards()
    {
        const QDir root(QStringLiteral(QT_TESTCASE_SOURCEDIR "/.."));
        static const QRegularExpression include(QStringLiteral("^#include \"([^\"]+)\""),
                                                QRegularExpression::MultilineOption);
        QStringList wrong;
        int read = 0;
        for (const Layer &layer : layers) {
            const QRegularExpression forbidden(QLatin1String(layer.forbidden));
            QDirIterator files(root.filePath(QLatin1String(layer.folder)),
                               {QStringLiteral("*.h"), QStringLiteral("*.cpp")}, QDir::Files,
                               QDirIterator::Subdirectories);
            while (files.hasNext()) {
                QFile file(files.next());
                QVERIFY(file.open(QIODevice::ReadOnly));
                ++read;
                for (const auto &match : include.globalMatch(QString::fromUtf8(file.readAll()))) {
                    if (forbidden.match(match.captured(1)).hasMatch())
                        wrong << root.relativeFilePath(file.fileName()) + QStringLiteral(" includes ") +
                                     match.captured(1);
                }
            }
        }
        QVERIFY(read > 0);
        QVERIFY2(wrong.isEmpty(), qPrintable(wrong.join(u'\n')));
    }
};

QTEST_GUILESS_MAIN(LayersTest)
#include "layers_test.moc"

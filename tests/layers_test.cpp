#include <QDir>
#include <QDirIterator>
#include <QRegularExpression>
#include <QTest>

using namespace Qt::StringLiterals;

// Where code stands, and what it may not include: what lies above it.
struct Layer
{
    QString folder;
    QString forbidden;
};
static const QList<Layer> layers{
    {u"platform"_s, u"^(app|api|l10n|runner|backend)/"_s},
    {u"platform/async"_s, u"^platform/(?!async/)"_s},
    {u"platform/state"_s, u"^platform/(?!(async|state)/)"_s},
    {u"l10n"_s, u"^(app|api|runner|backend)/"_s},
    {u"api"_s, u"^(app/(data/(services|auth|repositories|local)|domain|native|routing|ui|theme)|runner|backend)/"_s},
    {u"app"_s, u"^(runner|backend)/"_s},
    {u"app/config"_s, u"^app/(?!config/)"_s},
    {u"app/theme"_s, u"^app/(?!theme/)"_s},
    {u"app/domain"_s, u"^(app/(data|native|routing|ui|theme)/|platform/(?!(async|state)/))"_s},
    {u"app/data"_s, u"^app/(native|routing|ui|theme)/"_s},
    {u"app/native"_s, u"^app/(routing|ui|theme)/"_s},
    {u"app/ui"_s, u"^platform/channels/"_s}, // the program around us is asked by app/native
    {u"app/routing"_s, u"^app/(native/|theme/|ui/(?!core/))"_s},
    {u"runner/bridge"_s, u"^(app|api|l10n|backend|runner/(?!bridge/))"_s},
    {u"backend"_s, u"^(app|runner)/"_s},
};

// A feature knows nothing of the others: what several need lies in app/data or app/ui/core. The shell frames them all.
static QList<Layer> featuresIn(const QDir &root)
{
    QList<Layer> features;
    const QDir folder(root.filePath(u"app/ui"_s));
    for (const QString &feature : folder.entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
        if (feature != u"shell")
            features.append({u"app/ui/"_s + feature, u"^app/ui/(?!core/|%1/)"_s.arg(feature)});
    }
    return features;
}

class LayersTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void includesPointDownwards()
    {
        const QDir root(QStringLiteral(QT_TESTCASE_SOURCEDIR "/.."));
        const QList<Layer> features = featuresIn(root);
        QVERIFY(!features.isEmpty());
        static const QRegularExpression include(QStringLiteral("^#include \"([^\"]+)\""),
                                                QRegularExpression::MultilineOption);
        QStringList wrong;
        int read = 0;
        for (const Layer &layer : layers + features) {
            const QRegularExpression forbidden(layer.forbidden);
            QDirIterator files(root.filePath(layer.folder), {QStringLiteral("*.h"), QStringLiteral("*.cpp")},
                               QDir::Files, QDirIterator::Subdirectories);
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

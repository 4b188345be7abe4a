#include <QDirIterator>
#include <QRegularExpression>
#include <QTest>

// What looks right in QML, loads without a word, and fails only when the user gets there.
class QmlSourceTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void buttonsHaveNoClickFunction()
    {
        // Qt has it since 6.8. `Pressable` (app/ui/core) answers Enter by itself; elsewhere call clicked().
        static const QRegularExpression click(QStringLiteral(R"(\bclick\(\))"));
        QDirIterator files(QStringLiteral(QT_TESTCASE_SOURCEDIR "/../app"), {QStringLiteral("*.qml")}, QDir::Files,
                           QDirIterator::Subdirectories);
        QStringList wrong;
        int read = 0;
        while (files.hasNext()) {
            QFile file(files.next());
            QVERIFY(file.open(QIODevice::ReadOnly));
            ++read;
            if (QString::fromUtf8(file.readAll()).contains(click))
                wrong.append(file.fileName());
        }
        QVERIFY(read > 0);
        QVERIFY2(wrong.isEmpty(), qPrintable(wrong.join(u'\n')));
    }

    void assistantTakesRecordsAsVariants()
    {
        // For undefined, Qt 6.4 passes a function that takes a record any memory in its place.
        static const QRegularExpression record(
            QStringLiteral(R"(Q_INVOKABLE [^;{]*\(([^;{]*, )?const (?!Q)\w+ &[^;{]*)"));
        QStringList wrong;
        int read = 0;
        for (const char *folder : {"assistant", "ask_ai", "settings/ai"}) {
            QDirIterator files(QStringLiteral(QT_TESTCASE_SOURCEDIR "/../app/ui/") + QLatin1String(folder),
                               {QStringLiteral("*.h")}, QDir::Files, QDirIterator::Subdirectories);
            while (files.hasNext()) {
                QFile file(files.next());
                QVERIFY(file.open(QIODevice::ReadOnly));
                ++read;
                for (const auto &match : record.globalMatch(QString::fromUtf8(file.readAll())))
                    wrong.append(match.captured());
            }
        }
        QVERIFY(read > 0);
        QVERIFY2(wrong.isEmpty(), qPrintable(wrong.join(u'\n')));
    }
};

QTEST_GUILESS_MAIN(QmlSourceTest)
#include "qml_source_test.moc"

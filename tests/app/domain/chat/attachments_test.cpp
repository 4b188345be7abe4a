#include "app/domain/chat/attachments.h"

#include <QTest>

static AttachmentCandidate pdf(int pages, qsizetype size = 0)
{
    const QByteArray page("<< /Type /Page /Parent 1 0 R >>\n");
    const QByteArray body = "%PDF-1.7 << /Type /Pages >> << /Type /PageLabel >>\n" + page.repeated(pages);
    return {u"a.pdf"_s, {}, body + QByteArray(std::max<qsizetype>(0, size - body.size()), ' ')};
}

class AttachmentsTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void knowsKinds_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("mimeType");
        QTest::addColumn<int>("kind"); // -1 when it isn't supported
        const auto is = [](const QString &name, const QString &mimeType, int kind) {
            QTest::addRow("%s %s", qPrintable(name), qPrintable(mimeType)) << name << mimeType << kind;
        };
        is(u"notes.MD"_s, {}, int(AttachmentKind::text));
        is(u"book.PDF"_s, u"application/octet-stream"_s, int(AttachmentKind::pdf));
        is(u"data.json"_s, u"application/json"_s, int(AttachmentKind::text));
        is(u"page"_s, u"text/html"_s, int(AttachmentKind::text));
        is(u"a.pdf"_s, u"image/png"_s, int(AttachmentKind::image));
        is(u"photo.heic"_s, {}, -1);
        is(u"txt"_s, {}, -1); // a name, no extension
    }
    void knowsKinds()
    {
        QFETCH(QString, name);
        QFETCH(QString, mimeType);
        const auto kind = kindOf(AttachmentCandidate{name, mimeType, {}});
        QTEST(kind ? int(*kind) : -1, "kind");
    }

    void checksFiles_data()
    {
        using enum AttachmentRejection;
        QTest::addColumn<AttachmentCandidate>("picked");
        QTest::addColumn<int>("reason"); // -1 when it is accepted
        QTest::addColumn<int>("pages");
        const auto text = [](const QByteArray &bytes) { return AttachmentCandidate{u"a.txt"_s, {}, bytes}; };
        constexpr qsizetype megabyte = 1 << 20;
        QTest::newRow("text") << text(QByteArray(204800, 'a')) << -1 << 0;
        QTest::newRow("long text") << text(QByteArray(204801, '\xff')) << int(textTooLarge) << 0;
        QTest::newRow("other encoding") << text("caf\xe9") << int(textNotUtf8) << 0;
        QTest::newRow("cut off") << text("猫\xe7\x8c") << int(textNotUtf8) << 0;
        QTest::newRow("50 pages") << pdf(50) << -1 << 50;
        QTest::newRow("51 pages") << pdf(51) << int(pdfTooManyPages) << 0;
        QTest::newRow("small without pages") << pdf(0, megabyte) << -1 << 0;
        QTest::newRow("large without pages") << pdf(0, 3 * megabyte) << int(pdfPagesUnknown) << 0;
        QTest::newRow("largest") << pdf(1, 20 * megabyte) << -1 << 1;
        QTest::newRow("too large") << pdf(1, 20 * megabyte + 1) << int(pdfTooLarge) << 0;
        QTest::newRow("close together") << AttachmentCandidate{u"a.pdf"_s, {}, "/Type/Page/Type\r\n/Page"} << -1 << 2;
    }
    void checksFiles()
    {
        QFETCH(AttachmentCandidate, picked);
        QFETCH(int, reason);
        QFETCH(int, pages);
        const auto checked = checkAttachments({picked}, {});
        QCOMPARE(checked.rejected.isEmpty() ? -1 : int(checked.rejected.first().reason), reason);
        QCOMPARE(checked.accepted.size(), checked.rejected.isEmpty() ? 1 : 0);
        if (!checked.accepted.isEmpty())
            QCOMPARE(checked.accepted.first().pageCount.value_or(0), pages);
    }

    void limitsWhatGoesWithAMessage()
    {
        const auto photo = [](const QString &name) { return AttachmentCandidate{name, u"image/png"_s, "x"}; };
        const AttachmentCandidate note{u"a.json"_s, u"application/json"_s, "{}"};
        const auto checked = checkAttachments({photo(u"5"_s), photo(u"6"_s), note, pdf(1), photo(u"7"_s)},
                                              QList<AttachmentKind>(4, AttachmentKind::image));
        QCOMPARE(checked.accepted,
                 (QList<AcceptedAttachment>{{AttachmentKind::image, u"5"_s, u"image/png"_s, "x"},
                                            {AttachmentKind::text, note.name, u"text/plain"_s, "{}"}}));
        QStringList rejected;
        for (const auto &[item, reason] : checked.rejected)
            rejected << item.name + QString::number(int(reason));
        QCOMPARE(rejected, (QStringList{u"60"_s, u"a.pdf1"_s, u"70"_s}));
        QCOMPARE(checkAttachments({note}, {AttachmentKind::pdf}).rejected.size(), 1);
    }
};

QTEST_APPLESS_MAIN(AttachmentsTest)
#include "attachments_test.moc"

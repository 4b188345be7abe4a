#include "app/routing/guard.h"

#include <QTest>

static const QString pairing = u"/settings/extension-connect/0A1b2c3d-0000-4000-8000-0123456789ab"_s;

class GuardTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void redirects_data()
    {
        QTest::addColumn<Visitor>("visitor");
        QTest::addColumn<QString>("remembered");
        QTest::addColumn<QString>("location");
        QTest::addColumn<QString>("shown"); // empty: as asked for
        QTest::addColumn<QString>("rememberedAfter");
        const Visitor restoring;
        const Visitor out{Visitor::Session::SignedOut};
        const Visitor consenting{Visitor::Session::SignedIn, true, false};
        const Visitor fresh{Visitor::Session::SignedIn, false, false};
        const Visitor ready{Visitor::Session::SignedIn};
        const auto row = [](const char *name, const Visitor &visitor, const char *remembered, const char *location,
                            const char *shown, const char *after) {
            const auto text = [](const char *value) {
                return QByteArray(value) == "pairing" ? pairing : QString::fromLatin1(value);
            };
            QTest::newRow(name) << visitor << text(remembered) << text(location) << text(shown) << text(after);
        };
        row("restoring remembers", restoring, "", "/settings/profile", "/splash", "/settings/profile");
        row("restoring forgets no earlier wish", restoring, "/quiz", "/login", "/splash", "/quiz");
        row("restoring stays", restoring, "/quiz", "/splash", "", "/quiz");
        row("signed out drops a wish", out, "/quiz", "/splash", "/login", "");
        row("signed out may sign up", out, "", "/signup", "", "");
        row("signed out cannot pair yet", out, "", "pairing", "/login", "pairing");
        row("signed out keeps a pairing", out, "pairing", "/login", "", "pairing");
        row("signed out leaves a pairing", out, "pairing", "/words", "/login", "");
        row("consent first", consenting, "/quiz", "/words", "/consent", "");
        row("consent keeps a pairing", consenting, "pairing", "/consent", "", "pairing");
        row("then the welcome", fresh, "pairing", "/consent", "/welcome", "pairing");
        row("ready opens the wish", ready, "/quiz", "/splash", "/quiz", "");
        row("ready ignores an old wish", ready, "/quiz", "/login", "/words", "");
        row("ready opens the pairing", ready, "pairing", "/welcome", "pairing", "");
        row("ready goes anywhere", ready, "pairing", "/quiz", "", "");
        row("a longer pairing location is none", out, "", (pairing + u'\n').toLatin1().constData(), "/login", "");
    }
    void redirects()
    {
        QFETCH(Visitor, visitor);
        QFETCH(QString, remembered);
        QFETCH(QString, location);
        PendingLocation pending{remembered};
        QTEST(authGuard(visitor, location, pending), "shown");
        QTEST(pending.location, "rememberedAfter");
    }
};

QTEST_GUILESS_MAIN(GuardTest)
#include "guard_test.moc"

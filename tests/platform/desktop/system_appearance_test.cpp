#include "platform/desktop/system_appearance.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusMetaType>
#include <QDBusVariant>
#include <QGuiApplication>
#include <QProcess>
#include <QTest>

using SettingGroups = QMap<QString, QVariantMap>;

// Stands in for the desktop's portal on a bus of the test's own.
class Portal : public QObject
{
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.portal.Settings")
public Q_SLOTS:
    SettingGroups ReadAll(const QStringList &)
    {
        return {{QStringLiteral("org.freedesktop.appearance"), {{QStringLiteral("color-scheme"), 1U}}}};
    }
};

class SystemAppearanceTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void followsTheDesktop()
    {
        qDBusRegisterMetaType<SettingGroups>();
        auto bus = QDBusConnection::connectToBus(QDBusConnection::SessionBus, QStringLiteral("portal"));
        Portal portal;
        const auto path = QStringLiteral("/org/freedesktop/portal/desktop");
        QVERIFY(bus.registerObject(path, &portal, QDBusConnection::ExportAllSlots));
        QVERIFY(bus.registerService(QStringLiteral("org.freedesktop.portal.Desktop")));

        const std::unique_ptr<SystemAppearance> appearance(SystemAppearance::create(nullptr));
        QTRY_VERIFY(appearance->settings().dark);

        const auto tell = [&](const QString &group, const QString &key, const QVariant &value) {
            auto message = QDBusMessage::createSignal(path, QStringLiteral("org.freedesktop.portal.Settings"),
                                                      QStringLiteral("SettingChanged"));
            message << group << key << QVariant::fromValue(QDBusVariant(value));
            bus.send(message);
        };
        const auto general = QStringLiteral("org.freedesktop.appearance");
        tell(general, QStringLiteral("accent-color"), 3U);
        tell(QStringLiteral("org.gnome.desktop.interface"), QStringLiteral("text-scaling-factor"), 1.5);
        QTRY_COMPARE(appearance->settings().textScale, 1.5);
        QVERIFY(appearance->settings().dark); // another accent colour doesn't make it light

        tell(general, QStringLiteral("color-scheme"), 2U);
        QTRY_VERIFY(!appearance->settings().dark);
    }
};

int main(int argc, char **argv)
{
    QGuiApplication application(argc, argv);
    if (argc == 1)
        return QProcess::execute(QStringLiteral("dbus-run-session"),
                                 {QStringLiteral("--"), application.applicationFilePath(), QStringLiteral("-v1")});
    SystemAppearanceTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "system_appearance_test.moc"

#include "platform/state/provider_watcher.h"

#include <QQmlComponent>
#include <QQmlContext>
#include <QQmlEngine>
#include <QTest>

class Counter : public Notifier<int>
{
    Q_OBJECT
public:
    int build() override { return 1; }
    Q_INVOKABLE void add() { setState(state() + 1); }
};
constinit static const NotifierProvider<Counter> counterProvider{Life::Watched};
constinit static const Provider<QString, QString> greetingProvider{
    [](Ref, const QString &name) { return QStringLiteral("hello ") + name; }};

class CounterWatcher : public ProviderWatcher
{
    Q_OBJECT
public:
    CounterWatcher() : ProviderWatcher(watching(counterProvider)) {}
};
class GreetingWatcher : public ProviderWatcher
{
    Q_OBJECT
public:
    GreetingWatcher() : ProviderWatcher(watching(greetingProvider)) {}
};

class ProviderWatcherTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void bindingsFindAStateFromTheStart()
    {
        qmlRegisterType<CounterWatcher>("Test", 1, 0, "Counter");
        qmlRegisterType<GreetingWatcher>("Test", 1, 0, "Greeting");
        QQmlEngine engine;
        ProviderContainer container;
        setProviderContainer(engine.rootContext(), &container);
        QQmlComponent component(&engine);
        component.setData(R"(
            import QtQml
            import Test
            QtObject {
                id: root
                property var seen: []
                readonly property int count: { seen.push(counter.state); return counter.state ?? -1 }
                property string name: "Mina"
                readonly property string greeting: greeting_.state ?? ""
                property Counter counter_: Counter { id: counter }
                property Greeting greeting__: Greeting { id: greeting_; key: root.name }
                function add() { counter.notifier.add() }
            })",
                          QUrl());
        const std::unique_ptr<QObject> root(component.create());
        QVERIFY2(root, qPrintable(component.errorString()));
        QCOMPARE(root->property("seen").value<QJSValue>().toVariant().toList(), QVariantList{1});
        QMetaObject::invokeMethod(root.get(), "add");
        QCOMPARE(root->property("count"), 2);
        QCOMPARE(root->property("greeting"), QStringLiteral("hello Mina"));
        root->setProperty("name", QStringLiteral("Jun"));
        QCOMPARE(root->property("greeting"), QStringLiteral("hello Jun"));
    }
};

QTEST_GUILESS_MAIN(ProviderWatcherTest)
#include "provider_watcher_test.moc"

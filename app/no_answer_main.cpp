#include "app/data/local/locale_controller.h"
#include "app/data/local/theme_mode_controller.h"
#include "app/main.h"
#include "app/theme/fonts.h"
#include "app/theme/theme.h"
#include "platform/state/provider_watcher.h"

#include <QGuiApplication>
#include <QQmlContext>
#include <QQuickView>

std::shared_ptr<void> noAnswerMain(QQuickView &window, const QString &settings)
{
    const auto preferences = PreferenceStore::copyOf(settings);
    const auto container = std::make_shared<ProviderContainer>(std::vector<ProviderOverride>{
        overrideWith(preferenceStoreProvider, [preferences](Ref) { return preferences; })});
    LocaleSettings::instance().setLocale(container->read(localeProvider));
    Theme::of(*window.engine()).setMode(nameOf(container->read(themeModeProvider)));
    loadFonts();

    window.setTitle(QGuiApplication::applicationName());
    window.setResizeMode(QQuickView::SizeRootObjectToView);
    window.resize(480, 300);
    window.engine()->addImportPath(u"qrc:/qml"_s);
    setProviderContainer(window.rootContext(), container.get());
    window.setSource(QUrl(u"qrc:/qml/Tamiro/Shell/NoAnswerScreen.qml"_s));
    return container;
}

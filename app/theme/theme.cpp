#include "app/theme/theme.h"

#include "app/theme/fonts.h"
#include "app/theme/icons.h"
#include "platform/desktop/system_appearance.h"

#include <QGuiApplication>
#include <QQmlEngine>
#include <QTimer>

Theme::Theme(QObject *parent) : QObject(parent), m_system(SystemAppearance::create(this))
{
    m_blend.setDuration(200);
    m_blend.setStartValue(0.0);
    m_blend.setEndValue(1.0);
    connect(m_system, &SystemAppearance::changed, this, &Theme::followSystem);
    followSystem();
    QTimer::singleShot(0, this, [this] { m_visible = true; });
}

Theme &Theme::of(QQmlEngine &engine)
{
    if (auto *theme = engine.findChild<Theme *>({}, Qt::FindDirectChildrenOnly))
        return *theme;
    auto *theme = new Theme(&engine);
    QJSEngine::setObjectOwnership(theme, QJSEngine::CppOwnership);
    return *theme;
}

void Theme::followSystem()
{
    setReducedMotion(m_system->settings().reducedMotion);
    setTextScale(m_system->settings().textScale);
    chooseBrightness();
}

void Theme::setMode(const QString &mode)
{
    if (mode == m_mode)
        return;
    m_mode = mode;
    Q_EMIT modeChanged();
    chooseBrightness();
}

void Theme::setReducedMotion(bool reduced)
{
    if (reduced == m_reducedMotion)
        return;
    m_reducedMotion = reduced;
    Q_EMIT reducedMotionChanged();
}

void Theme::setTextScale(qreal scale)
{
    if (scale == m_textScale)
        return;
    m_textScale = scale;
    Q_EMIT textScaleChanged();
}

void Theme::chooseBrightness()
{
    const bool dark = m_mode == QLatin1String("system") ? m_system->settings().dark : m_mode == QLatin1String("dark");
    if (dark == m_dark)
        return;
    m_dark = dark;
    Q_EMIT darkChanged();

    const auto &colors = dark ? TamiroColors::dark : TamiroColors::light;
    const auto &scheme = dark ? ColorScheme::dark : ColorScheme::light;
    m_blend.stop();
    m_blend.disconnect(this);
    if (!m_visible || m_reducedMotion)
        return show(colors, scheme);
    connect(&m_blend, &QVariantAnimation::valueChanged, this,
            [this, fromColors = m_colors, fromScheme = m_scheme, &colors, &scheme](const QVariant &value) {
                const qreal t = value.toReal();
                if (t < 1)
                    show(fromColors.lerp(colors, t), fromScheme.lerp(scheme, t));
                else
                    show(colors, scheme);
            });
    m_blend.start();
}

void Theme::show(const TamiroColors &colors, const ColorScheme &scheme)
{
    m_colors = colors;
    m_scheme = scheme;
    Q_EMIT colorsChanged();
}

QFont Theme::font(int size, int weight, qreal letterSpacing) const
{
    QFont font = QGuiApplication::font();
    font.setPixelSize(qRound(size * m_textScale));
    font.setWeight(QFont::Weight(weight));
    if (letterSpacing != 0)
        font.setLetterSpacing(QFont::AbsoluteSpacing, letterSpacing);
    return font;
}

QFont Theme::weighted(const QVariant &style, int weight)
{
    auto font = style.value<QFont>();
    font.setWeight(QFont::Weight(weight));
    return font;
}

QFont Theme::tabular(const QVariant &style)
{
    auto font = style.value<QFont>();
#if QT_VERSION >= QT_VERSION_CHECK(6, 7, 0)
    font.setFeature("tnum", 1);
#endif
    return font;
}

QFont Theme::iconFont(int size)
{
    static const QStringList families{iconFontFamily};
    QFont font; // smoothed as the program's own
    font.setFamilies(families);
    font.setPixelSize(size);
    return font;
}

QString Theme::icon(const QString &name) { return iconCharacter(name); }

#include "app/theme/tamiro_colors.h"

static const QList<QColor> cardStates{0xFF7089A4, 0xFF007BAD, 0xFF339A83, 0xFFD5753A};
static const QList<QColor> ratings{0xFFC65954, 0xFFD18E46, 0xFF287AA3, 0xFF40A47E};
static const QList<QColor> activities{0xFF2C94B0, 0xFF386695};

const TamiroColors TamiroColors::light{
    .cardBackground = 0xFFFFFFFF,
    .raisedFill = 0xFFF5F5F5,
    .mutedText = 0xFF6B6B6B,
    .strongBorder = 0xFFD0D0D0,
    .accent = 0xFF3D5A80,
    .success = 0xFF22C55E,
    .warning = 0xFFF59E0B,
    .successText = 0xFF14713A,
    .warningText = 0xFFA34A07,
    .errorText = 0xFFB91C1C,
    .cardStateColors = cardStates,
    .ratingColors = ratings,
    .activityColors = activities,
};

const TamiroColors TamiroColors::dark{
    .cardBackground = 0xFF141414,
    .raisedFill = 0xFF1E1E1E,
    .mutedText = 0xFF999999,
    .strongBorder = 0xFF4A4A4A,
    .accent = 0xFF8BA4BD,
    .success = 0xFF22C55E,
    .warning = 0xFFF59E0B,
    .successText = 0xFF22C55E,
    .warningText = 0xFFF59E0B,
    .errorText = 0xFFF87171,
    .cardStateColors = cardStates,
    .ratingColors = ratings,
    .activityColors = activities,
};

const ColorScheme ColorScheme::light{
    .primary = 0xFF3D5A80,
    .onPrimary = 0xFFFFFFFF,
    .secondary = 0xFFF5F5F5,
    .onSecondary = 0xFF0A0A0A,
    .error = 0xFFEF4444,
    .onError = 0xFFFFFFFF,
    .surface = 0xFFFFFFFF,
    .onSurface = 0xFF0A0A0A,
    .surfaceContainerHighest = 0xFFF5F5F5,
    .outline = 0xFFE5E5E5,
    .outlineVariant = 0xFFD0D0D0,
};

const ColorScheme ColorScheme::dark{
    .primary = 0xFF3D5A80,
    .onPrimary = 0xFFFFFFFF,
    .secondary = 0xFF1E1E1E,
    .onSecondary = 0xFFF5F5F5,
    .error = 0xFFF87171,
    .onError = 0xFF0A0A0A,
    .surface = 0xFF0A0A0A,
    .onSurface = 0xFFF5F5F5,
    .surfaceContainerHighest = 0xFF1E1E1E,
    .outline = 0xFF2A2A2A,
    .outlineVariant = 0xFF4A4A4A,
};

static QColor blend(const QColor &from, const QColor &to, qreal t)
{
    const auto mix = [t](float a, float b) { return float(a + (b - a) * t); };
    return QColor::fromRgbF(mix(from.redF(), to.redF()), mix(from.greenF(), to.greenF()), mix(from.blueF(), to.blueF()),
                            mix(from.alphaF(), to.alphaF()));
}

static QList<QColor> blend(const QList<QColor> &from, const QList<QColor> &to, qreal t)
{
    if (from.size() != to.size())
        return t < 0.5 ? from : to;
    QList<QColor> blended;
    for (qsizetype i = 0; i < from.size(); ++i)
        blended.append(blend(from[i], to[i], t));
    return blended;
}

TamiroColors TamiroColors::lerp(const TamiroColors &other, qreal t) const
{
    const auto mix = [&](auto field) { return blend(this->*field, other.*field, t); };
    return {
        .cardBackground = mix(&TamiroColors::cardBackground),
        .raisedFill = mix(&TamiroColors::raisedFill),
        .mutedText = mix(&TamiroColors::mutedText),
        .strongBorder = mix(&TamiroColors::strongBorder),
        .accent = mix(&TamiroColors::accent),
        .success = mix(&TamiroColors::success),
        .warning = mix(&TamiroColors::warning),
        .successText = mix(&TamiroColors::successText),
        .warningText = mix(&TamiroColors::warningText),
        .errorText = mix(&TamiroColors::errorText),
        .cardStateColors = mix(&TamiroColors::cardStateColors),
        .ratingColors = mix(&TamiroColors::ratingColors),
        .activityColors = mix(&TamiroColors::activityColors),
    };
}

ColorScheme ColorScheme::lerp(const ColorScheme &other, qreal t) const
{
    const auto mix = [&](auto field) { return blend(this->*field, other.*field, t); };
    return {
        .primary = mix(&ColorScheme::primary),
        .onPrimary = mix(&ColorScheme::onPrimary),
        .secondary = mix(&ColorScheme::secondary),
        .onSecondary = mix(&ColorScheme::onSecondary),
        .error = mix(&ColorScheme::error),
        .onError = mix(&ColorScheme::onError),
        .surface = mix(&ColorScheme::surface),
        .onSurface = mix(&ColorScheme::onSurface),
        .surfaceContainerHighest = mix(&ColorScheme::surfaceContainerHighest),
        .outline = mix(&ColorScheme::outline),
        .outlineVariant = mix(&ColorScheme::outlineVariant),
    };
}

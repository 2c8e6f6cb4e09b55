/*
 * Reads colours from hex text and measures the contrast of two colours with the WCAG formula.
 */
#include "core/HexColor.h"

#include "core/Characters.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>

namespace {

QRgb leadingHexValue(const QString& text)
{
    // Takes the digits up to the first other character. No digits, or a number beyond 32 bits,
    // gives 0.
    static const QRegularExpression digits("^(?:0[xX])?([0-9a-fA-F]+)");
    return digits.match(text).captured(1).toUInt(nullptr, 16);
}

double luminance(const QColor& color)
{
    const auto linear = [](double c) {
        return c <= 0.04045 ? c / 12.92 : std::pow((c + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * linear(color.redF()) + 0.7152 * linear(color.greenF()) + 0.0722 * linear(color.blueF());
}

} // namespace

QColor colorFromHex(QStringView text)
{
    // Cuts all but letters, digits and marks from both ends: "#F80;" becomes "F80".
    static const QRegularExpression core(R"([\p{L}\p{N}\p{M}](?:.*[\p{L}\p{N}\p{M}])?)",
                                         QRegularExpression::DotMatchesEverythingOption);
    const QString trimmed = core.match(text.toString()).captured();
    const QRgb value = leadingHexValue(trimmed);
    switch (characterCount(trimmed)) {
    case 8:
        // Alpha comes first: "80FF0000" is red at about half strength.
        return QColor::fromRgba(value);
    case 6:
        return QColor::fromRgb(value);
    case 3:
        // Multiplying by 17 doubles a hex digit: "F80" gives 255, 136, 0, the same as "FF8800".
        return {int(value >> 8) * 17, int(value >> 4 & 15) * 17, int(value & 15) * 17};
    default:
        return {0, 0, 0, 0};
    }
}

double contrastRatio(const QColor& first, const QColor& second)
{
    // Sorted, so the order of the arguments doesn't matter. The ratio runs from 1 for equal
    // colours to 1.05 / 0.05 = 21 for black and white; alpha is ignored.
    const auto [darker, lighter] = std::minmax({luminance(first), luminance(second)});
    return (lighter + 0.05) / (darker + 0.05);
}

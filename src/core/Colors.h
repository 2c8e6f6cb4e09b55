/*
 * Names the program's colours as compile-time pairs of a light and a dark value. Greys, ramp steps
 * and fixed colours come first; the theme colours and the names for particular uses build on them,
 * so a change to a basic value reaches the names that refer to it. A constant can refer only to
 * those declared above it. Each colour stays a pair until it is resolved for the current
 * appearance.
 */
#pragma once

#include "core/DynamicColor.h"
#include "core/Palette.h"

/// The colours that views draw with. Text on a brand or error fill is `PaletteAllOnes`, never plain
/// white: those fills are light in the dark appearance.
namespace Colors {

// Greys, from surfaces to text. The dark appearance runs the other way.
inline constexpr auto cloud1 = DynamicColor::opaque(0xFAFAFA, 0x2B2E31);
// The darkest grey of the dark appearance, darker there than `cloud1`, so the dark values don't
// rise evenly from step to step.
inline constexpr auto cloud2 = DynamicColor::opaque(0xF6F6F6, 0x191B1D);
inline constexpr auto cloud3 = DynamicColor::opaque(0xECECEC, 0x303437);
inline constexpr auto cloud4 = DynamicColor::opaque(0xDADADA, 0x404549);
inline constexpr auto cloud5 = DynamicColor::opaque(0x949494, 0x7C8287);
// The first step whose dark value is the lighter of its two: the scale crosses over between
// `cloud5` and `cloud6`.
inline constexpr auto cloud6 = DynamicColor::opaque(0x757575, 0x9CA2A7);
inline constexpr auto cloud7 = DynamicColor::opaque(0x646464, 0xAEB3B8);
inline constexpr auto cloud8 = DynamicColor::opaque(0x525252, 0xC4C8CC);
inline constexpr auto cloud9 = DynamicColor::opaque(0x3C3C3C, 0xDBDEE0);
inline constexpr auto cloud10 = DynamicColor::opaque(0x1C1C1C, 0xF0F1F2);
// The frosts are greys with a blue tint: blue is the largest part of each value.
inline constexpr auto frost2 = DynamicColor::opaque(0xEDF0F5, 0x30353A);
inline constexpr auto frost7 = DynamicColor::opaque(0x5B5E63, 0xB2B7BD);
inline constexpr auto frost9 = DynamicColor::opaque(0x343538, 0xDFE1E4);

/// A step of a ramp; in the dark appearance, the same step counted from the other end.
constexpr DynamicColor rampStep(const Palette& ramp, int step)
{
    // Step 3 takes ramp step 3 for light and 8 for dark. The two add up to 11, so a step from 1 to
    // 10 keeps both within that range.
    return DynamicColor::opaque(ramp.step(step), ramp.step(11 - step));
}

inline constexpr auto ocean1 = rampStep(Palette::ocean, 1);
inline constexpr auto ocean2 = rampStep(Palette::ocean, 2);
inline constexpr auto ocean3 = rampStep(Palette::ocean, 3);
inline constexpr auto ocean4 = rampStep(Palette::ocean, 4);
// Steps 5 and 6 mirror each other: `ocean5` is 5 in light and 6 in dark, `ocean6` the reverse.
inline constexpr auto ocean5 = rampStep(Palette::ocean, 5);
inline constexpr auto ocean6 = rampStep(Palette::ocean, 6);
inline constexpr auto ocean7 = rampStep(Palette::ocean, 7);
inline constexpr auto ocean8 = rampStep(Palette::ocean, 8);
inline constexpr auto ocean9 = rampStep(Palette::ocean, 9);
inline constexpr auto orange3 = rampStep(Palette::orange, 3);
inline constexpr auto orange4 = rampStep(Palette::orange, 4);
inline constexpr auto orange5 = rampStep(Palette::orange, 5);
inline constexpr auto orange6 = rampStep(Palette::orange, 6);
inline constexpr auto magic1 = rampStep(Palette::magic, 1);
inline constexpr auto magic2 = rampStep(Palette::magic, 2);
inline constexpr auto magic5 = rampStep(Palette::magic, 5);
inline constexpr auto magic8 = rampStep(Palette::magic, 8);
inline constexpr auto magic9 = rampStep(Palette::magic, 9);
// The far end of the ramp: step 10 in light and step 1 in dark, the reverse of `magic1`.
inline constexpr auto magic10 = rampStep(Palette::magic, 10);
// Shares its dark value with `PaletteRedError` but not its light one, which is CC313D here and
// C4162F there.
inline constexpr auto alert2 = DynamicColor::opaque(0xCC313D, 0xFF9099);
inline constexpr auto red6 = DynamicColor::opaque(0xE71D3A, 0xF78394);

// The same in both appearances.
inline constexpr DynamicColor clear;
inline constexpr auto slate10 = DynamicColor::opaque(0x2F2F39);
inline constexpr auto colorFFFFFF = DynamicColor::opaque(0xFFFFFF);
inline constexpr auto color000000 = DynamicColor::opaque(0x000000);
inline constexpr auto colorE65E15 = DynamicColor::opaque(0xE65E15);
inline constexpr auto colorB2BEE0 = DynamicColor::opaque(0xB2BEE0);
inline constexpr auto color425BA1 = DynamicColor::opaque(0x425BA1);
inline constexpr auto colorE0E0E0 = DynamicColor::opaque(0xE0E0E0);
inline constexpr auto colorFF0000 = DynamicColor::opaque(0xFF0000);
inline constexpr auto color53A3F9 = DynamicColor::opaque(0x53A3F9);
inline constexpr auto colorC1EBC3 = DynamicColor::opaque(0xC1EBC3);
inline constexpr auto colorFED7DA = DynamicColor::opaque(0xFED7DA);
inline constexpr auto colorE9DCD0 = DynamicColor::opaque(0xE9DCD0);
inline constexpr auto color4C331C = DynamicColor::opaque(0x4C331C);
inline constexpr auto colorD4E9F1 = DynamicColor::opaque(0xD4E9F1);
inline constexpr auto color005A75 = DynamicColor::opaque(0x005A75);
// Differs from `slate10` by one in blue, 38 against 39, so the two don't compare equal.
inline constexpr auto color2F2F38 = DynamicColor::opaque(0x2F2F38);
inline constexpr auto colorE7DCD1 = DynamicColor::opaque(0xE7DCD1);
inline constexpr auto colorD8E8F0 = DynamicColor::opaque(0xD8E8F0);
// `withAlpha` rounds to a whole byte: 0.15 * 255 is 38.25, which gives an alpha of 38.
inline constexpr auto black15 = color000000.withAlpha(0.15);
inline constexpr auto black20 = color000000.withAlpha(0.2);
inline constexpr auto black30 = color000000.withAlpha(0.3);
// Half of 255 is 127.5, which rounds up to an alpha of 128.
inline constexpr auto black50 = color000000.withAlpha(0.5);
inline constexpr auto black80 = color000000.withAlpha(0.8);
inline constexpr auto white50 = colorFFFFFF.withAlpha(0.5);

// The brand's ramps: A is its teal blue, B its warm accent, C its navy.
inline constexpr auto ThemeColor1A = DynamicColor::opaque(0xEAF5F9, 0x1B323B);
inline constexpr auto ThemeColor2A = DynamicColor::opaque(0xC3E2EC, 0x20475A);
inline constexpr auto ThemeColor3A = DynamicColor::opaque(0x8FC6D8, 0x2E6A82);
// The pivot of this ramp, equal in both appearances. The steps below it get darker in the dark
// appearance, those above it lighter.
inline constexpr auto ThemeColor4A = DynamicColor::opaque(0x4A9DB9, 0x4A9DB9);
inline constexpr auto ThemeColor5A = DynamicColor::opaque(0x237A98, 0x62B2CD);
inline constexpr auto ThemeColor6A = DynamicColor::opaque(0x14607A, 0x7CC4DC);
inline constexpr auto ThemeColor7A = DynamicColor::opaque(0x105269, 0x97D1E4);
inline constexpr auto ThemeColor8A = DynamicColor::opaque(0x0C4356, 0xB4DEEC);
inline constexpr auto ThemeColor9A = DynamicColor::opaque(0x093443, 0xD3ECF4);
// The dark value comes along with the alias: `orange3` already pairs ramp step 3 with step 8.
inline constexpr auto ThemeColor3B = orange3;
inline constexpr auto ThemeColor4B = orange4;
inline constexpr auto ThemeColor5B = orange5;
inline constexpr auto ThemeColor6B = orange6;
inline constexpr auto ThemeColor2C = magic2;
inline constexpr auto ThemeColor5C = magic5;
inline constexpr auto ThemeColor8C = magic8;
inline constexpr auto ThemeColor9C = magic9;

// Brand fills and tints.
inline constexpr auto PaletteBrandPrimary = ThemeColor6A;
// Follows `PaletteBrandPrimary`, as do the onboarding and hover colours below and `focusRing`.
inline constexpr auto PaletteBrandPrimaryOcean = PaletteBrandPrimary;
inline constexpr auto PaletteBrandOnboardingPrimary = PaletteBrandPrimary;
inline constexpr auto PaletteBrandSecondary = ThemeColor8A;
// Menus fill the current row or title with this and write on it in `PaletteAllOnes`: white on
// 14607A in light, 232629 on 7CC4DC in dark. A new value must contrast with that text in both
// appearances.
inline constexpr auto PaletteHoverBackgroundColor = PaletteBrandPrimary;
inline constexpr auto PaletteLibrarySelectTabColor = ThemeColor9A;
inline constexpr auto PaletteBrandHomeIconColor = ThemeColor7A;
inline constexpr auto PaletteBrandHomeIconBackground = ThemeColor1A;
// Stays white in both appearances, unlike `PaletteAllOnes`. That is readable on
// `PaletteTTSBackgroundColor`, whose two values are both dark.
inline constexpr auto PaletteTTSForegroundColor = colorFFFFFF;
inline constexpr auto splitterHoverColor = DynamicColor::opaque(0x0093C4);
// The light value of `ThemeColor9A` with the dark value of `ThemeColor2A`, written out, so it
// doesn't follow a change to those steps.
inline constexpr auto PaletteTTSBackgroundColor = DynamicColor::opaque(0x093443, 0x20475A);

// Surfaces.
inline constexpr auto PaletteAllOnes = DynamicColor::opaque(0xFFFFFF, 0x232629);
inline constexpr auto PaletteDefaultBackground = cloud2;
// Light as `cloud2`, dark as `cloud1`: it equals `PaletteDefaultBackground` in light, but is
// lighter than it in dark.
inline constexpr auto PaletteLightDarkBackground = DynamicColor::opaque(0xF6F6F6, 0x2B2E31);
inline constexpr auto PaletteTOCBackground = DynamicColor::opaque(0xF5F8FA, 0x1C1F22);
inline constexpr auto PaletteNavbarAndButtonsBackground = cloud3;
inline constexpr auto PaletteDeleteBackground = frost2;
inline constexpr auto PaletteDarkItemBorder = cloud1;
inline constexpr auto PaletteCircleOver = DynamicColor::opaque(0xDFE4EB, 0x3C4248);
// `FlatStyle` also draws the thin frame of menus and tooltips in this colour, so a change shows
// there too.
inline constexpr auto PaletteInfoButtonHover = DynamicColor::opaque(0xCCCCCC, 0x4E5459);

// Text and icons.
inline constexpr auto PaletteBrighterText = DynamicColor::opaque(0x000000, 0xFFFFFF);
inline constexpr auto PaletteBrightText = cloud10;
inline constexpr auto PaletteNormalText = cloud8;
inline constexpr auto PaletteLightText = cloud7;
inline constexpr auto PaletteUnselectedButton = DynamicColor::opaque(0x686868, 0xA3A9AE);
inline constexpr auto PaletteNavbarAndButtonsForeground = cloud9;
// Refers to the ramp directly, so it keeps its value if `PaletteBrandPrimary` is pointed at
// another step.
inline constexpr auto PaletteLinkText = ThemeColor6A;
inline constexpr auto PaletteRedError = DynamicColor::opaque(0xC4162F, 0xFF9099);
inline constexpr auto PaletteRemoveFromDevice = PaletteRedError;
inline constexpr auto disabledText = DynamicColor::opaque(0x9A9A9A, 0x70767B);
inline constexpr auto success = DynamicColor::opaque(0x047103, 0x79C679);
inline constexpr auto warning = DynamicColor::opaque(0xA84300, 0xFFB55F);

// Lines and shadows.
inline constexpr auto separator = cloud4;
// Has the dark value of `cloud5`, but a darker light one: 858585 against 949494.
inline constexpr auto controlBorder = DynamicColor::opaque(0x858585, 0x7C8287);
inline constexpr auto focusRing = PaletteBrandPrimary.withAlpha(0.8);
inline constexpr auto PaletteSliderEmpty = controlBorder;
// Near black at half strength in light and near white in dark, since `withAlpha` keeps each half's
// own colour.
inline constexpr auto PaletteSharedHighlight = cloud10.withAlpha(0.5);
inline constexpr auto PaletteDropShadow = DynamicColor::opaque(0xDADADA, 0x0E0F10);
// Given as full ARGB values, since `opaque` would force the alpha to FF. 1A is 26 of 255, about
// 10%; the dark value's 59 is 89, about 35%.
inline constexpr DynamicColor PaletteDropShadowStyle10Percent{0x1A000000, 0x59000000};
// 40 is 64 of 255, about 25%; the dark value's 8C is 140, about 55%. The percentage in the name
// holds for the light appearance only.
inline constexpr DynamicColor PaletteDropShadowStyle25Percent{0x40000000, 0x8C000000};

} // namespace Colors

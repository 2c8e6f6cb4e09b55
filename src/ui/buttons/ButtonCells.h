/*
 * Constant ring shapes, each made of a corner radius and, for all but one, margins around the
 * button.
 */
#pragma once

#include "ui/support/FocusRing.h"

/// Focus rings for `BasicButton::setFocusRingShape`, for a button whose content has another shape
/// than its surface.
namespace ButtonCells {

inline constexpr QMargins outside{3, 3, 3, 3};

inline constexpr FocusRingShape OutsideFocusButtonCell{3, outside};
inline constexpr FocusRingShape RoundedOutsideFocusButtonCell{9, outside};
inline constexpr FocusRingShape RoundedOutsideFocusButtonCell2{21, outside};
inline constexpr FocusRingShape RoundedOutsideFocusButtonCellPill{FocusRingShape::round, outside};
// `outside + 1` adds one to each of the four margins, so they are 4 here instead of 3.
inline constexpr FocusRingShape RoundedOutsideFocusButtonCell3{21, outside + 1, true};
inline constexpr FocusRingShape RoundedOutsideFocusButtonCell4{FocusRingShape::round, outside + 1, true};
inline constexpr FocusRingShape CircularFocusButtonCell{FocusRingShape::round, outside};
inline constexpr FocusRingShape CircularFocusInsetButtonCell{FocusRingShape::round};
// The top margin has the opposite sign: the ring's top edge lies 2 inside, its other edges 3
// outside.
inline constexpr FocusRingShape OutsideFocusDisclosureCell{9, {3, -2, 3, 3}};

} // namespace ButtonCells

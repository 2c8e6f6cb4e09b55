#pragma once

/// The steps of the 8-pixel grid, for margins and gaps.
namespace Spacing {
inline constexpr int tiny = 4;
inline constexpr int small = 8;
inline constexpr int medium = 16;
inline constexpr int large = 24;
inline constexpr int huge = 32;
} // namespace Spacing

/// The sizes that controls share.
namespace Metrics {
inline constexpr int controlHeight = 32;
inline constexpr int controlRadius = 6;
inline constexpr int panelRadius = 8;
inline constexpr int iconSize = 16;
} // namespace Metrics

#pragma once

#include <optional>

/// The split view's two sides: the contents at the leading edge, and a panel or the margin at the
/// trailing one.
enum class PanelSide { index, details };

/// How the panel beside a divider may change.
enum class SplitterSizability { grow, shrink, both, none };

/// The widths of the two sides, and the rules for sharing `total` pixels between them and the page.
/// A closed side always counts as `closedWidth`, whether or not anything is shown in it.
struct PanelWidths
{
    static constexpr int closedWidth = 85;
    static constexpr int minPanelWidth = 300;
    static constexpr int maxPanelWidth = 876;
    static constexpr int minCenterPanelWidth = 342;
    static constexpr int dividerThickness = 3;

    int index = closedWidth;
    int details = closedWidth;

    /// A stored width, brought within the limits.
    static int restored(int saved);

    int of(PanelSide side) const { return side == PanelSide::index ? index : details; }
    bool isOpen(PanelSide side) const { return of(side) > closedWidth; }
    int center(int total) const { return total - 2 * dividerThickness - index - details; }
    PanelWidths with(PanelSide side, int width) const;

    /// Narrowed as far as the page needs; nothing if both sides are open and only one can stay so.
    std::optional<PanelWidths> fitted(int total) const;

    SplitterSizability sizability(PanelSide side, int total) const;

    /// With `side` as near to `width` as the limits allow.
    PanelWidths dragged(PanelSide side, int width, int total) const;

    /// With `side` changed by `growth`; nothing if the step is refused.
    std::optional<PanelWidths> stepped(PanelSide side, int growth, int total) const;

    bool operator==(const PanelWidths&) const = default;
};

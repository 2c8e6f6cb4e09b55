#include "features/reader/panels/PanelWidths.h"

#include "state/BookState.h"

#include <algorithm>

namespace {

/// Two wide panels may press the page a little below its usual minimum.
constexpr int squeezedCenterWidth = 300;

int normalized(int width)
{
    return width <= PanelWidths::closedWidth ? PanelWidths::closedWidth
                                             : std::max(width, PanelWidths::minPanelWidth);
}

/// What a side can give up without closing.
int slack(int width)
{
    return std::max(width - PanelWidths::minPanelWidth, 0);
}

/// Text at twice the size leaves half the room, and its readers need the panels too. So one panel always
/// fits: it and the page both get narrower.
std::optional<PanelWidths> squeezed(PanelWidths widths, int total)
{
    constexpr int narrowestPanel = 150;
    const PanelSide side = widths.isOpen(PanelSide::index) ? PanelSide::index : PanelSide::details;
    if (!widths.isOpen(side))
        return widths;
    if (side == PanelSide::index && widths.isOpen(PanelSide::details))
        return std::nullopt;
    if (side == PanelSide::details)
        widths.index = 0; // what keeps a page in the middle is more than this one can spare
    const int room = widths.of(side) + widths.center(total);
    return widths.with(side, std::clamp(room / 2, narrowestPanel, PanelWidths::minPanelWidth));
}

} // namespace

int PanelWidths::restored(int saved)
{
    return saved <= closedWidth ? BookState::defaultPanelWidth
                                : std::clamp(saved, minPanelWidth, maxPanelWidth);
}

PanelWidths PanelWidths::with(PanelSide side, int width) const
{
    return side == PanelSide::index ? PanelWidths{width, details} : PanelWidths{index, width};
}

std::optional<PanelWidths> PanelWidths::fitted(int total) const
{
    const PanelWidths wanted{normalized(index), normalized(details)};
    const int indexSlack = slack(wanted.index);
    const int detailsSlack = slack(wanted.details);
    if (wanted.center(total) + indexSlack + detailsSlack < minCenterPanelWidth)
        return squeezed(wanted, total);

    const int leastCenter = indexSlack > 0 && detailsSlack > 0 ? squeezedCenterWidth : minCenterPanelWidth;
    const int missing = std::max(leastCenter - wanted.center(total), 0);
    // Half from each side; what one cannot give, the other does.
    const int fromIndex = std::clamp(missing / 2, missing - detailsSlack, indexSlack);
    return PanelWidths{wanted.index - fromIndex, wanted.details - (missing - fromIndex)};
}

SplitterSizability PanelWidths::sizability(PanelSide side, int total) const
{
    if (!isOpen(side))
        return SplitterSizability::none;
    const bool canGrow = center(total) > minCenterPanelWidth && of(side) < maxPanelWidth;
    if (of(side) > minPanelWidth)
        return canGrow ? SplitterSizability::both : SplitterSizability::shrink;
    return canGrow ? SplitterSizability::grow : SplitterSizability::none;
}

PanelWidths PanelWidths::dragged(PanelSide side, int width, int total) const
{
    if (!isOpen(side))
        return *this;
    const int room = of(side) + center(total) - minCenterPanelWidth;
    return with(side, std::clamp(width, minPanelWidth, std::clamp(room, minPanelWidth, maxPanelWidth)));
}

std::optional<PanelWidths> PanelWidths::stepped(PanelSide side, int growth, int total) const
{
    const PanelWidths next = with(side, std::clamp(of(side) + growth, minPanelWidth, maxPanelWidth));
    const bool crowdsPage = growth > 0 && next.center(total) < minCenterPanelWidth;
    if (!isOpen(side) || next == *this || crowdsPage)
        return std::nullopt;
    return next;
}

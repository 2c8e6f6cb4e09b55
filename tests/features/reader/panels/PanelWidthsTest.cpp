/*
 * Checks the arithmetic that shares a window's width between two side panels and the page, with no
 * widgets involved. An open panel is normally 300 to 876 wide, and 85 is the strip of a closed
 * one. Width pairs go in, and a new pair, a refusal or the directions in which a divider can move
 * come out.
 */
#include "features/reader/panels/PanelWidths.h"

#include <gtest/gtest.h>

// GoogleTest finds this through the type of its argument, so it has to stay outside the unnamed
// namespace, beside the type itself.
void PrintTo(const PanelWidths& widths, std::ostream* out)
{
    *out << widths.index << '|' << widths.details;
}

namespace {

TEST(PanelWidthsTest, SavedWidthsComeBackWithinTheLimits)
{
    // A width up to 85 counts as closed and gives 434; from 86 on it is held between 300 and 876.
    const std::pair<int, int> cases[] = {{50, 434}, {85, 434}, {86, 300}, {299, 300}, {500, 500}, {877, 876}};
    for (const auto& [saved, restored] : cases)
        EXPECT_EQ(PanelWidths::restored(saved), restored) << saved;
}

TEST(PanelWidthsTest, SidesNarrowToLeaveRoomForThePage)
{
    // In 948, two panels of 434 shrink to 321 each and leave 306; one pixel less and the result is
    // empty. In 500, the open panel goes below 300 and the closed side gives up its strip.
    const struct
    {
        PanelWidths wanted;
        int total;
        std::optional<PanelWidths> fitted;
    } cases[] = {
        {{434, 434}, 1400, {{434, 434}}},
        {{200, 0}, 1200, {{300, 85}}},
        {{434, 0}, 800, {{367, 85}}},
        {{300, 876}, 1000, {{300, 352}}},
        {{434, 434}, 1000, {{347, 347}}},
        {{434, 434}, 1200, {{434, 434}}}, // a page of 326 is no reason to widen them
        {{310, 876}, 1000, {{300, 394}}},
        {{876, 310}, 1000, {{394, 300}}},
        {{434, 434}, 948, {{321, 321}}},
        {{434, 434}, 947, {}},
        {{434, 85}, 720, {{300, 85}}}, // one panel always fits
        {{85, 434}, 500, {{0, 247}}},
        {{85, 85}, 517, {{85, 85}}},
    };
    for (const auto& [wanted, total, fitted] : cases)
        EXPECT_EQ(wanted.fitted(total), fitted) << testing::PrintToString(wanted) << " in " << total;
}

TEST(PanelWidthsTest, ADividerMovesOnlyWhereThereIsRoom)
{
    using enum SplitterSizability;
    const std::tuple<PanelWidths, int, SplitterSizability> cases[] = {
        {{85, 434}, 1400, none},   {{300, 85}, 1000, grow},  {{434, 85}, 1000, both},
        {{876, 85}, 1400, shrink}, {{367, 85}, 800, shrink}, {{300, 300}, 948, none},
    };
    for (const auto& [widths, total, sizability] : cases)
        EXPECT_EQ(widths.sizability(PanelSide::index, total), sizability) << testing::PrintToString(widths);
}

TEST(PanelWidthsTest, DragsStopAtTheLimits)
{
    const PanelWidths both{434, 434};
    EXPECT_EQ(both.dragged(PanelSide::index, 600, 1200), (PanelWidths{418, 434}));
    EXPECT_EQ(both.dragged(PanelSide::details, 10, 1200), (PanelWidths{434, 300}));
    EXPECT_EQ(both.dragged(PanelSide::details, 2000, 3000), (PanelWidths{434, 876}));
    EXPECT_EQ(PanelWidths().dragged(PanelSide::index, 400, 1200), PanelWidths());
}

TEST(PanelWidthsTest, StepsStopAtTheLimitsAndAreThenRefused)
{
    // A step past a panel's own limit is cut short, 870 + 10 to 876, but one that lacks room is
    // refused whole: in 800, 366 + 2 is not trimmed to 367.
    const struct
    {
        PanelWidths from;
        int growth;
        int total;
        std::optional<PanelWidths> to;
    } cases[] = {
        {{870, 85}, 10, 1600, {{876, 85}}},
        {{876, 85}, 1, 1600, {}},
        {{310, 85}, -256, 1600, {{300, 85}}},
        {{300, 85}, -1, 1600, {}},
        {{366, 85}, 1, 800, {{367, 85}}},
        {{366, 85}, 2, 800, {}},
        {{347, 347}, -1, 1000, {{346, 347}}}, // a squeezed page can be given room
        {{85, 85}, 1, 1600, {}},
    };
    for (const auto& [from, growth, total, to] : cases)
        EXPECT_EQ(from.stepped(PanelSide::index, growth, total), to)
            << testing::PrintToString(from) << " by " << growth;
}

} // namespace

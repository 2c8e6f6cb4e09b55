/*
 * Checks how margin items are placed beside the lines they belong to, and how positions in the
 * page and in the margin translate into each other. Items keep 10 between them, or 5 when a page
 * is crowded, and a page that still cannot hold its items grows.
 */
#include "features/reader/margin/MarginLayout.h"

#include <gtest/gtest.h>

namespace {

using Items = QList<MarginLayout::Item>;

// A page is its index, top and height, with true on the chapter's last pages; the total height
// follows. An item is its line, page index and height.
const MarginLayout::Content threePages{{{0, 0, 200}, {1, 200, 200}, {2, 400, 200, true}}, 600};
const MarginLayout::Content spread{{{4, 0, 200, true}, {5, 0, 200, true}}, 200};
const MarginLayout::Content facingRows{{{0, 0, 200}, {1, 0, 200}, {2, 200, 200, true}}, 400};
const MarginLayout::Content shortChapter{{{0, 0, 50, true}}, 50};

TEST(MarginLayoutTest, ItemsStandAtTheirLinesOrMakeWayForEachOther)
{
    const struct
    {
        const char* name;
        MarginLayout::Content content;
        Items items;
        QList<int> tops;
        int height;
        double contentHeight;
    } cases[] = {
        {"one line", threePages, {{20, 0, 36}, {20, 0, 36}, {-9, 0, 10}}, {20, 66, 0}, 600, 600},
        {"a later one, in a gap too small",
         spread,
         {{0, 4, 36}, {60, 4, 36}, {9, 4, 36}},
         {0, 60, 106},
         200,
         200},
        {"gaps close from the bottom up",
         threePages,
         {{20, 0, 36}, {100, 0, 36}, {190, 0, 80}},
         {20, 74, 115},
         600,
         600},
        {"a page grows by the rest",
         threePages,
         {{50, 0, 145}, {60, 0, 145}, {210, 1, 36}},
         {5, 155, 315},
         705,
         600},
        {"the content grows with its last page", threePages, {{500, 2, 290}}, {405}, 700, 700},
        {"a spread is one column", spread, {{150, 4, 36}, {150, 5, 36}}, {150, 196}, 237, 237},
        {"facing pages share their row", facingRows, {{20, 0, 36}, {20, 1, 36}}, {20, 66}, 400, 400},
        {"a short chapter leaves the view", shortChapter, {{30, 0, 100}}, {30}, 150, 50},
        {"no pages yet", {}, {{30, 7, 36}}, {30}, 150, 0},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        const MarginLayout layout(each.items, each.content, 150, 0);
        EXPECT_EQ(layout.tops(), each.tops);
        EXPECT_EQ(layout.height(), each.height);
        EXPECT_EQ(layout.adjustedContentHeight(), each.contentHeight);
    }
}

TEST(MarginLayoutTest, PagesStayBesideTheirItemsBelowOnesThatHaveGrown)
{
    // The first item needs 295 + 5 = 300 of a page of 200. Positions within that page stretch by
    // 1.5, so 100 becomes 150, and those below shift by 100.
    const MarginLayout layout({{0, 0, 295}, {450, 2, 36}}, threePages, 150, 0);
    for (const auto& [content, margin] : {std::pair{0, 0}, {100, 150}, {200, 300}, {300, 400}, {450, 550}}) {
        EXPECT_DOUBLE_EQ(layout.contentToMarginY(content), margin);
        EXPECT_DOUBLE_EQ(layout.marginToContentY(margin), content);
    }
    EXPECT_EQ(layout.tops().last(), 550);
}

} // namespace

/*
 * Checks two models of a title's table of contents and the merging of page labels with those
 * contents. The first model is started by refresh and watched through isLoading, while the second
 * hands its callers a future and reports its progress in state. The tests change what is on the
 * device between loads and compare the resulting outlines, rows and labels.
 */
#include "features/reader/model/TableOfContentsViewModel.h"
#include "features/reader/model/TableOfContentsViewModel2.h"
#include "features/reader/model/support/OpenTitle.h"
#include "praxion/support/TestEngine.h"

#include <gtest/gtest.h>

namespace {

class ContentsModelsTest : public testing::Test
{
protected:
    // Gives an empty string when the load ended without a root. If the wait runs out, the test is
    // marked as failed but goes on with whatever is there.
    static QString loadedOutline(const TableOfContentsViewModel& contents)
    {
        EXPECT_TRUE(waitUntil([&] { return !contents.isLoading.value(); }));
        return contents.rootItem.value() ? contents.rootItem.value()->description() : QString();
    }

    TestEngine engine;
};

TEST_F(ContentsModelsTest, TheReadersContentsFollowTheTitlesDownload)
{
    const BookPtr book = engine.addTitle("tides");
    TableOfContentsViewModel contents(book);
    EXPECT_EQ(loadedOutline(contents), "");

    TestEngine::download(book);
    contents.refresh();
    // Each level adds a tab, and the first line is the root, which has no title. The flattened
    // list leaves the root out, so it has 6 items.
    EXPECT_EQ(loadedOutline(contents),
              ":\n\tPreface:\n\tPlants:\n\t\tLeaves:\n\t\tRoots:\n\tAnimals:\n\t\tBirds:\n");
    EXPECT_EQ(contents.flattenedItems.value().size(), 6);
    contents.refresh();
    // Checked without waiting: a refresh with the contents already loaded must not start another
    // load.
    EXPECT_FALSE(contents.isLoading.value());

    book->deleteFromDevice();
    // The same id now has a different file, so the model must not keep the outline it loaded
    // earlier.
    engine.addDownloadedTitle("tides", unlabelledTitle());
    contents.refresh();
    EXPECT_EQ(loadedOutline(contents), ":\n\tOne:\n\tTwo:\n\tThree:\n");
}

TEST_F(ContentsModelsTest, CallersShareOneLoadAndAFailedOneIsRepeated)
{
    const BookPtr book = engine.addTitle("tides");
    TableOfContentsViewModel2 contents(book);
    await(contents.loadTableOfContents());
    EXPECT_EQ(contents.state.value(), TOCState::error);
    EXPECT_FALSE(contents.flattenedTOC.value());

    TestEngine::download(book);
    QList<TOCState> states;
    // Skips the current value, error, so the list holds only the changes that follow.
    contents.state.dropFirst().subscribe(&contents, [&](TOCState state) { states << state; });
    // Cancelling one caller's future must not stop the load for the others. With three calls,
    // loading and hasValidTOC still appear once each.
    contents.loadTableOfContents().cancel();
    await(contents.loadTableOfContents());
    await(contents.loadTableOfContents());
    EXPECT_EQ(states, (QList{TOCState::loading, TOCState::hasValidTOC}));
    EXPECT_EQ(contents.flattenedTOC.value()->tokens.size(), 6);

    ASSERT_EQ(contents.items.value().size(), 3);
    TOCItemViewModel plants = contents.items.value()[1];
    // Expanding the row is what brings its children into the list: Plants, Leaves and Roots, with
    // Roots last at index 2.
    plants.isExpanded = true;
    const QList<TOCItemViewModel> rows = TOCTreeDataHandler::flattenedNodes({plants});
    ASSERT_EQ(rows.size(), 3);
    EXPECT_EQ(std::tuple(rows[2].title, rows[2].pageLabel, rows[2].nodeLevel), std::tuple("Roots", "3", 2));
}

TEST_F(ContentsModelsTest, PageLabelsAreMergedWithTheContentsWhicheverLoadsFirst)
{
    const BookPtr book = engine.addDownloadedTitle("tides", tallPagedTitle());
    for (const bool contentsComeFirst : {true, false}) {
        BookViewModel title(book);
        auto& root = title.tableOfContentsViewModel()->rootItem;
        loadedOutline(*title.tableOfContentsViewModel());
        const auto loadedRoot = root.value();
        // Taking the root away before the coordinator exists, and putting it back once the labels
        // are there, stands for labels that load first.
        if (!contentsComeFirst)
            root.set(std::nullopt);

        const PageLabelsCoordinator coordinator(title);
        // The title has 2 + 5 + 2 = 9 labelled pages. The merged list has 10 entries, because
        // "Neap Tides" begins inside page 2 and repeats its label, so waiting for exactly 10 could
        // fail when the contents come later.
        ASSERT_TRUE(waitUntil([&] { return coordinator.pageLabels.value().size() >= 9; }));
        if (!contentsComeFirst)
            root.set(loadedRoot);

        // Only the section begins inside a page.
        QStringList labels;
        for (const PageLabel& page : coordinator.pageLabels.value())
            labels << page.label;
        EXPECT_EQ(labels.join(' '), "i ii 1 2 2 3 4 5 A-1 A-2");
    }
}

} // namespace

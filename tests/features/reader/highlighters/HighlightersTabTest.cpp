/*
 * Checks the highlighters tab of the preferences panel, and that its switch, the page view and the
 * title's stored setting agree. A helper opens a reader and asks its host for the tab, as a menu
 * would.
 */
#include "features/reader/highlighters/HighlightersTab.h"

#include "features/reader/display/PreferencesCoordinator.h"
#include "features/reader/panels/support/HostedTitle.h"
#include "praxion/support/TestEngine.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/Driving.h"

#include <gtest/gtest.h>

namespace {

std::unique_ptr<HostedTitle> openOnTheTab(const BookPtr& book)
{
    auto reader = std::make_unique<HostedTitle>(book);
    reader->add<PreferencesCoordinator>();
    reader->add<HighlightersTab>();
    reader->showFirstPage();
    emit reader->host.preferencesWanted(PreferencesTab::Id::Highlighters);
    return reader;
}

} // namespace

TEST(HighlightersTab, FastHighlightIsKeptForTheTitleAndFollowsTheMenu)
{
    TestEngine engine;
    const BookPtr book = engine.addDownloadedTitle("tides");
    auto reader = openOnTheTab(book);
    EXPECT_EQ(findNamed("Fast Highlight")->window()->focusWidget()->accessibleName(), "Highlighters");
    // A double click counts as one switch: if both presses toggled the mode, it would end up off.
    doubleClick(findNamed("Fast Highlight"));
    EXPECT_TRUE(reader->view.fastHighlightMode());

    // Closes the first reader before the second is built; assigning alone would build the new one
    // while the old still lived.
    reader.reset();
    reader = openOnTheTab(book);
    EXPECT_TRUE(findNamed<BasicButton>("Fast Highlight")->isOn());
    // Changes the setting behind the button's back, which has to follow it.
    reader->model.settings.applyFastHighlighting(false);
    EXPECT_FALSE(findNamed<BasicButton>("Fast Highlight")->isOn());
}

TEST(HighlightersTab, ASideLoadedTitleHasTheListButNoSwitch)
{
    TestEngine engine;
    const auto reader = openOnTheTab(engine.sideLoad("own.epub"));
    EXPECT_TRUE(isShowing("My Highlighters"));
    EXPECT_FALSE(isShowing("Fast Highlight"));
}

/*
 * Changes settings in the reader's preferences sheet and checks that they reach the page view and
 * stay with the title. openSheet opens a title in a new reader and brings up its sheet, so opening
 * the same book twice shows what was stored, and opening another shows what is not shared.
 * Reflowable titles and PDFs are both covered, since their sheets offer different controls.
 */
#include "features/reader/window/ReaderFixture.h"
#include "platform/Appearance.h"

#include <QComboBox>
#include <QScrollArea>
#include <QScrollBar>
#include <QSlider>

namespace {

class PreferencesTest : public ReaderFixture
{
protected:
    // The appearance is shared by the whole process, so a test that leaves it dark would change
    // the page mode in the tests that follow.
    ~PreferencesTest() override { Appearance::shared().setPreference(Appearance::Preference::System); }

    // The old scheduler goes before the opening and the new one comes after it, so the title loads
    // without a manual clock and only the sheet's own delays wait for advance. The sheet's window
    // is activated because key presses need a focused widget.
    void openSheet(const BookViewModelPtr& book)
    {
        scheduler.reset();
        open(book);
        scheduler.emplace();
        click("Reader Preferences");
        showAndActivate(*findNamed("Display")->window());
    }

    LXBookContentControls& format() const { return *view().contentControls(); }

    std::optional<ManualScheduler> scheduler;
};

TEST_F(PreferencesTest, SetsTheTextOfOneTitleUntilItIsReset)
{
    const BookViewModelPtr book = addTitle();
    openSheet(book);
    // Seven clicks take the size from 4 to 11, the top of the range, where the button is disabled.
    for (int size = 4; size < 11; ++size)
        click("Increase text size");
    findNamed<QComboBox>("Selected font")->setFocus();
    pressKey(Qt::Key_End);
    // The names carry the state, so finding "not selected" also checks that the choice was not
    // already made.
    for (const char* choice : {"Sepia Page Color Mode, not selected", "Large Margin, not selected",
                               "Large Line Height, not selected", "Double Page"})
        click(choice);
    EXPECT_TRUE(announced.messages.contains("on"));

    openSheet(addTitle("other"));
    EXPECT_EQ(view().textSize(), 4);
    EXPECT_TRUE(isShowing("Page Color Mode, Use same as app display settings, selected"));

    openSheet(book);
    EXPECT_EQ(findNamed<QSlider>("Text Size")->value(), 11);
    EXPECT_FALSE(findNamed("Increase text size")->isEnabled());
    EXPECT_EQ(findNamed("Selected font")->toolTip(), "Font Open Dyslexic selected");
    for (const char* name : {"Sepia Page Color Mode", "Margin, Large Margin, selected",
                             "Small Margin, not selected", "Large Line Height, selected"})
        EXPECT_TRUE(isShowing(name)) << name;
    EXPECT_EQ(format().getPageMargin(), 5);
    EXPECT_EQ(format().getLineHeight(), 2);
    EXPECT_TRUE(format().isViewPaginated());

    click("Reset to publisher format");
    // The announcement is delayed, and the manual clock has to move before it can be heard.
    scheduler->advance(1s);
    EXPECT_EQ(announced.last(), "Reset to publisher format");
    EXPECT_EQ(findNamed<QSlider>("Text Size")->value(), 4);
    // A reset chooses the day mode outright, whereas an untouched title follows the app's display
    // settings.
    EXPECT_TRUE(isShowing("Page Color Mode, Day Page Color Mode, selected"));
    EXPECT_FALSE(state(Command::ToggleDoublePage).checked);
}

TEST_F(PreferencesTest, ArrowKeysChooseThePageColourAndWhetherItFollowsTheAppearance)
{
    openSheet(addTitle());
    findNamed("Use same as app display settings")->setFocus();
    // An arrow key both moves the focus within the group and makes the choice.
    pressKey(Qt::Key_Right);
    EXPECT_EQ(focusedName(), "Day Page Color Mode");

    Appearance::shared().setPreference(Appearance::Preference::Dark);
    // Day was chosen explicitly, so the dark appearance does not touch it. Going back to the app's
    // settings turns the page to Night at once.
    EXPECT_EQ(format().getMode(), LXBookContentModeEnum::Day);
    pressKey(Qt::Key_Left);
    EXPECT_EQ(format().getMode(), LXBookContentModeEnum::Night);

    pressKey(Qt::Key_Tab);
    // Tab leaves the whole colour group in one step and lands on the selected margin, not on the
    // first in the row.
    EXPECT_EQ(focusedName(), "Small Margin, selected");
}

TEST_F(PreferencesTest, FitsOrZoomsFixedPagesAndKeepsTheChoice)
{
    const BookViewModelPtr book = addPdf();
    openSheet(book);
    EXPECT_TRUE(isShowing("Page background settings are not available for this title"));
    click("Fit Width, not selected");

    openSheet(book);
    EXPECT_TRUE(isShowing("Fit Width, selected"));
    // Moving the slider to 150 gives a scale of 1.5 and selects zooming in place of Fit Width.
    findNamed<QSlider>("Adjust page size")->setValue(150);
    EXPECT_TRUE(isShowing("Zoom to:, selected"));
    EXPECT_TRUE(isShowing("1.5x"));

    openSheet(book);
    EXPECT_DOUBLE_EQ(view().scale(), 1.5);
    // Assistive technology gets the factor 1.5, not the slider's inner value of 150.
    EXPECT_EQ(QAccessible::queryAccessibleInterface(findNamed<QSlider>("Adjust page size"))
                  ->valueInterface()
                  ->currentValue(),
              1.5);

    pressKey(Qt::Key_1, Qt::ControlModifier);
    EXPECT_TRUE(isShowing("Fit Width, selected"));
    const double fitted = view().scale();
    pressKey(Qt::Key_1, Qt::ControlModifier);
    EXPECT_FALSE(state(Command::ToggleFitWidth).checked);
    // Switching Fit Width off keeps the scale that the fit arrived at and does not go back to the
    // earlier 1.5.
    EXPECT_DOUBLE_EQ(view().scale(), fitted);
}

TEST_F(PreferencesTest, TheSheetScrollsOnlyInAWindowTooLowForIt)
{
    for (const BookViewModelPtr& book : {addTitle(), addPdf()}) {
        openSheet(book);
        const QWidget* sheet = findNamed("Display")->window();
        auto tabs = sheet->findChildren<QScrollArea*>();
        // The sheet has a scroll area for tabs that are not in front as well, and only the visible
        // one has a meaningful range.
        tabs.removeIf([](const QWidget* tab) { return !tab->isVisible(); });
        const QScrollBar* scrollBar = tabs.first()->verticalScrollBar();
        // A maximum of zero means that the whole tab fits, as it must in the fixture's window of
        // 700.
        EXPECT_EQ(scrollBar->maximum(), 0);

        reader->resize(850, 440);
        EXPECT_TRUE(waitUntil([&] { return scrollBar->maximum() > 0; }));
        EXPECT_LE(sheet->geometry().bottom(), reader->geometry().bottom());
    }
}

TEST_F(PreferencesTest, ScrollingRulesOutDoublePage)
{
    openSheet(addPdf());
    click("Double Page");
    EXPECT_TRUE(announced.messages.contains("on"));
    EXPECT_TRUE(view().preferFacingPages());

    click("Scrolling");
    EXPECT_TRUE(state(Command::ToggleContinuousScrolling).checked);
    EXPECT_FALSE(view().preferFacingPages());
    EXPECT_FALSE(findNamed("Double Page")->isEnabled());

    // Switching scrolling off by command makes the button available again.
    perform(Command::ToggleContinuousScrolling);
    EXPECT_TRUE(findNamed("Double Page")->isEnabled());
}

} // namespace

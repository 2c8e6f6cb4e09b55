/*
 * Drives the reader's trailing panels through buttons, commands and the panels coordinator, and
 * checks what shows, what is announced and what the title remembers. openWithPanels opens the book
 * and adds two labelled panels whose hooks write to one shared event list. Panel changes run on a
 * manual clock, so settle has to come before the checks that depend on them. Opening again within
 * a test makes a new reader on the same book, which shows what was remembered.
 */
#include "features/reader/selection/HighlightCreations.h"
#include "features/reader/window/ReaderFixture.h"
#include "features/reader/window/ReaderScreen.h"

#include <QLabel>

namespace {

using enum TrailingPanelType;

const QString searchButton = "Open Search Book Panel";
const QString workbookButton = "Open Workbook Panel";

class ReaderPanelsTest : public ReaderFixture
{
protected:
    void SetUp() override
    {
        book = addPdf();
        clock.emplace();
    }

    // Looked up at each call, because opening again replaces the reader and with it the
    // coordinator.
    BookPanelsCoordinator& panels() const { return reader->findChild<ReaderScreen*>()->panels(); }
    SplitviewViewController& splitView() const { return *reader->findChild<SplitviewViewController*>(); }

    void openWithPanels()
    {
        open(book);
        addPanel(workbook, "Workbook");
        addPanel(mentiva, "Mentiva");
        settle();
    }

    // The view is a label reading "in " and the title, so a check can tell a panel's content from
    // its name. The hooks log "+Mentiva" as the panel is about to show and "-Mentiva" once it has
    // left.
    void addPanel(TrailingPanelType type, const QString& title)
    {
        panels().addPanel(type, {.title = title,
                                 .makeView = [=] { return new QLabel("in " + title); },
                                 .willShow = [=, this] { events << "+" + title; },
                                 .didLeave = [=, this] { events << "-" + title; }});
    }

    void settle() { clock->advance(1s); }
    void press(const QString& name)
    {
        click(name);
        settle();
    }

    BookViewModelPtr book;
    std::optional<ManualScheduler> clock;
    QStringList events;
};

TEST_F(ReaderPanelsTest, ThereIsNoButtonWithoutAPanelAndNoPanelIsOpened)
{
    // Asks for a panel before addPanel has been called for it, so the request must fall back to
    // none.
    open(book, {.panelType = mentiva});
    EXPECT_FALSE(isShowing("Mentiva"));
    EXPECT_EQ(panels().trailingPanelType.value(), none);
}

TEST_F(ReaderPanelsTest, ButtonsSwitchBetweenPanelsAndCloseThem)
{
    openWithPanels();
    press("Mentiva");
    press(searchButton);
    EXPECT_TRUE(isShowing("Search book"));
    press(workbookButton);
    EXPECT_TRUE(isShowing("in Workbook") && !isShowing("Search book"));
    press(workbookButton);
    EXPECT_FALSE(isShowing("in Workbook"));
    EXPECT_TRUE(announced.messages.contains("Closed Panel"));
    // Search was open between the two, but it did not come through addPanel and so leaves no
    // entry.
    EXPECT_EQ(events, (QStringList{"+Mentiva", "-Mentiva", "+Workbook", "-Workbook"}));
}

TEST_F(ReaderPanelsTest, NothingIsSaidOfAPanelThatOpensInATabBehind)
{
    openWithPanels();
    reader->hide();
    // The panel type still changes while the reader is hidden; just the announcement is left out.
    panels().setTrailingVC(workbook, {});
    settle();
    EXPECT_EQ(panels().trailingPanelType.value(), workbook);
    EXPECT_FALSE(announced.messages.contains("Opening the Workbook Panel"));
}

TEST_F(ReaderPanelsTest, ReopensWithItsWorkbookButNeverWithQuestions)
{
    openWithPanels();
    press(workbookButton);
    openWithPanels();
    EXPECT_TRUE(isShowing("Create your first highlight"));

    press("Mentiva");
    EXPECT_TRUE(isShowing("in Mentiva"));
    openWithPanels();
    // The result is none, not the workbook that was remembered before Mentiva was opened.
    EXPECT_EQ(panels().trailingPanelType.value(), none);
}

TEST_F(ReaderPanelsTest, AQueryOpensSearchWhichGivesWayToTheContentsInANarrowWindow)
{
    openWithPanels();
    reader->resize(900, 700);
    reader->onOpenBook({.searchQuery = "tide"});
    settle();
    EXPECT_TRUE(waitUntil([] { return isShowing("We couldn’t find a match for “tide”"); }));

    // At the usual width of 1200 the contents start open and this title begins with "Close". At
    // 900 the search panel has taken their place, and showing them again closes search, both on
    // screen and in the stored state.
    EXPECT_EQ(state(Command::ShowTOC).title, "Show table of contents panel");
    perform(Command::ShowTOC);
    EXPECT_EQ(panels().trailingPanelType.value(), none);
    EXPECT_EQ(BookState("notes").getOpenPanel(), none);
}

TEST_F(ReaderPanelsTest, ClosesEveryPanelAndRemembersTheContentsClosed)
{
    openWithPanels();
    EXPECT_EQ(state(Command::ShowTOC).title, "Close table of contents panel");
    press("Margin notes toggle");
    press(searchButton);
    perform(Command::ClosePanels);
    settle();
    EXPECT_FALSE(state(Command::ClosePanels).enabled);

    openWithPanels();
    // The contents open by default, as the first check shows, so a disabled command here means
    // that their closing was stored.
    EXPECT_FALSE(state(Command::ClosePanels).enabled);
    EXPECT_EQ(findNamed("Table of Contents")->toolTip(), "Open Table of Contents Panel");
}

TEST_F(ReaderPanelsTest, EachNewNoteOpensTheMarginAndOtherHighlightsAreOnlyCounted)
{
    openWithPanels();
    const auto highlight = [this](const QString& context) {
        // Sends the creation straight to the delegate, with 7 as the token that comes back as
        // sync_id in the analytics.
        model().bookReaderDelegate.highlightCreatedSubject.send({{7}, context, {}});
        settle();
    };
    for (int note = 0; note < 2; ++note) {
        // The second round starts with the margin open from the first, so the workbook has to be
        // brought back before the note can replace it.
        press(workbookButton);
        highlight({});
        highlight("fasthighlight");
        EXPECT_TRUE(isShowing("in Workbook"));
        highlight(HighlightCreations::noteContext);
        EXPECT_FALSE(isShowing("in Workbook"));
        EXPECT_EQ(announced.messages.count("Opening the Margin Panel"), note + 1);
    }
    const auto made = analytics.sent(AnalyticsEvent::highlight_make);
    // Each of the two rounds sends a plain highlight and a note, which makes four; the two fast
    // ones are counted under their own event.
    ASSERT_EQ(made.size(), 4);
    EXPECT_EQ(made[0]["has_note"], "false");
    EXPECT_EQ(made[1], (QVariantMap{{"lxbid", "notes"}, {"sync_id", 7}, {"has_note", "true"}}));
    EXPECT_EQ(analytics.sent(AnalyticsEvent::highlight_fast).size(), 2);
}

} // namespace

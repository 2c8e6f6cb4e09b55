/*
 * Exercises the workbook's list of highlights: what its rows say, how chapters fold and filters
 * apply, and how notes are edited, saved and deleted. Tests place highlights with mark, open the
 * workbook and then find rows by their token, acting through the row's menu, the keyboard or the
 * book's own model. Changes made on the model must reach rows that are already on screen, and
 * several tests check that they do so without disturbing the scroll position, the focus or an open
 * editor.
 */
#include "WorkbookFixture.h"
#include "features/reader/workbook/HighlightsOutlineView.h"
#include "features/study/annotations/rows/AnnotationItemCellView.h"
#include "ui/support/Accessibility.h"

#include <QPlainTextEdit>
#include <QScrollBar>
#include <QTest>
#include <gmock/gmock.h>

namespace {

const QString notesFilter = "Show only highlights with notes";

class HighlightsTabTest : public WorkbookFixture
{
protected:
    LXHighlightToken mark(int chapter, const QString& text, const QString& note = {})
    {
        // Each mark gets an element of its own: the first three fall on 6, 8 and 10. Element steps
        // are even in a CFI, and the rising numbers put later marks after earlier ones in the same
        // chapter.
        const int element = 6 + 2 * m_marked++;
        const auto at = [&](int offset) {
            return LXBookLocation(book->id(), formats::Cfi(chapter, {4, element, 1}, offset));
        };
        // The range spans nine characters however long the text is, as the text is handed over
        // separately. A highlight that cannot be made throws here.
        const LXHighlightToken token = book->createHighlight({at(0), at(9)}, text).value();
        if (!note.isEmpty())
            book->highlights().setNoteText(token, note);
        drainEvents();
        return token;
    }

    HighlightsOutlineView& list() { return *title->findChild<HighlightsOutlineView*>(); }
    QString noteOf(LXHighlightToken token) { return book->highlights().getNoteText(token); }

    /// Null unless it is showing.
    AnnotationItemCellView* row(LXHighlightToken token)
    {
        for (auto* made : title->findChildren<AnnotationItemCellView*>()) {
            // A row's widget can exist without being shown, so the token alone is not enough.
            if (made->highlightItem.token == token && made->isVisible())
                return made;
        }
        return nullptr;
    }

    void openMenu(LXHighlightToken token)
    {
        showAndActivate(*title);
        row(token)->setFocus();
        // The search is limited to the row because the reader has a button of the same name. The
        // row must be showing, or the pointer is null.
        click("More Options", row(token));
    }

    void choose(LXHighlightToken token, const QString& action)
    {
        openMenu(token);
        click(action);
        drainEvents();
    }

    /// With full keyboard access on, under which the editor does not save as the focus leaves it.
    void typeNote(LXHighlightToken token, const QString& text)
    {
        choose(token, noteOf(token).isEmpty() ? "Add Note" : "Edit Note");
        // A failed ASSERT returns from this helper only, and the calling test goes on.
        ASSERT_EQ(focusedName(), "Highlight note");
        // Moves the cursor behind an existing note, so typed text is added to it and "\b" removes
        // its last character.
        pressKey(Qt::Key_Right);
        QTest::keyClicks(QApplication::focusWidget(), text);
    }

    void activate(const QString& name)
    {
        // Focus moves before the key is pressed, so this leaves an open editor the way a keyboard
        // user would.
        findNamed(name)->setFocus();
        pressKey(Qt::Key_Space);
        settle();
    }

private:
    int m_marked = 0;
};

TEST_F(HighlightsTabTest, ARowSaysAllOfItsHighlightAndFollowsItsChanges)
{
    // The "%1" has to come through unchanged, although QString::arg would treat it as a place to
    // fill.
    const LXHighlightToken token = mark(1, "cells divide by %1");
    // The time is noon UTC on March 3, 2024, so the date reads the same in nearly all time zones.
    // The book is released and the engine restarted so that the changed row is read afresh.
    execute("UPDATE highlights SET modified_ms = 1709467200000");
    book.reset();
    engine.restart();
    book = engine.book("tides");
    const LXHighlighter highlighter = *PraxionUserService().activeHighlighter();
    highlighter.setLabel("Yellow");
    openWorkbook();
    EXPECT_EQ(spokenName(row(token)),
              "Yellow Highlight, page 1, created on: Mar 3, 2024, highlighted text: cells divide by %1");

    // A note of nothing but white space is not spoken as a note.
    book->highlights().setNoteText(token, " \t");
    EXPECT_FALSE(spokenName(row(token)).contains("note text"));

    book->highlights().setNoteText(token, "check");
    // The row is already showing, so the new label has to reach it without the list being
    // reopened.
    highlighter.setLabel("Exam");
    EXPECT_THAT(spokenName(row(token)).toStdString(),
                testing::MatchesRegex("Exam Highlight, page 1, .*divide by %1, note text: check"));
}

TEST_F(HighlightsTabTest, APassageStopsAtSixLinesWhileANoteIsShownWhole)
{
    const QString words = QString("The water rises and falls. ").repeated(20);
    // One passage has 540 characters and the other 1620, so equal heights mean that both were cut.
    // The last row has a one-word passage, which leaves its note to make the difference.
    const auto sixLines = mark(0, words);
    const auto longer = mark(0, words.repeated(3));
    const auto noted = mark(1, "tide", words);
    openWorkbook();
    EXPECT_EQ(row(longer)->height(), row(sixLines)->height());
    EXPECT_GT(row(noted)->height(), row(sixLines)->height());
    saveSnapshots(*title, "workbook-highlights");
}

TEST_F(HighlightsTabTest, ShutChaptersAndTheScrollPlaceOutlastANewChapter)
{
    mark(1, "waves");
    for (int i = 0; i < 20; ++i)
        mark(2, "appended");
    openWorkbook();
    // The pair says whether Expand and Collapse are enabled: both are while only some chapters are
    // shut, and one is off when all are open or all are shut.
    const auto enabled = [] {
        return std::pair(findNamed("Expand")->isEnabled(), findNamed("Collapse")->isEnabled());
    };
    EXPECT_EQ(enabled(), std::pair(false, true));

    // The ampersand and the tags belong to the chapter's name and must appear as they stand.
    QWidget* tides = findNamed<QAbstractButton>("Tides & <b>Waves</b>", &list());
    click(tides);
    settle();
    EXPECT_EQ(tides->toolTip(), "Tides & <b>Waves</b>, Collapsed, click to expand");
    EXPECT_EQ(enabled(), std::pair(true, true));

    list().verticalScrollBar()->setValue(400);
    // A guarded pointer, because a list that rebuilt its rows would delete this widget.
    const QPointer<QWidget> inSight = list().viewAtRow(8);
    const int top = inSight->y();
    mark(0, "first");
    // The new chapter adds a heading and a row above this one, so the list has to shift its scroll
    // value for the row to stay in place.
    EXPECT_EQ(inSight->y(), top);
    // Three headings, the one new highlight and the twenty of the last chapter; the shut chapter
    // hides its own.
    EXPECT_EQ(list().rowCount(), 3 + 1 + 20);

    activate("Collapse");
    EXPECT_EQ(list().rowCount(), 3);
    EXPECT_EQ(enabled(), std::pair(true, false));
    // Collapse has just disabled itself, so the focus passes to its neighbour.
    EXPECT_EQ(focusedName(), "Expand");

    title->resize(1200, 400);
    settle();
    click(findNamed<QAbstractButton>("Tides & <b>Waves</b>", &list()));
    settle();
    EXPECT_FALSE(isShowing("Expand")) << "a low window has room for a row in its place";
}

TEST_F(HighlightsTabTest, TheMarkOutlastsItsOwnMoveAndIsForgottenOutOfSight)
{
    const auto token = mark(1, "waves");
    for (int i = 0; i < 20; ++i)
        mark(2, "appended");
    openWorkbook();
    // A click on a row takes the reader to the passage. That movement must not clear the mark
    // which the click has set.
    title->move([&] { click(row(token)); });
    settle();
    EXPECT_EQ(title->pageLabel(), "1");
    EXPECT_TRUE(spokenName(row(token)).endsWith("waves - Current Page"));

    list().selectRow(list().rowCount() - 1);
    // Makes sure the row is out of sight, as the mark has to be forgotten while no visible row can
    // be updated.
    ASSERT_FALSE(row(token));
    title->goToPage("4");
    list().selectRow(0);
    EXPECT_TRUE(spokenName(row(token)).endsWith("waves"));
}

TEST_F(HighlightsTabTest, DeletingAsksAboutANoteAndSelectsTheRowThatTakesThePlace)
{
    const auto first = mark(1, "first");
    const auto noted = mark(1, "noted", "keep?");
    const auto last = mark(1, "last");
    openWorkbook();

    choose(noted, "Delete highlight");
    EXPECT_TRUE(isShowing("Delete note & highlight?"));
    click("Cancel");
    ASSERT_TRUE(row(noted));

    choose(noted, "Delete highlight");
    click("Delete");
    settle();
    EXPECT_FALSE(row(noted));
    // The row below moves up into the gap and takes the focus.
    EXPECT_EQ(title->focusWidget(), row(last));

    // Without a note there is no question. This was the last row, so the selection goes up
    // instead.
    choose(last, "Delete highlight");
    EXPECT_EQ(book->highlights().tokens(), QList{first});
    EXPECT_EQ(title->focusWidget(), row(first));
}

TEST_F(HighlightsTabTest, EachFilterThatLeavesNothingSaysSoAndCanBeCleared)
{
    const auto token = mark(1, "waves");
    // A highlighter without highlights still gets a filter, and that filter matches nothing.
    PraxionUserService().createHighlighter("Unused", LXHighlighterColorEnum::Red, false);
    openWorkbook();

    for (const auto& [filter, message] : {
             std::pair{notesFilter, "No highlights with notes have been created"},
             {"Show only the “Unused” highlights",
              "No highlights or notes with this color have been created"},
         }) {
        click(filter);
        EXPECT_TRUE(isShowing(message));
        // The filter control has to stay, while folding has no chapters left to act on.
        EXPECT_TRUE(isShowing("Filters"));
        EXPECT_FALSE(isShowing("Expand"));
        // The filters have 31 and 33 characters, which gives each snapshot its own name.
        saveSnapshots(*title, "workbook-filtered-" + QString::number(filter.size()));

        click("Clear filter");
        EXPECT_EQ(heard.last(), "Showing all highlights");
        EXPECT_TRUE(row(token));
    }
}

TEST_F(HighlightsTabTest, ANoteThatIsClearedUnderItsFilterLeavesTheFocusToTheNextRow)
{
    const auto cleared = mark(1, "waves", "x");
    const auto next = mark(1, "tides", "stays");
    openWorkbook();
    click(notesFilter);
    // The backspace empties the note "x". Saving that makes the row fail the filter, and it leaves
    // the list with the focus on it.
    typeNote(cleared, "\b");
    pressKey(Qt::Key_Return);
    settle();
    EXPECT_FALSE(row(cleared));
    EXPECT_EQ(title->focusWidget(), row(next));
}

TEST_F(HighlightsTabTest, TheKeyboardGoesThroughAnEditedRowAndBackToIt)
{
    const auto token = mark(1, "waves", "old");
    openWorkbook();
    click("Note text: old");
    QTest::keyClicks(QApplication::focusWidget(), " and new");
    saveSnapshots(*title, "workbook-editing");
    // Up and Down stay within the editor; if they went to another row, the next Tab would not
    // reach Save.
    pressKey(Qt::Key_Up);
    pressKey(Qt::Key_Down);
    for (const char* next : {"Save", "Cancel"}) {
        pressKey(Qt::Key_Tab);
        EXPECT_EQ(focusedName(), next);
    }
    // The text has changed, so Escape asks before dropping it, and discarding brings back "old".
    pressKey(Qt::Key_Escape);
    click("Discard");
    showAndActivate(*title);
    EXPECT_EQ(title->focusWidget(), row(token));
    EXPECT_TRUE(isShowing("Note text: old"));

    // Right goes from the row to its controls and Left comes back to the row itself.
    pressKey(Qt::Key_Right);
    EXPECT_EQ(focusedName(), "More Options");
    pressKey(Qt::Key_Left);
    EXPECT_EQ(title->focusWidget(), row(token));

    // Three backspaces remove "old", and saving an empty text leaves no note text in the row.
    typeNote(token, "\b\b\b");
    pressKey(Qt::Key_Return);
    EXPECT_EQ(noteOf(token), "");
    EXPECT_TRUE(visibleNames().filter("Note text").isEmpty());
    // Editing a note is not a visit to its passage, so the row does not count as the current page.
    EXPECT_FALSE(row(token)->isCurrentPage());
}

TEST_F(HighlightsTabTest, InALowWindowTheListScrollsToTheEditorsButtons)
{
    const auto token = mark(1, "waves");
    openWorkbook();
    title->resize(1200, 400);
    settle();
    typeNote(token, "x");
    const QWidget* viewport = list().viewport();
    // The row must be taller than the viewport, or its buttons could be in sight without any
    // scrolling.
    ASSERT_GT(row(token)->height(), viewport->height());
    for (const char* next : {"Save", "Cancel"}) {
        pressKey(Qt::Key_Tab);
        EXPECT_EQ(focusedName(), next);
        const QWidget* button = title->focusWidget();
        // The button's rectangle is mapped into the viewport and must lie wholly inside it.
        EXPECT_TRUE(viewport->rect().contains({button->mapTo(viewport, QPoint()), button->size()}));
    }
}

TEST_F(HighlightsTabTest, AnOpenEditorOutlastsEveryUpdate)
{
    const auto token = mark(1, "waves");
    openWorkbook();
    typeNote(token, "half a tho");

    // While the editor is open, a row appears above it, its own note changes underneath, and
    // twenty more rows let the list scroll far away from it. The typing then continues in the same
    // editor.
    mark(0, "earlier");
    book->highlights().setNoteText(token, "from the margin");
    for (int i = 0; i < 20; ++i)
        mark(2, "appended");
    list().verticalScrollBar()->triggerAction(QScrollBar::SliderToMaximum);
    settle();

    QTest::keyClicks(QApplication::focusWidget(), "ught");
    pressKey(Qt::Key_Return);
    // What was typed wins over the note that was set meanwhile.
    EXPECT_EQ(noteOf(token), "half a thought");
    // Return on the row opens the editor again with the cursor in a new paragraph, which explains
    // the two line breaks in the final note.
    pressKey(Qt::Key_Return);
    EXPECT_EQ(focusedName(), "Highlight note");
    QTest::keyClicks(QApplication::focusWidget(), "Another");
    pressKey(Qt::Key_Return);
    EXPECT_EQ(noteOf(token), "half a thought\n\nAnother");
}

TEST_F(HighlightsTabTest, WhatTakesAnEditorAwaySavesItFirst)
{
    const auto token = mark(1, "waves");
    // This one has a note, so it still passes the notes filter that the first case switches on.
    const auto other = mark(1, "other", "noted");
    openWorkbook();

    QString expected;
    for (const std::function<void()>& leave : std::vector<std::function<void()>>{
             [&] { activate(notesFilter); },
             [&] { row(other)->editNote(); },
             [&] { activate("Bookmarks"); },
             [&] { activate("Close Workbook Panel"); },
             [&] { title.reset(); },
         }) {
        emit title->host.workbookWanted(WorkbookTab::Highlights);
        settle();
        typeNote(token, "x");
        leave();
        // The note is read from the book, which outlives the title. Each round adds one letter, so
        // after the fifth it is "xxxxx".
        EXPECT_EQ(noteOf(token), expected += "x");
    }
}

TEST_F(HighlightsTabTest, ANoteThatCannotBeStoredHoldsItsRowAgainstAFilter)
{
    const auto token = mark(1, "waves");
    const auto other = mark(1, "other");
    openWorkbook();
    typeNote(token, "precious");

    // SQLite refuses writes from here on, so saving the note fails while reading still works.
    execute("PRAGMA query_only = ON");
    activate(notesFilter);
    EXPECT_TRUE(isShowing("The note could not be saved. Check that the disk has room."));
    // No note is stored, so the filter would normally hide this row. It stays because its text
    // exists nowhere else.
    EXPECT_EQ(findNamed<QPlainTextEdit>("Highlight note")->toPlainText(), "precious");
    saveSnapshots(*title, "workbook-unsaved");

    title->host.panels.setTrailingVC(TrailingPanelType::none, {.animate = false});
    EXPECT_FALSE(isShowing("Highlight note"));
    // Storing fails again even with the panel closed, and this brings the panel back with the
    // focus in the editor.
    EXPECT_FALSE(title->host.storeTypedText());
    settle();
    EXPECT_EQ(focusedName(), "Highlight note") << "what the student is asked about";

    execute("PRAGMA query_only = OFF");
    activate("Save");
    EXPECT_EQ(noteOf(token), "precious");
    // With the note saved the filter applies as usual, and the row without a note is gone.
    EXPECT_FALSE(row(other));
}

TEST_F(HighlightsTabTest, SomeoneElsesHighlightCanOnlyBeViewed)
{
    const auto token = mark(1, "waves", "theirs");
    PraxionUserService().createHighlighter("Mine", LXHighlighterColorEnum::Red, false);
    // Only the highlighter in use is given to someone else; "Mine" stays the user's own. The book
    // is then reopened on a restarted engine so that the change is read.
    execute("UPDATE highlighters SET published_by = 'Dr. Maria da Silva' "
            "WHERE guid IN (SELECT highlighter FROM highlights)");
    engine.stopService();
    book.reset();
    engine.restart();
    book = engine.book("tides");
    openWorkbook();
    // The initials leave out the title and the lower-case word within the name.
    EXPECT_TRUE(isShowing("MS"));
    saveSnapshots(*title, "workbook-shared");

    // On a highlight that can be edited this click opens the editor; here it goes to the passage.
    title->move([] { click("Note text: theirs"); });
    EXPECT_FALSE(row(token)->isEditing());

    openMenu(token);
    EXPECT_TRUE(isShowing("View in Book"));
    EXPECT_FALSE(isShowing("Delete highlight") || isShowing("Edit Note"));
}

} // namespace

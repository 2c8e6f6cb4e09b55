/*
 * Carries out the steps that the study journeys share: selecting words, writing notes, making
 * cards, searching and listening. They act as a student would, by keys, clicks and accessible
 * names, and wait after an action for its visible result before the next one relies on it. Typing
 * goes to whichever widget has the focus, so the steps that write wait for the right field first.
 * The listening steps move the test speaker forward themselves, and measure progress by the
 * samples it has gathered.
 */
#include "journeys/StudyJourney.h"

#include "features/study/searchresults/HitRow.h"
#include "praxion/ViewerBookViewController.h"
#include "state/BookState.h"
#include "state/UserState.h"
#include "ui/lists/RowListView.h"

#include <QAccessible>
#include <QApplication>
#include <QScrollBar>
#include <QTest>
#include <QWindow>

namespace {

/// Null unless the page has the keyboard and its caret is on.
QAccessibleTextInterface* textUnderCaret(const QWidget& page)
{
    QWidget* focus = QApplication::focusWidget();
    // A page does not count as its own ancestor, so the focus has to be on a widget inside it.
    // With no focus at all the answer is null as well.
    return page.isAncestorOf(focus) ? QAccessible::queryAccessibleInterface(focus)->textInterface() : nullptr;
}

} // namespace

void StudyJourney::knowTheTips()
{
    // These two belong to the user, the three below to each title.
    UserState().setHasSeen10_0Onboarding(true);
    UserState().setHasSeenMentivaTooltip(true);
    for (const char* id : {"living-planet", "field-notes"}) {
        BookState state(id);
        state.setHasSeenMentivaAAPopover(true);
        state.setHasSeenAIVoicesOnboarding(true);
        state.setHasSeenAIVoicesEnabled(true);
    }
}

void StudyJourney::openAt(const Passage& passage)
{
    // Comes before the download and the opening, so that no tip can cover the page when the title
    // first shows.
    knowTheTips();
    startDownload(passage.title);
    // A title that was open when somebody signed out opens by itself, and then its download is no news.
    waitFor("the download", [this] { return isShowing("Dismiss") || pageView(); });
    if (isShowing("Dismiss"))
        press("Dismiss");
    open(passage.title);
    goToPage(passage.page);
}

void StudyJourney::write(const QString& text)
{
    // Some widget must have the focus, so callers wait for it with seeFocusOn.
    QTest::keyClicks(QApplication::focusWidget(), text);
}

void StudyJourney::seeFocusOn(const QString& name)
{
    waitFor("the focus on " + name, [&] { return focusedName() == name; });
}

void StudyJourney::select(const QString& words)
{
    ViewerBookViewController& page = *pageView();
    showAndActivate(*page.window());
    page.setFocus();
    // With the caret already on, F7 is left alone, as another press could switch it off again.
    // That makes a second selection on the same page possible.
    if (!textUnderCaret(page))
        pressKey(Qt::Key_F7);

    int start = -1;
    waitFor(words + " under the caret", [&] {
        // The text is read anew on each try, as the chapter may still be loading. Should "rubisco"
        // begin at 120, the selection below runs from 120 to 127, the end being exclusive.
        const QAccessibleTextInterface* text = textUnderCaret(page);
        start = text ? text->text(0, text->characterCount()).indexOf(words) : -1;
        return start >= 0;
    });
    textUnderCaret(page)->setSelection(0, start, start + words.size());
    // The page may learn of the selection later than the accessibility interface was told. The
    // menu key has to wait for that, since the menu is about the selected words.
    waitFor(words + " to be selected", [&] { return page.getSelectionText() == words; });
    pressKey(Qt::Key_Menu);
    see("Highlight Menu");
}

void StudyJourney::clickFigure()
{
    QVariantList centre;
    waitFor("a picture in view", [&] {
        // The boxes of the images count from the frame's corner, so the frame's own position is
        // added. With the frame at 100, 20 and an image at 50, 200 that is 300 wide and 400 high,
        // the point is 300, 320: the middle across, but a quarter of the way down. Images that are
        // still loading, or whose point is above or below the view, are passed over, and an empty
        // list means another try.
        centre = evaluateInChapter(R"(
            if (!frame) return [];
            const { x, y } = frame.getBoundingClientRect();
            return [...frame.contentDocument.images]
                .filter((image) => image.complete)
                .map((image) => image.getBoundingClientRect())
                .map((box) => [x + box.left + box.width / 2, y + box.top + box.height / 4])
                .find(([, down]) => down > 0 && down < innerHeight) ?? [];)")
                     .toList();
        return !centre.isEmpty();
    });
    QWidget* window = pageView()->window();
    showAndActivate(*window);
    // The mouse events go to the native window, so the point is carried over from the page's
    // coordinates.
    const QPoint point = pageView()->mapTo(window, QPoint(centre[0].toInt(), centre[1].toInt()));
    QTest::mouseMove(window->windowHandle(), point);
    QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, point);
    see("Figure menu");
}

void StudyJourney::beginNote(const QString& words, const QString& note)
{
    select(words);
    press("Add Note");
    // Before the editor has the focus, the keys would go elsewhere.
    seeFocusOn("Highlight note");
    write(note);
}

void StudyJourney::writeNote(const QString& words, const QString& note)
{
    beginNote(words, note);
    pressKey(Qt::Key_Return);
    seeNoteInMargin(note);
}

void StudyJourney::seeNoteInMargin(const QString& note)
{
    // A collapsed margin has a button that is named by the note, an expanded one a card.
    waitFor(note + " in the margin", [&] {
        return isShowing(note) || std::ranges::any_of(visibleNames(), [&](const QString& name) {
                   return name.startsWith("Note for Highlight") && name.endsWith("note text: " + note);
               });
    });
}

void StudyJourney::openWorkbook(const QString& tab)
{
    // An open panel is left open, so this can be called again just to change the tab.
    if (!isShowing("Close Workbook Panel"))
        choose(Command::ShowWorkbookPanel);
    press(tab);
}

void StudyJourney::seeHighlightRow(const QString& words, const QString& note)
{
    const QString row = QString("highlighted text: %1, note text: %2").arg(words, note);
    waitFor(row, [&] {
        if (isMentioned(row))
            return true;
        // Rows outside the view may not be mentioned yet, so each failed look pages the visible
        // lists down for the next one. Nothing scrolls back up.
        for (const RowListView* list : app.mainWindow()->findChildren<RowListView*>()) {
            if (list->isVisible())
                list->verticalScrollBar()->triggerAction(QScrollBar::SliderPageStepAdd);
        }
        return false;
    });
}

void StudyJourney::makeFirstCard(const QString& deck, const QString& back)
{
    press(isShowing("Figure menu") ? "Add to Flashcard" : "Create Flashcard");
    // This is offered while there is no deck yet, so the step works once per title. Later cards
    // choose their deck from the menu.
    press("Go to your flashcards panel to create a new deck!");
    seeFocusOn("Deck Name");
    write(deck);
    pressKey(Qt::Key_Return);
    seeFocusOn("Back of card");
    write(back);
    pressKey(Qt::Key_Return);
    see("Show back of card");
}

void StudyJourney::searchBook(const QString& term)
{
    if (!isShowing("Search book"))
        choose(Command::ShowSearchPanel);
    showAndActivate(*app.mainWindow());
    type("Search book", term);
    pressKey(Qt::Key_Return);
}

void StudyJourney::pressHit(const QString& words)
{
    // Hidden rows may belong to a panel that is not on show, and are skipped. The wait takes the
    // pointer as its condition, and the row is looked up again for the click, so no pointer is
    // kept while events run.
    const auto hit = [&]() -> QWidget* {
        for (HitRow* row : app.mainWindow()->findChildren<HitRow*>()) {
            if (row->isVisible() && row->accessibleName().contains(words))
                return row;
        }
        return nullptr;
    };
    waitFor("a hit with " + words, hit);
    click(hit());
}

void StudyJourney::listenUntil(const QString& what, const std::function<bool()>& condition)
{
    constexpr qsizetype stretch = 4000; // samples, a fraction of a second
    waitFor(what, [&] {
        // Each try plays on from where the last one stopped: with 10,000 samples gathered, up to
        // 14,000. It also ends when the voice falls silent, so that the condition is still looked
        // at and the app can get the next speech ready.
        const qsizetype end = speaker.samples.size() + stretch;
        speaker.playUntil([&] { return speaker.samples.size() >= end || !speaker.isSounding(); });
        return condition();
    });
}

void StudyJourney::hearItSpeak()
{
    constexpr qsizetype aFewWords = 20'000;
    // Counted from now, so that what was spoken earlier proves nothing. At 4,000 samples a try
    // this takes at least five tries.
    const qsizetype end = speaker.samples.size() + aFewWords;
    listenUntil("the voice", [&] { return speaker.samples.size() >= end; });
}

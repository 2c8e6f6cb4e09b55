/*
 * Reacts to what the page reports about highlights: one made, one made again over the same words,
 * one that failed, or a spot with nothing to select. The constructor subscribes to all four, and
 * nothing else calls into this class. The context string that comes with a highlight decides what
 * follows, above all whether a note's editor opens.
 */
#include "features/reader/selection/HighlightCreations.h"

#include "core/AnalyticsLogger.h"
#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/model/ScanNotice.h"
#include "features/reader/panels/ReaderHost.h"
#include "features/study/annotations/highlighters/HighlighterListViewModel.h"
#include "platform/Announcements.h"
#include "platform/Text.h"
#include "ui/popups/TipBar.h"

namespace {

void openNote(ReaderHost& host, const BookReaderDelegate::CreatedHighlight& highlight, NoteAction action)
{
    // Without a menu location the note is asked for at the top, 0.
    const int top = highlight.menuLocation ? highlight.menuLocation->targetRect().top() : 0;
    emit host.noteWanted(highlight.token, top, action);
}

} // namespace

HighlightCreations::HighlightCreations(ReaderHost& host) : m_host(host), m_reader(host.reader)
{
    m_reader.bookReaderDelegate.highlightCreatedSubject.subscribe(
        this,
        [this](const BookReaderDelegate::CreatedHighlight& created) { handleHighlightCreated(created); });
    m_reader.bookReaderDelegate.highlightRepeatedSubject.subscribe(
        this,
        [this](const BookReaderDelegate::CreatedHighlight& former) { handleHighlightRepeated(former); });
    m_reader.bookReaderDelegate.highlightFailedSubject.subscribe(this, [this] {
        m_cornerMessage.show(&m_reader.navigationProtocol, tr("The highlight could not be saved."),
                             tr("Check that the disk has room."));
    });
    m_reader.bookReaderDelegate.nothingToSelect.subscribe(this, [this] { explainScan(); });
}

Job<> HighlightCreations::explainScan()
{
    // The notice can take time, so the tip is checked only after the wait. If two attempts to
    // select wait at once, the second finds the first one's tip and adds none. Once that tip is
    // destroyed the QPointer is null, and a later attempt can show it again.
    const QString notice = co_await noticeForScan(m_reader.bookViewModel->book);
    if (!notice.isEmpty() && !m_scanTip)
        m_scanTip = m_host.toolbar.tips->showTip(
            {.text = notice, .icon = "info.circle", .iconColor = Colors::PaletteBrandPrimary});
}

void HighlightCreations::handleHighlightCreated(const BookReaderDelegate::CreatedHighlight& created)
{
    const Book& book = *m_reader.bookViewModel->book;
    QVariantMap parameters{{"lxbid", book.id()}, {"sync_id", created.token.id}};
    // A highlight with this context is logged as its own event, with the length of its text. For
    // the others, a context that isn't empty counts as having a note.
    if (created.context == "fasthighlight") {
        parameters["length"] = book.highlights().getSelectionText(created.token).size();
        logEvent(AnalyticsEvent::highlight_fast, parameters);
    } else {
        parameters["has_note"] = textOf(!created.context.isEmpty());
        logEvent(AnalyticsEvent::highlight_make, parameters);
    }
    // The editor opens in place of the announcement, not in addition to it.
    if (created.context == noteContext)
        openNote(m_host, created, NoteAction::AddToNewHighlight);
    else
        announceForAccessibility(tr("Highlight created"));
}

/// Words are highlighted once: the second time they change their colour, or go on with their note.
void HighlightCreations::handleHighlightRepeated(const BookReaderDelegate::CreatedHighlight& former)
{
    HighlightersCoordinator& highlighters = m_host.highlighters;
    const auto& active = highlighters.highlighterListViewModel().activeHighlighter.value();
    // A request for a note leaves the colour alone. Without a note and without an active
    // highlighter nothing changes, and neither case is logged as a new highlight.
    if (former.context == noteContext)
        openNote(m_host, former, NoteAction::Edit);
    else if (active)
        highlighters.recolorHighlight(m_reader.bookViewModel->book->highlights(), former.token, *active);
}

#include "features/reader/selection/HighlightCreations.h"

#include "core/AnalyticsLogger.h"
#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/model/ScanNotice.h"
#include "features/reader/panels/ReaderHost.h"
#include "platform/Announcements.h"
#include "platform/Text.h"
#include "ui/popups/TipBar.h"

HighlightCreations::HighlightCreations(ReaderHost& host) : m_host(host), m_reader(host.reader)
{
    m_reader.bookReaderDelegate.highlightCreatedSubject.subscribe(
        this,
        [this](const BookReaderDelegate::CreatedHighlight& created) { handleHighlightCreated(created); });
    m_reader.bookReaderDelegate.highlightFailedSubject.subscribe(this, [this] {
        m_cornerMessage.show(&m_reader.navigationProtocol, tr("The highlight could not be saved."),
                             tr("Check that the disk has room."));
    });
    m_reader.bookReaderDelegate.nothingToSelect.subscribe(this, [this] { explainScan(); });
}

Job<> HighlightCreations::explainScan()
{
    const QString notice = co_await noticeForScan(m_reader.bookViewModel->book);
    if (!notice.isEmpty() && !m_scanTip)
        m_scanTip = m_host.toolbar.tips->showTip(
            {.text = notice, .icon = "info.circle", .iconColor = Colors::PaletteBrandPrimary});
}

void HighlightCreations::handleHighlightCreated(const BookReaderDelegate::CreatedHighlight& created)
{
    const Book& book = *m_reader.bookViewModel->book;
    QVariantMap parameters{{"lxbid", book.id()}, {"sync_id", created.token.id}};
    if (created.context == "fasthighlight") {
        parameters["length"] = book.highlights().getSelectionText(created.token).size();
        logEvent(AnalyticsEvent::highlight_fast, parameters);
    } else {
        parameters["has_note"] = textOf(!created.context.isEmpty());
        logEvent(AnalyticsEvent::highlight_make, parameters);
    }
    if (created.context == noteContext) {
        const int top = created.menuLocation ? created.menuLocation->targetRect().top() : 0;
        emit m_host.noteWanted(created.token, top, NoteAction::AddToNewHighlight);
    } else {
        announceForAccessibility(tr("Highlight created"));
    }
}

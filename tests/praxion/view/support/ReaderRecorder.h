/*
 * Records what a reader view tells its delegate, so that tests can wait for a report or compare a
 * whole sequence. Most reports add a string to `events`; those with details also fill a field that
 * can be checked by itself. Nothing here clears the lists, so a test that is interested in later
 * reports has to note a size first or clear them itself.
 */
#pragma once

#include "praxion/LXBookReaderDelegate.h"

/// A reader view's delegate that writes down what it hears.
class ReaderRecorder : public LXBookReaderDelegate
{
public:
    /// The names of the reports about moves, selections and clicks, in order.
    QStringList events;

    // Grows together with the "navigated" entries of `events`, one move for each.
    QList<LXNavigation> moves;
    QList<LXBookLocation> scrolls;
    // One message for each "failed" in `events`, in the same order.
    QStringList errors;
    QList<QUrl> openedUrls;
    // This and `atEnd` hold the latest report, and are false as long as there was none.
    bool atStart = false;
    bool atEnd = false;
    // Empty before the first selection and again after a report that it is gone.
    std::optional<LXBookTextRange> selection;
    /// These three are of the last report that had them.
    MenuLocation menu;
    std::optional<LXHighlightToken> highlight;
    std::optional<LXBookLocation> image;

    void showLoadingIndicator() override { events << "show"; }
    void hideLoadingIndicator() override { events << "hide"; }
    void pageLoadComplete() override { events << "complete"; }
    void onPageLoadFailed(const LXBookLocation&, const QString& error) override;
    void didShowRepairedPage() override { events << "repaired page"; }
    void didNavigate(const LXBookLocation&, const LXNavigation& move) override;
    // Adds nothing to `moves`, so a wait for a move is not ended by a blocked one.
    void didBlockNavigation(const LXBookLocation&) override { events << "blocked"; }
    // Scrolling leaves no entry in `events`, so an expected sequence there does not depend on how
    // often it is reported.
    void didScroll(const LXBookLocation& location) override { scrolls << location; }
    void didScrollToStartOfContent(bool isThere) override;
    void didScrollToEndOfContent(bool isThere, bool) override;
    void onNavigationHistoryCleared() override { events << "history cleared"; }
    void onUserSwipedBeforeFirstPage() override { events << "before first page"; }
    void onUserSwipedPastLastPage() override { events << "past last page"; }
    // Recorded here and not in `events`; the address is not opened.
    void open(const QUrl& url) override { openedUrls << url; }
    void foundDeadLink() override { events << "dead link"; }
    void selectionChanged(bool, bool, const MenuLocation& where,
                          const std::optional<LXBookTextRange>& range) override;
    void highlightSelected(LXHighlightToken token, const MenuLocation& where, bool onNoteIcon) override;
    void highlightCreated(LXHighlightToken token, const QString& context, const MenuLocation& where) override;
    void highlightFailed() override { events << "highlight failed"; }
    void imageSelected(const LXBookLocation& location, const QString& path, const QString& altText,
                       const MenuLocation& where) override;
    void unhandledContentTap() override { events << "tap"; }
};

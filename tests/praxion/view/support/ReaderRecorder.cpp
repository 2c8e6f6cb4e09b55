/*
 * Turns a reader view's reports into short strings in `events` and keeps their details in fields
 * of their own. The waiting methods of the test readers poll these lists and compare their sizes
 * or last entries, so the strings are part of what tests rely on. Lists grow with the reports,
 * while single values are overwritten by the next report of their kind.
 */
#include "praxion/view/support/ReaderRecorder.h"

void ReaderRecorder::onPageLoadFailed(const LXBookLocation&, const QString& error)
{
    events << "failed";
    errors << error;
}

void ReaderRecorder::didNavigate(const LXBookLocation&, const LXNavigation& move)
{
    events << "navigated";
    // `TestReader::move` and `go` wait for this list to change, not for the string.
    moves << move;
}

void ReaderRecorder::didScrollToStartOfContent(bool isThere)
{
    events << (isThere ? "at start" : "not at start");
    atStart = isThere;
}

void ReaderRecorder::didScrollToEndOfContent(bool isThere, bool)
{
    events << (isThere ? "at end" : "not at end");
    atEnd = isThere;
}

void ReaderRecorder::selectionChanged(bool, bool, const MenuLocation& where,
                                      const std::optional<LXBookTextRange>& range)
{
    // A report without a range empties `selection` but still replaces `menu`.
    events << (range ? "selected" : "deselected");
    selection = range;
    menu = where;
}

void ReaderRecorder::highlightSelected(LXHighlightToken token, const MenuLocation& where, bool onNoteIcon)
{
    events << (onNoteIcon ? "note clicked" : "highlight clicked");
    highlight = token;
    menu = where;
}

void ReaderRecorder::highlightCreated(LXHighlightToken token, const QString& context,
                                      const MenuLocation& where)
{
    // Trimmed so that a highlight without context is recorded as "highlight created", with no
    // space at its end.
    events << ("highlight created " + context).trimmed();
    highlight = token;
    menu = where;
}

void ReaderRecorder::imageSelected(const LXBookLocation& location, const QString& path,
                                   const QString& altText, const MenuLocation& where)
{
    // Both values are filled in at once, so a "%2" within a path stays as it is.
    events << QString("image %1 \"%2\"").arg(path, altText);
    image = location;
    menu = where;
}

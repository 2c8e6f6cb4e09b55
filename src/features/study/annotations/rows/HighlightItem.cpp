/*
 * Answers questions about one highlight by asking the collection anew at each call, so nothing
 * here can go stale. Saving a note returns either nothing, for success, or a sentence for the
 * user.
 */
#include "features/study/annotations/rows/HighlightItem.h"

#include <QLocale>

HighlightItem::HighlightItem(BookPtr book, LXHighlightToken token)
    : book(std::move(book)), collection(this->book->highlights()), token(token)
{}

QString HighlightItem::highlighterName() const
{
    const auto highlighter = collection.getHighlighter(token);
    return highlighter ? highlighter->getLabel() : QString();
}

QString HighlightItem::dateText() const
{
    //: The pattern of a date with a short month name.
    return QLocale().toString(collection.getModifiedDate(token).date(), tr("MMM d, yyyy"));
}

bool HighlightItem::hasNoteText() const
{
    const QString note = collection.getNoteText(token);
    // A tab is a control character and not a space separator, so it is named separately. "\t " is
    // no note, but " \n" is one.
    return std::ranges::any_of(
        note, [](QChar letter) { return letter != u'\t' && letter.category() != QChar::Separator_Space; });
}

QString HighlightItem::noteText() const
{
    return hasNoteText() ? collection.getNoteText(token) : QString();
}

std::optional<QString> HighlightItem::saveNote(const QString& note) const
{
    if (isDeleted())
        return tr("The note could not be saved. Its highlight has been deleted.");
    const QString stored = collection.getNoteText(token);
    // A stored note that is already over the limit may be saved at up to its present length. With
    // 50 characters over in store, 50 over passes, while 60 over is refused and reported as 60 too
    // many.
    if (note.size() > std::max(LXHighlightCollection::longestNote, stored.size()))
        return tr("The note could not be saved. It is %L1 characters too long.")
            .arg(note.size() - LXHighlightCollection::longestNote);
    // An unchanged note counts as saved without a write.
    if (note != stored && !collection.setNoteText(token, note))
        return tr("The note could not be saved. Check that the disk has room.");
    return std::nullopt;
}

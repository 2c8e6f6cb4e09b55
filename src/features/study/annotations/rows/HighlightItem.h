#pragma once

#include "praxion/Book.h"

/// One highlight of a title: a cheap value, equal by its id, whose answers are always current.
struct HighlightItem
{
    Q_DECLARE_TR_FUNCTIONS(HighlightItem)

public:
    HighlightItem(BookPtr book, LXHighlightToken token);

    BookPtr book;
    LXHighlightCollection collection;
    LXHighlightToken token;

    qint32 id() const { return token.id; }
    std::optional<LXBookLocation> location() const { return collection.getBookLocation(token); }
    QString highlighterName() const;

    /// False for one that someone else has shared.
    bool isMine() const { return !collection.isSubscribed(token); }
    bool isDeleted() const { return !book->highlights().tokens().contains(token); }

    /// The day of its last change, as in "Mar 3, 2024".
    QString dateText() const;

    /// Blanks alone are no note; line breaks are one.
    bool hasNoteText() const;

    /// Empty unless `hasNoteText`.
    QString noteText() const;

    /// Says why, if it could not.
    std::optional<QString> saveNote(const QString& note) const;

    bool keepDraft(const QString& typed) const { return collection.keepDraft(token, typed); }

    bool operator==(const HighlightItem& other) const { return token == other.token; }
};

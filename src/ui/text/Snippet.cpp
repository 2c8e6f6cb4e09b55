/*
 * Joins the segments of a hit into one styled text, with `room` as the budget that plain text and
 * matches use up together. Only plain text is shortened, and at word boundaries found by
 * `lastWords` and `firstWords`.
 */
#include "ui/text/Snippet.h"

#include "core/Characters.h"

#include <QTextBoundaryFinder>

namespace {

constexpr QChar ellipsis = u'…';

/// The whole words within the last `length` units.
QString lastWords(const QString& text, qsizetype length)
{
    // For `the quick brown` and 7 units the search starts inside `quick` and moves on to `brown`.
    // The length must not exceed the text's.
    QTextBoundaryFinder words(QTextBoundaryFinder::Word, text);
    words.setPosition(text.size() - length);
    while (!(words.boundaryReasons() & QTextBoundaryFinder::StartOfItem)) {
        if (words.toNextBoundary() < 0)
            return {};
    }
    return text.mid(words.position());
}

/// The whole words within the first `length` units.
QString firstWords(const QString& text, qsizetype length)
{
    QTextBoundaryFinder words(QTextBoundaryFinder::Word, text);
    // The same text and length start inside `quick` and go back to the end of `the`.
    words.setPosition(length);
    while (!(words.boundaryReasons() & QTextBoundaryFinder::EndOfItem)) {
        if (words.toPreviousBoundary() < 0)
            return {};
    }
    return text.left(words.position());
}

} // namespace

AttributedText makeAttributedSnippet(const QList<SnippetSegment>& segments, int leadLimit, int maxLength,
                                     const TextStyle& plainStyle, const TextStyle& matchStyle)
{
    AttributedText snippet;
    qsizetype room = maxLength;
    for (const SnippetSegment& segment : segments) {
        QString plain = segment.plain;
        if (&segment == &segments.first() && leadLimit > 0 && plain.size() >= leadLimit)
            plain = ellipsis + lastWords(plain, leadLimit);

        // The ellipsis of a shortened lead counts too. With a room of 20, a plain text of 12 and a
        // match of 5 leave 3, so a following plain text of 8 is cut and ends the snippet. A match
        // may take the room below 0, which ends the loop.
        const qsizetype plainLength = characterCount(plain);
        if (plainLength > 0 && plainLength > room)
            return snippet.append(firstWords(plain, room) + ellipsis, plainStyle);

        snippet.append(plain, plainStyle).append(segment.matched, matchStyle);
        room -= plainLength + characterCount(segment.matched);
        if (room <= 0)
            break;
    }
    return snippet;
}

/*
 * Counts and cuts text at grapheme boundaries, so that a letter and its combining accent stay
 * together.
 */
#include "core/Characters.h"

#include <QTextBoundaryFinder>

qsizetype characterCount(const QString& text)
{
    QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, text);
    qsizetype count = 0;
    while (finder.toNextBoundary() > 0)
        ++count;
    return count;
}

QString firstCharacters(const QString& text, qsizetype count)
{
    // A character takes at least one UTF-16 unit, so text this short can't hold more than `count`
    // of them.
    if (text.size() <= count)
        return text;
    QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, text);
    for (; count > 0; --count) {
        if (finder.toNextBoundary() < 0)
            return text;
    }
    return text.left(finder.position());
}

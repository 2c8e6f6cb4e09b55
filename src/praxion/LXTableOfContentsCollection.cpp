/*
 * Presents a title's table of contents, narrowed to some text ranges if there are any. The flat
 * list and the lists of children all pass through listed(), so they agree on which entries are
 * hidden. Lookups of a single entry's title, place, depth or kind ignore the ranges and answer for
 * hidden tokens too.
 */
#include "praxion/LXTableOfContentsCollection.h"

#include "praxion/content/TitleNavigation.h"

using Token = LXTableOfContentsToken;

LXTableOfContentsCollection::LXTableOfContentsCollection(std::shared_ptr<const TitleNavigation> navigation,
                                                         QList<LXBookTextRange> ranges)
    : m_navigation(std::move(navigation)), m_ranges(std::move(ranges))
{}

QList<Token> LXTableOfContentsCollection::tokens(bool includeDescendants) const
{
    return includeDescendants ? listed(m_navigation->entriesInReadingOrder()) : getChildren({});
}

QList<Token> LXTableOfContentsCollection::tokensForLevel(Kind level) const
{
    QList<Token> found = tokens();
    found.removeIf([&](Token token) { return getKind(token) != level; });
    return found;
}

bool LXTableOfContentsCollection::hasChildren(Token token) const
{
    return !getChildren(token).isEmpty();
}

QList<Token> LXTableOfContentsCollection::getChildren(Token token) const
{
    return listed(m_navigation->entry(token).children);
}

QString LXTableOfContentsCollection::getTitle(Token token) const
{
    return m_navigation->entry(token).title;
}

std::optional<LXBookLocation> LXTableOfContentsCollection::getBookLocation(Token token) const
{
    return m_navigation->locationOf(m_navigation->entry(token).location);
}

QString LXTableOfContentsCollection::getPageLabel(Token token) const
{
    return m_navigation->pageLabel(getBookLocation(token).value_or(LXBookLocation()));
}

int LXTableOfContentsCollection::getDepth(Token token) const
{
    return m_navigation->entry(token).depth;
}

LXTableOfContentsKindEnum LXTableOfContentsCollection::getKind(Token token) const
{
    return m_navigation->entry(token).kind;
}

// An entry outside the ranges stays if it leads to one inside.
QList<Token> LXTableOfContentsCollection::listed(QList<Token> tokens) const
{
    if (!m_ranges.isEmpty()) {
        tokens.removeIf([this](Token token) {
            // hasChildren() filters the children through this same method, so the test recurses
            // down the tree. A chapter outside the ranges stays while one of its sections is
            // inside, and goes when none is left. An entry without a location is judged by a
            // default one.
            return !isInRanges(getBookLocation(token).value_or(LXBookLocation()), m_ranges)
                   && !hasChildren(token);
        });
    }
    return tokens;
}

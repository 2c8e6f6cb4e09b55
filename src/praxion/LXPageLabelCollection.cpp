/*
 * Answers questions about a title's pages by looking each token up in the shared navigation. The
 * chapter title takes a detour through the page's location.
 */
#include "praxion/LXPageLabelCollection.h"

#include "praxion/content/TitleNavigation.h"

LXPageLabelCollection::LXPageLabelCollection(std::shared_ptr<const TitleNavigation> navigation)
    : m_navigation(std::move(navigation))
{}

QList<LXPageLabelToken> LXPageLabelCollection::tokens() const
{
    return m_navigation->pages();
}

QString LXPageLabelCollection::getPageLabel(Token token) const
{
    const auto* page = m_navigation->page(token);
    return page ? page->label : QString();
}

std::optional<LXBookLocation> LXPageLabelCollection::getBookLocation(Token token) const
{
    const auto* page = m_navigation->page(token);
    // Empty for an unknown token, and also when the navigation can't resolve the page's own
    // location.
    return page ? m_navigation->locationOf(page->location) : std::nullopt;
}

QString LXPageLabelCollection::getChapterTitle(Token token) const
{
    return m_navigation->chapterTitle(getBookLocation(token).value_or(LXBookLocation()));
}

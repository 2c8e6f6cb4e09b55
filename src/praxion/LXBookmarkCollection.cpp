#include "praxion/LXBookmarkCollection.h"

#include "praxion/annotations/TitleAnnotations.h"

LXBookmarkCollection::LXBookmarkCollection(std::shared_ptr<TitleAnnotations> annotations, QList<Token> tokens)
    : m_annotations(std::move(annotations)), m_tokens(std::move(tokens))
{}

QList<LXBookmarkToken> LXBookmarkCollection::sort(LXBookmarkSortOrderEnum order, QList<Token> list) const
{
    if (order == LXBookmarkSortOrderEnum::NewestFirst)
        std::ranges::sort(list, std::greater()); // ids only ever grow
    else
        std::ranges::sort(list, {}, [this](Token token) { return getBookLocation(token); });
    return list;
}

std::optional<LXBookLocation> LXBookmarkCollection::getBookLocation(Token token) const
{
    const BookmarkRecord* found = m_annotations ? m_annotations->find(token) : nullptr;
    return found ? std::optional(found->location) : std::nullopt;
}

QDateTime LXBookmarkCollection::getMarkedDate(Token token) const
{
    const BookmarkRecord* found = m_annotations ? m_annotations->find(token) : nullptr;
    return found ? found->marked.toLocalTime() : QDateTime();
}

bool LXBookmarkCollection::remove(Token token) const
{
    return m_annotations && m_annotations->remove(token);
}

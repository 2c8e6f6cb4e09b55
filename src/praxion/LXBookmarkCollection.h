#pragma once

#include "praxion/AnnotationTokens.h"
#include "praxion/LXBookLocation.h"

#include <QDateTime>

#include <memory>

class TitleAnnotations;

enum class LXBookmarkSortOrderEnum { ReadingOrder = 0, NewestFirst = 1 };

/// Bookmarks of one title: a cheap handle. Its tokens are fixed, and still answer after a deletion.
class LXBookmarkCollection
{
public:
    using Token = LXBookmarkToken;

    LXBookmarkCollection() = default;
    LXBookmarkCollection(std::shared_ptr<TitleAnnotations> annotations, QList<Token> tokens);

    /// In reading order.
    const QList<Token>& tokens() const { return m_tokens; }

    /// The collection of just these.
    LXBookmarkCollection filtered(QList<Token> tokens) const { return {m_annotations, std::move(tokens)}; }
    QList<Token> sort(LXBookmarkSortOrderEnum order, QList<Token> list) const;

    std::optional<LXBookLocation> getBookLocation(Token token) const;
    QDateTime getMarkedDate(Token token) const;

    /// Republishes the title's bookmarks, and answers whether the deletion was stored.
    bool remove(Token token) const;

private:
    std::shared_ptr<TitleAnnotations> m_annotations;
    QList<Token> m_tokens;
};

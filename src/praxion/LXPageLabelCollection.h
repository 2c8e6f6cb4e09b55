#pragma once

#include "praxion/LXBookLocation.h"

#include <memory>

class TitleNavigation;

/// Names a page. Ids count from 0 in reading order.
struct LXPageLabelToken
{
    qint32 id = 0;

    auto operator<=>(const LXPageLabelToken&) const = default;
};

/// A title's pages: a cheap, immutable handle. Labels are free text and may repeat; a title that has none
/// of its own gets pages numbered from 1. An unknown token gives empty answers.
class LXPageLabelCollection
{
public:
    using Token = LXPageLabelToken;

    explicit LXPageLabelCollection(std::shared_ptr<const TitleNavigation> navigation);

    QList<Token> tokens() const;
    QString getPageLabel(Token token) const;
    std::optional<LXBookLocation> getBookLocation(Token token) const;
    QString getChapterTitle(Token token) const;

private:
    std::shared_ptr<const TitleNavigation> m_navigation;
};

#pragma once

#include "praxion/LXBookTextRange.h"

#include <memory>

class TitleNavigation;

/// Names an entry of a table of contents. Id 0 is the root, whose children are the top level.
struct LXTableOfContentsToken
{
    qint32 id = 0;

    auto operator<=>(const LXTableOfContentsToken&) const = default;
};

enum class LXTableOfContentsKindEnum { Root = 0, Cover = 1, Chapter = 3, Section = 4 };

/// A title's table of contents: a cheap, immutable handle. An unknown token gives empty answers.
class LXTableOfContentsCollection
{
public:
    using Token = LXTableOfContentsToken;
    using Kind = LXTableOfContentsKindEnum;

    explicit LXTableOfContentsCollection(std::shared_ptr<const TitleNavigation> navigation,
                                         QList<LXBookTextRange> ranges = {});

    /// Every entry in reading order, or only the top level.
    QList<Token> tokens(bool includeDescendants = true) const;
    /// The entries of one kind, in reading order. The top level's entries are chapters, unless a cover.
    QList<Token> tokensForLevel(Kind level) const;

    bool hasChildren(Token token) const;
    /// In reading order.
    QList<Token> getChildren(Token token) const;
    QString getTitle(Token token) const;
    std::optional<LXBookLocation> getBookLocation(Token token) const;
    QString getPageLabel(Token token) const;
    /// 0 for the root, 1 for the top level.
    int getDepth(Token token) const;
    Kind getKind(Token token) const;

private:
    QList<Token> listed(QList<Token> tokens) const;

    std::shared_ptr<const TitleNavigation> m_navigation;
    QList<LXBookTextRange> m_ranges;
};

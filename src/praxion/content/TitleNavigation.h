#pragma once

#include "formats/Navigation.h"
#include "praxion/LXPageLabelCollection.h"
#include "praxion/LXTableOfContentsCollection.h"

/// A title's contents and pages, arranged for quick answers. Immutable, and shared by the title's content
/// and the collections that it hands out.
class TitleNavigation
{
public:
    using Token = LXTableOfContentsToken;

    struct Entry
    {
        QString title;
        int depth = 0;
        LXTableOfContentsKindEnum kind = LXTableOfContentsKindEnum::Root;
        std::optional<formats::Cfi> location;
        formats::Cfi place; ///< its location, or else that of the entry before it
        QList<Token> children;
    };

    TitleNavigation(QString bookId, int sectionCount, formats::Navigation navigation);

    int sectionCount() const { return m_sectionCount; }
    std::optional<LXBookLocation> locationOf(const std::optional<formats::Cfi>& cfi) const;

    /// An empty entry for an unknown token.
    const Entry& entry(Token token) const;
    const QList<Token>& entriesInReadingOrder() const { return m_readingOrder; }

    /// As `formats::Navigation` has it.
    bool hasOwnPageLabels() const { return m_hasOwnPageLabels; }
    const QList<LXPageLabelToken>& pages() const { return m_pageTokens; }
    /// Null for an unknown token.
    const formats::PageTarget* page(LXPageLabelToken token) const;
    std::optional<LXPageLabelToken> pageAt(const LXBookLocation& location) const;

    QString pageLabel(const LXBookLocation& location) const;
    /// That of the nearest entry which holds the place, whatever its depth.
    QString chapterTitle(const LXBookLocation& location) const;

private:
    void buildTree(const std::vector<formats::ContentsEntry>& contents);
    void sortIntoReadingOrder(QList<Token>& tokens) const;
    bool isInTitle(const LXBookLocation& location) const;

    QString m_bookId;
    int m_sectionCount;
    std::vector<Entry> m_entries; ///< by id
    QList<Token> m_readingOrder;
    bool m_hasOwnPageLabels;
    std::vector<formats::PageTarget> m_pages;
    QList<LXPageLabelToken> m_pageTokens;
    QList<Token> m_headings; ///< those in reading order that lead somewhere
};

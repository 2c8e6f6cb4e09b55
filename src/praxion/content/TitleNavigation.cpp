/*
 * Turns a flat table of contents into a tree, and keeps sorted lists beside it so that the page or
 * heading for a place is found by binary search. Tokens are indices into the entries or pages,
 * which is why neither may be reordered once tokens are given out; only lists of tokens are
 * sorted. All of it is built in the constructor.
 */
#include "praxion/content/TitleNavigation.h"

#include <tuple>

TitleNavigation::TitleNavigation(QString bookId, int sectionCount, formats::Navigation navigation)
    : m_bookId(std::move(bookId)), m_sectionCount(sectionCount),
      m_hasOwnPageLabels(navigation.hasOwnPageLabels), m_pages(std::move(navigation.pages))
{
    for (qint32 id = 0; id < std::ssize(m_pages); ++id)
        m_pageTokens.append({id});

    // Must come before the sorting, which looks up each token's place among the entries.
    buildTree(navigation.contents);
    sortIntoReadingOrder(m_readingOrder);
    for (Entry& each : m_entries)
        sortIntoReadingOrder(each.children);
    // Copied after the sorting and thinned out in order, so it stays fit for the search in
    // `chapterTitle`.
    m_headings = m_readingOrder;
    m_headings.removeIf([this](Token token) { return !entry(token).location; });
}

void TitleNavigation::buildTree(const std::vector<formats::ContentsEntry>& contents)
{
    using Kind = LXTableOfContentsKindEnum;
    // The root, at index 0, which the default token stands for.
    m_entries.emplace_back();
    QList<Token> ancestors{Token()};
    for (const formats::ContentsEntry& listed : contents) {
        // Cuts the path back to the new entry's parent. Skipped levels close up: an entry listed
        // at depth 2 right after one at 0 becomes its child, and their depths come out as 2 and 1,
        // since the root counts as 0.
        ancestors.resize(std::min<qsizetype>(ancestors.size(), listed.depth + 1));
        const Token token{qint32(m_entries.size())};
        const Kind kind = ancestors.size() > 1 ? Kind::Section : listed.isCover ? Kind::Cover : Kind::Chapter;
        m_entries[ancestors.last().id].children << token;
        // An entry that leads nowhere takes the place of the one listed before it, so that it can
        // be sorted too.
        m_entries.push_back({listed.title, int(ancestors.size()), kind, listed.location,
                             listed.location.value_or(m_entries.back().place)});
        m_readingOrder << token;
        ancestors << token;
    }
}

void TitleNavigation::sortIntoReadingOrder(QList<Token>& tokens) const
{
    // Ids grow in the order of listing, so entries at the same place keep that order, which this
    // sort wouldn't promise by itself.
    std::ranges::sort(tokens, [this](Token a, Token b) {
        return std::tie(entry(a).place, a) < std::tie(entry(b).place, b);
    });
}

std::optional<LXBookLocation> TitleNavigation::locationOf(const std::optional<formats::Cfi>& cfi) const
{
    return cfi ? std::optional(LXBookLocation(m_bookId, *cfi)) : std::nullopt;
}

const TitleNavigation::Entry& TitleNavigation::entry(Token token) const
{
    static const Entry unknown;
    // The cast makes a negative id huge, so one comparison catches both kinds of unknown token.
    return size_t(token.id) < m_entries.size() ? m_entries[token.id] : unknown;
}

const formats::PageTarget* TitleNavigation::page(LXPageLabelToken token) const
{
    return size_t(token.id) < m_pages.size() ? &m_pages[token.id] : nullptr;
}

bool TitleNavigation::isInTitle(const LXBookLocation& location) const
{
    return !location.isEmpty() && location.bookId() == m_bookId;
}

std::optional<LXPageLabelToken> TitleNavigation::pageAt(const LXBookLocation& location) const
{
    if (!isInTitle(location) || m_pages.empty())
        return {};
    const formats::Cfi cfi = location.cfi();
    // Finds the first page that starts after the place; the one before it holds the place. A place
    // right at the start of the second page gives token 1. Relies on pages that come in order of
    // location.
    const auto next = std::ranges::upper_bound(m_pages, cfi, {}, &formats::PageTarget::location);
    if (next != m_pages.begin())
        return LXPageLabelToken{qint32(next - m_pages.begin() - 1)};
    // The first page's mark often follows its heading.
    return next->location.spineIndex() == cfi.spineIndex() ? std::optional(LXPageLabelToken{0})
                                                           : std::nullopt;
}

QString TitleNavigation::pageLabel(const LXBookLocation& location) const
{
    const auto token = pageAt(location);
    return token ? page(*token)->label : QString();
}

QString TitleNavigation::chapterTitle(const LXBookLocation& location) const
{
    const auto placeOf = [this](Token token) -> const formats::Cfi& { return entry(token).place; };
    // Entries without a location are not in this list, so they never lend their title. Before the
    // first heading the title is empty.
    const auto next = std::ranges::upper_bound(m_headings, location.cfi(), {}, placeOf);
    return isInTitle(location) && next != m_headings.begin() ? entry(*std::prev(next)).title : QString();
}

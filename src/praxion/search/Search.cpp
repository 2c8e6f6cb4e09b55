/*
 * Runs searches over one title, over the texts of many, and over library descriptions, and wraps
 * what they find as `LXBookSearchResults`. The slow matching goes to workers through
 * `inBackground`, while highlights and bookmarks are read from their collections outside it. The
 * stop token reaches only the search of the text; matching of figures, annotations and
 * descriptions runs to its end.
 */
#include "praxion/search/Search.h"

#include "praxion/PraxionError.h"
#include "praxion/content/TitleContent.h"
#include "praxion/search/SearchIndex.h"
#include "praxion/search/SearchQuery.h"

#include <QThreadPool>
#include <QtConcurrentMap>

namespace {

using Hits = LXBookSearchResults::Hits;

LXBookTextCollection findText(TitleContent& content, const QString& query, std::stop_token stop)
{
    return {content.bookId(), content.searchIndex().find(SearchQuery(query), stop),
            LXBookSearchTermLocator(query)};
}

// Title and body are joined so that a phrase may run from one into the other. The alternative text
// is matched apart, so no phrase spans it and the caption.
LXFigureCollection findFigures(const std::shared_ptr<TitleContent>& content, const SearchQuery& query)
{
    return {content, content->figures(), [&](const formats::Figure& figure) {
                return query.matches(figure.captionTitle + u' ' + figure.captionBody)
                       || query.matches(figure.altText);
            }};
}

/// What an annotation is found by, copied out so that a worker can read it.
template <class Token>
struct Candidate
{
    Token token;
    QStringList texts;
};

// Keeps the order of the candidates, and gives a token once even if several of its texts match.
template <class Token>
QList<Token> matching(const QList<Candidate<Token>>& candidates, const SearchQuery& query)
{
    QList<Token> tokens;
    for (const auto& [token, texts] : candidates) {
        if (std::ranges::any_of(texts, [&](const QString& text) { return query.matches(text); }))
            tokens << token;
    }
    return tokens;
}

// The parameters are values because the coroutine outlives the call's temporaries when it waits.
// The collection is read before the wait, so the worker sees only copied strings.
Task<LXHighlightCollection> findHighlights(LXHighlightCollection highlights, SearchQuery query)
{
    QList<Candidate<LXHighlightToken>> candidates;
    for (const auto token : highlights.tokens())
        candidates.append({token, {highlights.getSelectionText(token), highlights.getNoteText(token)}});
    co_return highlights.filtered(co_await inBackground([=] { return matching(candidates, query); }));
}

LXBookmarkCollection findBookmarks(const TitleContent& content, const LXBookmarkCollection& bookmarks,
                                   const SearchQuery& query)
{
    QList<Candidate<LXBookmarkToken>> candidates;
    for (const auto token : bookmarks.tokens()) {
        // A bookmark without a location is looked up at a default one instead of being skipped.
        const LXBookLocation location = bookmarks.getBookLocation(token).value_or(LXBookLocation());
        candidates.append({token, {content.pageLabel(location), content.chapterTitle(location)}});
    }
    return bookmarks.filtered(matching(candidates, query));
}

// The `try` spans the whole body, so a title that can't be read counts as one without hits and
// doesn't end the search of the others.
std::optional<LXBookSearchResults> findInLibraryTitle(TitleContent& content, const QString& query,
                                                      std::stop_token stop)
try {
    const LXBookTextCollection text = findText(content, query, stop);
    if (text.isEmpty())
        return {};
    // Reached only for titles with hits. A `PraxionError` from here drops the title all the same.
    content.navigation();
    return LXBookSearchResults(content.bookId(), query, {.text = text});
} catch (const PraxionError&) {
    return {};
}

// Both are copies, as both get changed. The length counts after the removal: "978-0" becomes
// "9780" and is looked for, but "97-8" leaves three characters and finds nothing. Case is ignored
// for the check digit X.
bool isPartOfIsbn(QString query, QString isbn)
{
    constexpr qsizetype fewestDigits = 4;
    query.remove(u'-').remove(u' ');
    return query.size() >= fewestDigits && isbn.remove(u'-').contains(query, Qt::CaseInsensitive);
}

} // namespace

Task<LXBookSearchResults> searchTitle(std::shared_ptr<TitleContent> content, QString query,
                                      LXHighlightCollection highlights, LXBookmarkCollection bookmarks,
                                      std::stop_token stop)
{
    const SearchQuery phrase(query);
    // Captured by value, so the worker shares ownership of the content. Errors aren't caught here
    // and reach the caller.
    Hits hits = co_await inBackground([=] {
        content->navigation();
        return Hits{.text = findText(*content, query, stop), .figures = findFigures(content, phrase)};
    });
    hits.annotations = co_await findHighlights(highlights, phrase);
    hits.bookmarks = findBookmarks(*content, bookmarks, phrase);
    co_return LXBookSearchResults(content->bookId(), query, std::move(hits));
}

Task<QList<LXBookSearchResults>> searchContents(QList<std::shared_ptr<TitleContent>> contents, QString query,
                                                std::stop_token stop)
{
    return inBackground([=] {
        // The references hold because `blockingMapped` returns only after its last call. A null
        // content gives no result.
        const auto find = [&](const std::shared_ptr<TitleContent>& content) {
            return content ? findInLibraryTitle(*content, query, stop) : std::nullopt;
        };
        QThreadPool searchers; // this may be the only one of the workers
        QList<LXBookSearchResults> results;
        // The mapped results come in the order of `contents`, whichever thread ends first.
        for (const auto& found : QtConcurrent::blockingMapped(&searchers, contents, find)) {
            if (found)
                results << *found;
        }
        return results;
    });
}

Task<QList<LXBookSearchResults>> searchDescriptions(QList<TitleDescription> titles, QString query)
{
    return inBackground([=] {
        const SearchQuery words(query);
        QList<LXBookSearchResults> results;
        for (const TitleDescription& each : titles) {
            // The fields are joined, so a query may take one word from the title and another from
            // the author.
            if (!words.matchesLoosely(QStringList{each.title, each.author, each.publisher}.join(u' '))
                && !isPartOfIsbn(query, each.isbn))
                continue;
            // These flags say which field matches alone. A hit through the publisher, the ISBN or
            // words spread over several fields matches no author alone, and so counts as one by
            // title.
            const bool isByAuthor = words.matchesLoosely(each.author);
            const bool isByTitle = !isByAuthor || words.matchesLoosely(each.title);
            results.append({each.bookId, query, {.title = isByTitle, .author = isByAuthor}});
        }
        return results;
    });
}

/*
 * Fills a search hit's row with a short excerpt on a button, a longer one for the tool tip and the
 * label of the printed page.
 */
#include "features/study/searchresults/ContentMatchItemCellView.h"

#include "features/study/searchresults/Emphasis.h"
#include "features/study/searchresults/SearchHitViewModel.h"
#include "features/study/searchresults/SearchResultsTextButton.h"
#include "state/PrintedPageLabel.h"

namespace {

struct Excerpt
{
    int lead;
    int length;
};

/// More than two lines hold: the button cuts it at whatever width it has.
constexpr Excerpt shown{20, 220};
constexpr Excerpt inToolTip{220, 440};

} // namespace

ContentMatchItemCellView::ContentMatchItemCellView(const SearchHitViewModel& hit)
{
    // The terms are located once, when the lambda is made; it keeps the segments and the style,
    // and both excerpts are cut from them.
    const auto excerpt = [segments = hit.textWithLocatedTerms(), style = HitStyle::standard()](Excerpt size) {
        return makeAttributedSnippet(segments, size.lead, size.length, style.plain, style.term);
    };
    auto* text = new SearchResultsTextButton;
    text->setAttributedTitle(excerpt(shown));
    setContent(text, excerpt(inToolTip).text(), printedPageLabel(*hit.book, hit.location()));
    setNames(text->title());
}

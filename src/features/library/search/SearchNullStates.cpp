/*
 * Builds the pages that stand in for results: before a search, after one without matches, in an
 * empty tab and after a failure. The base class lays out picture, heading and lines, and each
 * subclass adds its own lines in its constructor. A page that has something to offer sends
 * buttonPressed, and whoever made the page decides what that does.
 */
#include "features/library/search/SearchNullStates.h"

#include "core/Colors.h"
#include "ui/buttons/BigButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/CountedClick.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QLayout>

namespace {

constexpr int headingSize = 20;
constexpr int adviceSize = 16;
constexpr int hintSize = 14;
constexpr int mostLines = 4; // a line may quote a query of any length

/// `sentence` with `insertion`, in a look of its own, for its "%1".
AttributedText inserted(const QString& sentence, const QString& insertion, const TextStyle& style)
{
    // Cuts the sentence at its "%1": "Check results in the %1, or try" becomes "Check results in
    // the ", the insertion and ", or try". The insertion is not searched for place markers, so a
    // query that contains "%1" stays as typed. A translation without the marker gets the insertion
    // at its end.
    return AttributedText(sentence.section("%1", 0, 0))
        .append(insertion, style)
        .append(sentence.section("%1", 1));
}

} // namespace

SearchNullState::SearchNullState(const QString& picture, const QString& heading)
{
    setBackgroundColor(Colors::PaletteTOCBackground);
    // The coordinator reads this name back to announce that nothing was found.
    setAccessibleName(heading);
    centreColumn();
    addPicture(picture);
    addHeading(heading, headingSize, Qt::AlignHCenter);
}

// The size holds for text without a style of its own. The label is returned so that a caller can
// go on to make it a link.
BasicLabel* SearchNullState::addLine(const AttributedText& text, int size)
{
    auto* line = new BasicLabel({}, Fonts::system(size), Colors::PaletteBrightText);
    line->setAlignment(Qt::AlignHCenter);
    line->setMaxLines(mostLines);
    line->setAttributedText(text);
    addText(line);
    return line;
}

// Called by the constructors that offer something; a page that does not call it ignores clicks.
void SearchNullState::makePressable()
{
    connect(new CountedClick(widget()), &CountedClick::clicked, this, &SearchNullState::buttonPressed);
}

NoSearchNullViewController::NoSearchNullViewController()
    : SearchNullState(
        "search_icon",
        tr("Search across all titles available to you, or dive deeper inside books in your library"))
{
    addLine(tr("Search title, author, or ISBN to jump directly to a book."), hintSize);
    addLine(tr("Search a keyword or glossary term across all the books in your library."), hintSize);
}

NoSearchResultsNullViewController::NoSearchResultsNullViewController(const QString& query,
                                                                     const LibraryActions::Switches& switches)
    : SearchNullState("search_icon", tr("We couldn’t find a match for “%1”").arg(query))
{
    addLine(tr("Double-check your spelling, or try using a different search term"), adviceSize);
    // Without a store the page ends here, with no button and no reaction to clicks.
    if (!switches.shopNowEnabled)
        return;

    addLine(storeSentence(query), adviceSize);
    auto* store = new BigButton;
    // The brand changes the wording alone; the button does the same for each.
    store->configure(switches.brand == "Pellora" ? tr("Explore the Lexora Store")
                                                 : tr("Visit our online store"),
                     true, "IconsMiscellaneoustag");
    connect(store, &BasicButton::pressed, this, &SearchNullState::buttonPressed);
    add(store, Spacing::small, Qt::AlignHCenter);
    makePressable();
}

// The bold font has the size of the line around it, so the query differs in weight but not in
// height.
AttributedText NoSearchResultsNullViewController::storeSentence(const QString& query)
{
    return inserted(
        tr("Still not finding what you’re looking for? Find hundreds of titles related to %1 on our Store!"),
        query, {.font = Fonts::bold(adviceSize)});
}

// The tab given is the one that found nothing. For Titles, the heading reports no title match and
// the link names the Book Content tab.
PartialSearchResultsNullViewController::PartialSearchResultsNullViewController(ResultsTabs tab,
                                                                               const QString& query)
    : SearchNullState("search_icon",
                      (tab == ResultsTabs::Titles ? tr("We couldn’t find a title match for “%1”")
                                                  : tr("We couldn’t find a content match for “%1”"))
                          .arg(query))
{
    QFont linkFont = Fonts::bold(headingSize);
    linkFont.setUnderline(true);
    BasicLabel* advice =
        addLine(inserted(tr("Check results in the %1, or try using a different search term"),
                         tab == ResultsTabs::Titles ? tr("Book Content tab") : tr("Titles tab"),
                         {.font = linkFont, .color = Colors::PaletteBrandPrimary}),
                adviceSize);
    // The label looks like a link but is pressed like a button, so cursor and accessible role have
    // to say so.
    advice->setCursor(Qt::PointingHandCursor);
    advice->makePressable();
    setAccessibleRole(advice, QAccessible::Button);
    connect(advice, &BasicLabel::pressed, this, &SearchNullState::buttonPressed);
    makePressable();
}

SearchFailedNullViewController::SearchFailedNullViewController()
    : SearchNullState("exclamation_circle", tr("The search failed"))
{
    addLine(tr("Something went wrong while searching your books. Please try again."), adviceSize);
}

#include "features/reader/search/SearchEmptyPages.h"

#include "ui/buttons/BasicButton.h"
#include "ui/support/Accessibility.h"
#include "ui/views/BasicView.h"

SearchNullScreenViewController::SearchNullScreenViewController()
{
    addHeading(tr("Start your book search by entering a term."));
    addInstructions(tr("With book search you can:"));
    addHint("search_keyword", tr("Find keywords across the entire book"));
    addHint("search_figure", tr("Search for important figures"));
    addHint("search_workbook", tr("Locate a saved note, highlight, or bookmark from your workbook"));
}

SearchNoResultsViewController::SearchNoResultsViewController(const QString& term)
{
    addHeading(tr("We couldn’t find a match for “%1”").arg(term));
    addInstructions(tr("A few search tips:"));
    addHint("search_spelling", tr("Check spelling"));
    addHint("search_term", tr("Try a more general term"));
    addHint("search_copy", tr("Copy and paste term from the book into the search field"));
    addHint("search_home", tr("Try searching the term in your other books with our library content search."));
    // The signal carries no term; SearchViewController adds it when it passes the wish on.
    connect(addButton(tr("Go to Library")), &BasicButton::pressed, this,
            &SearchNoResultsViewController::librarySearchWanted);
}

NoSearchResultsViewController::NoSearchResultsViewController(const QString& header, const QString& remark,
                                                             const QString& studyTip)
{
    addHeading(header, 17, Qt::AlignHCenter);
    addMessage(tr("Check results in the other tabs, or try a different search term."));
    // An empty remark or tip adds no row at all, so the page shows no gap for it.
    if (!remark.isEmpty())
        addMessage(remark);
    if (!studyTip.isEmpty()) {
        // The row comes with a cursor of its own, which is taken off because a press does nothing
        // here. The Note role tells assistive tools the same.
        BasicView* tip = addStudyTip(studyTip); // this one leads nowhere
        tip->unsetCursor();
        setAccessibleRole(tip, QAccessible::Note);
    }
}

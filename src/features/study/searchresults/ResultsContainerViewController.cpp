/*
 * Sets up the two result tabs, then selects one of them.
 */
#include "features/study/searchresults/ResultsContainerViewController.h"

ResultsContainerViewController::ResultsContainerViewController(QWidget* parent) : TabbedViewController(parent)
{
    setSpreadsTabs(false);
}

void ResultsContainerViewController::populate(QWidget* titles, QWidget* content, ResultsTabs selected)
{
    // The order must match ResultsTabs, whose values selectTab turns into tab numbers.
    updateTabTitles({{tr("Titles"), "book_icon_new", {}, titles},
                     {tr("Book Content"), "iconcontent_results", {}, content}});
    selectTab(selected);
}

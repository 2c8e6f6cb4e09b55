#include "features/reader/search/WorkbookMatchViewController.h"

#include "features/study/searchresults/TypeAheadResults.h"

WorkbookMatchViewController::WorkbookMatchViewController(const TypeAheadResults& result)
{
    setImage("type_ahead_toc");
    setTexts(result.topLine, result.bottomLine);

    const QString& title = result.topLine.text();
    setAccessibleName(result.bottomLine.isEmpty() ? title : title + ", " + result.bottomLine.text());
    setAccessibleDescription({}); // the name has the page
    setToolTip(tr("Go to %1").arg(accessibleName()));
}

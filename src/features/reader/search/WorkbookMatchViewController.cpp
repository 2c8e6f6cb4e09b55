/*
 * Turns a suggested place into a row, with its spoken name and tooltip made from both lines.
 */
#include "features/reader/search/WorkbookMatchViewController.h"

#include "features/study/searchresults/TypeAheadResults.h"

WorkbookMatchViewController::WorkbookMatchViewController(const TypeAheadResults& result)
{
    setImage("type_ahead_toc");
    setTexts(result.topLine, result.bottomLine);

    const QString& title = result.topLine.text();
    // “Chapter 2” over “Part I” is read as “Chapter 2, Part I”. This follows setTexts(), which
    // sets a description of its own.
    setAccessibleName(result.bottomLine.isEmpty() ? title : title + ", " + result.bottomLine.text());
    setAccessibleDescription(tr("Table of Contents")); // as the image says; else the tooltip would be read
    setToolTip(tr("Go to %1").arg(accessibleName()));
}

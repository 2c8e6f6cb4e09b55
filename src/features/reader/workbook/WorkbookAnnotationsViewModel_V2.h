#pragma once

#include "features/study/annotations/filter/AnnotationsFilterViewModel.h"
#include "praxion/Book.h"
#include "state/RxViewModel.h"

class TableOfContentsViewModel2;

/// A chapter and those of its highlights that are listed, in reading order.
struct HighlightListSection
{
    qint32 id = 0;
    QString header;
    QList<LXHighlightToken> items;

    bool operator==(const HighlightListSection&) const = default;
};

/// A title's highlights that pass the filter, by chapter. Changes wait while it is inactive. Owned by the
/// workbook's view model.
class WorkbookAnnotationsViewModel_V2 : public RxViewModel
{
    Q_OBJECT

public:
    WorkbookAnnotationsViewModel_V2(BookPtr book, TableOfContentsViewModel2& contents);

    AnnotationsFilterViewModel filterViewModel;

    /// None until the table of contents has loaded or failed to.
    Published<std::optional<QList<HighlightListSection>>> sections;

private:
    void updateSections();
    QList<HighlightListSection> group(const LXHighlightCollection& highlights) const;

    const BookPtr m_book;
    TableOfContentsViewModel2& m_contents;
};

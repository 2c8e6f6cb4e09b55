#pragma once

#include "features/reader/citation/Citation.h"
#include "features/reader/citation/CopySheet.h"
#include "platform/Job.h"
#include "state/BookViewModel.h"

/// The sheet that shows a title's citation in the chosen style. Owned by its sheet.
class CitationViewController : public CopySheet
{
    Q_OBJECT

public:
    /// Once the title's file has said who wrote it.
    static Job<> show(QWidget* parent, BookViewModelPtr book, LXBookLocation location,
                      QString appTitleAndVersion, bool showABNTCitation);

private:
    CitationViewController(BookViewModelPtr book, const CitedBook& cited, bool showABNTCitation);
    void didCopy(const QString& citation) override;

    BookViewModelPtr m_book;
};

#pragma once

#include "features/reader/citation/Citation.h"
#include "features/reader/citation/CopySheet.h"
#include "state/BookViewModel.h"

/// The sheet that shows a title's citation in the chosen style. Owned by its sheet.
class CitationViewController : public CopySheet
{
    Q_OBJECT

public:
    static void show(QWidget* parent, const BookViewModelPtr& book,
                     const std::optional<LXBookLocation>& location, const QString& appTitleAndVersion,
                     bool showABNTCitation);

private:
    CitationViewController(BookViewModelPtr book, const CitedBook& cited, bool showABNTCitation);
    void didCopy(const QString& citation) override;

    BookViewModelPtr m_book;
};

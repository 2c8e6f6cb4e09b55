#pragma once

#include "features/reader/citation/CopySheet.h"
#include "state/BookViewModel.h"

/// The sheet that shows the link to a place in a title. Owned by its sheet.
class CopyURLViewController : public CopySheet
{
    Q_OBJECT

public:
    static void show(QWidget* parent, const BookViewModelPtr& book, const LXBookLocation& location);

private:
    CopyURLViewController(BookViewModelPtr book, const LXBookLocation& location);
    void buildLink(const LXBookLocation& location);
    void didCopy(const QString& link) override;

    BookViewModelPtr m_book;
    QString m_pageLabel;
};

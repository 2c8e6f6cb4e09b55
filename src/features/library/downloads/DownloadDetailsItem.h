#pragma once

#include "state/BookViewModel.h"
#include "ui/lists/BasicTableCellView.h"

/// One download in the details popover: the cover, the title and the author, and a button that cancels it.
class DownloadDetailsItem : public BasicTableCellView
{
    Q_OBJECT

public:
    /// A pending title is a row of a list, which takes the focus and reacts to the pointer.
    enum class Place { Current, Pending };

    DownloadDetailsItem(const BookViewModelPtr& book, Place place, QWidget* parent = nullptr);

private:
    static void fillBody(BasicView* body, const BookViewModelPtr& book);
    void makeRow(BasicView* body, const Book& book);
};

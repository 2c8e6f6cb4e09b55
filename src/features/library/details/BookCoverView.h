#pragma once

#include "state/BookViewModel.h"
#include "ui/images/BasicImageView.h"

/// One title's cover as a card of a fixed size, with the state of its download in a corner. Pressing it
/// opens or downloads the title.
class BookCoverView : public BasicImageView
{
    Q_OBJECT

public:
    BookCoverView(const BookViewModelPtr& book, QSize cardSize, int iconSize, QWidget* parent = nullptr);

private:
    Job<> loadCover(BookViewModelPtr book);
};

#pragma once

#include "state/BookViewModel.h"
#include "ui/images/BasicImageView.h"

/// A small picture of one title's cover, beside a text about it.
class CoverThumbnail : public BasicImageView
{
public:
    static constexpr QSize coverSize{48, 64};

    explicit CoverThumbnail(const BookViewModelPtr& book, QWidget* parent = nullptr);

private:
    Job<> load(BookViewModelPtr book);
};

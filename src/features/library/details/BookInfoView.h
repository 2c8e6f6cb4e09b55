#pragma once

#include "state/BookViewModel.h"

#include <QWidget>

class LibraryActions;

/// A title's details in one column, without tabs or accessibility claims. Made for one title by the panel
/// holder.
class BookInfoView : public QWidget
{
    Q_OBJECT

public:
    BookInfoView(const BookViewModelPtr& book, LibraryActions& library, QWidget* parent = nullptr);
};

#pragma once

#include "state/BookViewModel.h"

#include <QWidget>

class BookFactsView;
class LibraryActions;

/// The details panel's first tab: what is known of one title and its licence, and what can be done with
/// its download. The panel makes one for each title that it shows.
class BookDetailsViewController : public QWidget
{
    Q_OBJECT

public:
    BookDetailsViewController(BookViewModelPtr book, LibraryActions& library, QWidget* parent = nullptr);

private:
    void addSideLoadedBadge();
    void addIdentifiers();
    void addExpiration();
    void confirmRemoval();

    const BookViewModelPtr m_book;
    LibraryActions& m_library;
    BookFactsView* m_facts;
};

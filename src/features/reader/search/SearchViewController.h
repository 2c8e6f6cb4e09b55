#pragma once

#include "praxion/Book.h"

#include <QWidget>

class BookResultsViewController;
class HitMarker;
class QStackedLayout;
class SearchBoxViewController;
struct BookSearchHits;

/// What the reader's search panel holds: the search box, over one page that says how the search stands.
class SearchViewController : public QWidget
{
    Q_OBJECT

public:
    /// `marker` must last for as long as the view is in use.
    SearchViewController(BookPtr book, HitMarker& marker);

    SearchBoxViewController* const searchBox;

    void showNullScreen();
    void showSearching(const QString& term);

    /// Or the page that says that there are none.
    void showResults(const BookSearchHits& hits);
    /// In place of results.
    void showNotice(const QString& text, const QString& picture);

signals:
    void librarySearchWanted(const QString& term);

private:
    /// Takes `page`, and deletes the one before unless that is the results.
    void present(QWidget* page);
    void showNoResults(const QString& term);

    const BookPtr m_book;
    HitMarker& m_marker;
    QStackedLayout* m_pages;
    BookResultsViewController* m_results = nullptr;
};

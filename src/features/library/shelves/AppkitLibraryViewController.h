#pragma once

#include "features/library/model/LibraryViewModel_V2.h"
#include "ui/lists/LXCollectionView.h"

class BookOptionsMenuCoordinator;
class GridViewDataSource;
class LibraryActions;

/// The grid of a shelf's cards. It is as tall as all its rows; the shelf's page owns it and scrolls it.
class AppkitLibraryViewController : public LXCollectionView
{
    Q_OBJECT

public:
    /// A screen reader hears `name` and the number of titles.
    AppkitLibraryViewController(QString name, LibraryActions& library,
                                BookOptionsMenuCoordinator& optionsMenu, QWidget* parent = nullptr);

    /// The selection stays with its title. If that has gone, it moves back by one.
    void reloadGrid(const BookList& books);

    /// How much of `room` the grid can fill without its columns drifting apart.
    static int widthFilledIn(int room);

protected:
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private:
    QString m_name;
    LibraryActions& m_library;
    GridViewDataSource* m_source;
    BookList m_books;
    BookViewModelPtr m_left; ///< Had the keyboard when the grid was hidden.
};

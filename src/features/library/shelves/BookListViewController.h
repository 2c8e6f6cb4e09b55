#pragma once

#include "features/library/shelves/ShelfViewModel.h"
#include "ui/views/BasicScrollView.h"

class AppkitLibraryViewController;
class BasicButton;
class BasicLabel;
class BookOptionsMenuCoordinator;
class NullLibraryViewController;
class QLayout;

/// The page of My Library or of Favorites, which scrolls as a whole: an introduction, a header, and the
/// grid of titles or what stands in for an empty one. Owned by the library's top view.
class BookListViewController : public BasicScrollView
{
    Q_OBJECT

public:
    BookListViewController(ShelfType type, LibraryActions& library, BookOptionsMenuCoordinator& optionsMenu,
                           UserState& userState, QWidget* parent = nullptr);

    /// On each visit: leads whoever works by keyboard, or with a screen reader, into the page.
    void takeFocusSoon();

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    QWidget* makeOnboarding();
    QLayout* makeHeader();
    QWidget* makeStoreButtons();
    void showBooks(const BookList& books);
    Job<> hideOnboarding();

    ShelfViewModel m_shelf;
    LibraryActions& m_library;
    QWidget* m_onboarding = nullptr;
    BasicLabel* m_count = nullptr;
    BasicButton* m_redeem = nullptr; ///< Null if the brand has no codes.
    AppkitLibraryViewController* m_grid = nullptr;
    NullLibraryViewController* m_emptyPage = nullptr;
    std::optional<bool> m_isEmpty;
};

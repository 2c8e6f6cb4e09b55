#pragma once

#include "platform/Job.h"
#include "ui/popups/CornerMessageViewController.h"
#include "ui/views/BasicView.h"

class BasicButton;
class BookmarkToggle;
class NavBarSlider;
class PageLabelField;
class PageTurner;
class ReaderViewModel;

/// The bar under the page: bookmark, slider, page field and buttons, and the way back from a jump. It
/// follows the reader's model by itself. Made by the bar's coordinator.
class NavBarViewController : public BasicView
{
    Q_OBJECT

public:
    explicit NavBarViewController(ReaderViewModel& reader, QWidget* parent = nullptr);

    /// In scrolled text both step by page label, unless a whole page turn is forced.
    void goToNextPage(bool forcePageTurn = false);
    void goToPreviousPage();
    bool canGoToNextPage() const;
    bool canGoToPreviousPage() const;

    void backToPreviousPage();
    bool canGoBackToPreviousPage() const;

    /// Goes to the start of the title.
    void goHome();
    bool canGoHome() const;

    /// Bookmarks the current page, or says that it has a bookmark already.
    void addBookmark();

    /// The tip after a title's first bookmark tells of it. There is none while it is absent or hidden.
    void setWorkbookButton(QWidget* button);

    /// Puts `card` beside the slider, which makes room while it shows.
    void addCard(QWidget* card);

protected:
    void paintEvent(QPaintEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void changeEvent(QEvent* event) override;

private:
    void layOut();
    void pointButtons();
    void followReader();
    void bindControls();
    void returnFocusTo(QWidget* control);
    void updatePageButtons();
    Job<> tellOfRepair();

    ReaderViewModel& m_reader;
    PageTurner* m_pages;
    BookmarkToggle* m_bookmarkButton;
    BasicButton* m_backButton;
    NavBarSlider* m_slider;
    BasicButton* m_previousButton;
    PageLabelField* m_pageField;
    BasicButton* m_nextButton;
    CornerMessageViewController m_cornerMessage;
};

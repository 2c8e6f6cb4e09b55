#pragma once

#include "features/library/model/LibraryViewModel_V2.h"
#include "ui/views/DragAndDropView.h"

class BookOptionsMenuCoordinator;
class LibraryActions;
class QStackedLayout;
class SidebarViewController;
class UpdateOverlay;
class UserState;

/// The library as a whole: the sidebar, the page beside it and the download strip under that. Files can be
/// dropped anywhere on it. Made by the container coordinator.
class TopViewController : public DragAndDropView
{
    Q_OBJECT

public:
    using Tab = LibraryViewModel_V2::Tab;

    TopViewController(LibraryActions& library, BookOptionsMenuCoordinator& optionsMenu, UserState& userState);

    /// Shows the home page or a shelf, each of which is made on its first visit and then kept.
    void showTab(Tab tab);

    /// Takes and shows a page that is made elsewhere. Its maker may delete it.
    void showPage(QWidget* page);

    void focusSidebar();

    /// While a panel covers the pages, nothing can be dropped, but a click on the sidebar still leads away.
    void setCoveredByPanel(bool covered);

    /// Without a title, takes the overlay away and gives the focus back.
    void updateOverlay(const std::optional<QString>& title, const QString& subtitle = {});

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    QWidget* makePage(Tab tab);
    QWidget* makeDownloadStrip();

    LibraryActions& m_library;
    BookOptionsMenuCoordinator& m_optionsMenu;
    UserState& m_userState;

    SidebarViewController* m_sidebar;
    QWidget* m_downloadStrip;
    QStackedLayout* m_pageStack;
    QMap<Tab, QWidget*> m_pages;
    UpdateOverlay* m_overlay;
    QPointer<QWidget> m_focusUnderOverlay;
};

#pragma once

#include "features/library/model/LibraryViewModel_V2.h"

class BookOptionsMenuCoordinator;
class LibraryActions;
class LibrarySearchCoordinator;
class LibraryWebViewController;
class PanelHolderViewController;
class TopViewController;
class UserState;
class ViewPanelViewController;
class WindowManaging;

/// Decides what fills the library's tab: the top view, the page in it, the details panel over it and the
/// overlay over all. Owned by the library's coordinator; the views go when it does.
class ContainerCoordinator : public QObject
{
    Q_OBJECT

public:
    ContainerCoordinator(LibraryActions& library, WindowManaging& windows, UserState& userState,
                         QString urlScheme);
    ~ContainerCoordinator() override;

    /// Shows a title's details in the plain `BookInfoView`, in place of the panel with tabs.
    bool usesDeclarativeLibrary = false;

    /// Takes the place of whatever `mainView` shows, and follows the selected tab from then on.
    void placeLibraryInMainVC(QWidget* mainView);

    /// Both are null until the library has been placed.
    TopViewController* topViewController() const;
    LibrarySearchCoordinator* librarySearchCoordinator() const { return m_search; }

    void showUpdatingOverlay();
    void hideUpdatingOverlay();

    /// For a title that the panel shows already, only turns to the tab.
    void showInfoPanel(const BookViewModelPtr& book, bool showsClaims);

    /// Also the panel of a search's hits, which stands in the same place.
    void removeInfoPanel();

private:
    using Tab = LibraryViewModel_V2::Tab;

    void bindSelectedTab();
    void showTab(Tab tab);
    void placeExploreController();
    void leaveExplore();
    void showPlainPanel(const BookViewModelPtr& book);
    void showPanelWithTabs(const BookViewModelPtr& book, bool showsClaims);

    LibraryActions& m_library;
    WindowManaging& m_windows;
    UserState& m_userState;
    const QString m_urlScheme;
    BookOptionsMenuCoordinator* m_optionsMenu;

    QPointer<TopViewController> m_top;
    LibrarySearchCoordinator* m_search = nullptr;
    QPointer<LibraryWebViewController> m_explore;
    QPointer<ViewPanelViewController> m_infoPanel;
    QPointer<PanelHolderViewController> m_panelHolder;

    /// Null while the panel is away.
    BookViewModelPtr m_bookInPanel;
};

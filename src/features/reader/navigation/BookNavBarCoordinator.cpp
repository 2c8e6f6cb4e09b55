#include "features/reader/navigation/BookNavBarCoordinator.h"

#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/navigation/GoToPageViewController.h"
#include "features/reader/navigation/NavBarViewController.h"
#include "ui/sheets/SheetTitlebarViewController.h"

BookNavBarCoordinator::BookNavBarCoordinator(ReaderViewModel& reader, QWidget* host, QObject* parent)
    : QObject(parent), m_reader(reader), m_navBar(new NavBarViewController(reader, host))
{}

BookNavBarCoordinator::~BookNavBarCoordinator()
{
    delete m_navBar; // and with it the sheet
}

NavBarViewController* BookNavBarCoordinator::navBarVC() const
{
    return m_navBar;
}

void BookNavBarCoordinator::showGoToPage()
{
    m_reader.navigationProtocol.clearTextSelection();
    if (m_goToPage)
        endSheet(m_goToPage);

    m_goToPage = new GoToPageViewController;
    connect(m_goToPage, &GoToPageViewController::pageLabelEntered, &m_reader.navigation,
            &ReaderNavigation::goToPage);
    SheetTitlebarViewController::show(m_navBar, m_goToPage, tr("Go to Page..."));
}

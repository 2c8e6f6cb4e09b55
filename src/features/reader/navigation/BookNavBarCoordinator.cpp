/*
 * Places the navigation bar on the reader's screen and connects it to the host's signals, commands
 * and callouts. Most commands forward to the bar, while the one for going to a page opens a sheet
 * whose typed label is handed to the reader's navigation. The bar and the content of the sheet are
 * held by guarded pointers, which turn null when the widgets are destroyed elsewhere.
 */
#include "features/reader/navigation/BookNavBarCoordinator.h"

#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/navigation/GoToPageViewController.h"
#include "features/reader/navigation/NavBarViewController.h"
#include "features/reader/panels/ReaderHost.h"
#include "ui/buttons/TintedImageButton.h"
#include "ui/sheets/Question.h"
#include "ui/sheets/SheetTitlebarViewController.h"

BookNavBarCoordinator::BookNavBarCoordinator(ReaderHost& host)
    : m_reader(host.reader), m_navBar(new NavBarViewController(host.reader, &host.screen))
{
    m_navBar->setWorkbookButton(host.toolbar.workbookButton);
    offerCommands(host.commands);
    connect(&host.marginQuestions, &MarginQuestions::nudgeMade, m_navBar, &NavBarViewController::addCard);
    connect(&host, &ReaderHost::bookmarkWanted, m_navBar, &NavBarViewController::addBookmark);
    host.callouts << FeatureCallout{m_navBar.get(), tr("Navigation bar"),
                                    tr("Drag through the book, or type a page number.")};
}

BookNavBarCoordinator::~BookNavBarCoordinator()
{
    // The screen is the bar's parent and may have destroyed it already; the guarded pointer is
    // then null and the delete does nothing.
    delete m_navBar; // and with it the sheet
}

NavBarViewController* BookNavBarCoordinator::navBarVC() const
{
    return m_navBar;
}

void BookNavBarCoordinator::offerCommands(CommandTable& commands)
{
    using Bar = NavBarViewController;
    // The handlers below keep this bare pointer, so they must not run once the bar is destroyed.
    Bar* bar = m_navBar;
    const auto enabledIf = [bar](bool (Bar::*test)() const) {
        // Both the bar and the test are captured by value, since the lambda outlives this call.
        // The test runs whenever the command's state is asked for.
        return [=] { return CommandState::enabledIf((bar->*test)()); };
    };

    commands.add(
        Command::PreviousPage, [bar] { bar->goToPreviousPage(); }, enabledIf(&Bar::canGoToPreviousPage));
    commands.add(
        Command::NextPage, [bar] { bar->goToNextPage(); }, enabledIf(&Bar::canGoToNextPage));
    commands.add(
        Command::BackToPreviousPage, [bar] { bar->backToPreviousPage(); },
        enabledIf(&Bar::canGoBackToPreviousPage));
    commands.add(
        Command::BookHome, [bar] { bar->goHome(); }, enabledIf(&Bar::canGoHome));
    commands.add(Command::GoToPage, [this] { showGoToPage(); });
    commands.add(
        Command::CreateBookmark,
        [this, bar] {
            m_reader.navigationProtocol.clearTextSelection();
            bar->addBookmark();
        },
        [this] { return CommandState::enabledIf(!m_reader.bookViewModel->book->isSideLoaded()); });
}

void BookNavBarCoordinator::showGoToPage()
{
    m_reader.navigationProtocol.clearTextSelection();
    // A repeated request closes the sheet that is still open, so that two don't stack up.
    if (m_goToPage)
        endSheet(m_goToPage);
    const QString title = tr("Go to Page...");
    // Said in a sheet, since the number that is typed next would go into an open note.
    if (!m_reader.bookViewModel->book->containsPageLabels())
        return presentAlert(m_navBar, title, tr("This title has no page numbers."));

    m_goToPage = new GoToPageViewController;
    connect(m_goToPage, &GoToPageViewController::pageLabelEntered, this, [this](const QString& label) {
        // The focus moves to the book only if the navigation accepts the label.
        if (m_reader.navigation.goToPage(label))
            m_reader.navigationProtocol.setFocus(); // the sheet may have been asked for from a panel
    });
    SheetTitlebarViewController::show(m_navBar, m_goToPage, title);
}

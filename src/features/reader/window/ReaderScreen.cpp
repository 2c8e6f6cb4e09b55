#include "features/reader/window/ReaderScreen.h"

#include "core/AppConfiguration.h"
#include "features/library/redeem/IncludesAccessCodeViewController.h"
#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/navigation/NavBarViewController.h"
#include "ui/buttons/TintedImageButton.h"

#include <QVBoxLayout>

namespace {

TOCCoordinator::CitationOptions citationOptions(const AppConfiguration& configuration)
{
    return {.appTitleAndVersion = configuration.getAppName() + ' ' + configuration.getAppVersion(),
            .showABNTCitation = configuration.showABNTCitation};
}

} // namespace

ReaderScreen::ReaderScreen(const ReaderEnvironment& environment, ReaderViewModel& reader, QWidget* parent)
    : QWidget(parent), m_preferences(reader), m_highlightCreations(reader), m_toolbar(this),
      m_splitView(BookState(reader.bookViewModel->bookid), this), m_navigation(reader, this),
      m_container(reader, *m_navigation.navBarVC(), &m_splitView), m_panels(reader, m_splitView),
      m_contents(reader, m_splitView, citationOptions(environment.configuration)),
      m_printing(reader.bookViewModel->book, reader.navigationProtocol),
      m_help(this, reader.bookViewModel, environment.configuration.onboardingEnabled),
      m_toolbarCoordinator(m_toolbar, environment), m_menu(reader, environment.library, this)
{
    layOut();
    bindToolbar();
    offerCommands();
    setUpHelp();
    connect(&m_highlightCreations, &HighlightCreations::noteWanted, this,
            [this] { m_panels.setTrailingVC(TrailingPanelType::none, {.showGutterAfter = true}); });
    IncludesAccessCodeViewController::showIfNeeded(reader.bookViewModel, &m_container);
}

/// The page starts with the keyboard, also in a tab that opened behind another.
void ReaderScreen::showEvent(QShowEvent*)
{
    if (!std::exchange(m_hasBeenShown, true))
        focusPage();
}

void ReaderScreen::layOut()
{
    m_splitView.presentCenter(&m_container);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(&m_toolbar);
    column->addWidget(&m_splitView, 1);
    column->addWidget(m_navigation.navBarVC());
}

void ReaderScreen::bindToolbar()
{
    m_toolbarCoordinator.bindPanels(m_panels, m_splitView);
    m_toolbarCoordinator.bindPreferences(m_preferences, &m_splitView);
    m_toolbarCoordinator.bindMoreOptionsMenu(m_printing, m_help);
    m_navigation.navBarVC()->setWorkbookButton(m_toolbar.workbookButton);
}

void ReaderScreen::offerCommands()
{
    m_menu.offerNavigation(m_navigation);
    m_menu.offerPanels(m_panels, m_splitView);
    m_menu.offerSizes(m_preferences);
    m_menu.offerPreferences(m_preferences, &m_splitView);
    m_menu.offerPrinting(m_printing);
    m_menu.offerHelp(m_help);
}

void ReaderScreen::setUpHelp()
{
    m_help.setCallouts({
        {m_toolbar.toggleTOCButton, tr("Table of Contents"),
         tr("Go to a chapter, or cite and link to this page.")},
        {m_toolbar.readerPreferencesButton, tr("Reader Preferences"),
         tr("Set the size, font, colors and layout.")},
        {m_toolbar.menuButton, tr("More Options"), tr("Print pages, get help or open your account.")},
        {m_navigation.navBarVC(), tr("Navigation bar"), tr("Drag through the book, or type a page number.")},
    });
    m_help.observeInitialPageLoaded(m_container.initialPageLoaded());
}

#include "features/reader/panels/BookToolbarCoordinator.h"

#include "features/common/Browser.h"
#include "features/library/model/LibraryActions.h"
#include "features/reader/display/PreferencesCoordinator.h"
#include "features/reader/help/HelpAndOnboardingCoordinator.h"
#include "features/reader/panels/BookPanelsCoordinator.h"
#include "features/reader/panels/BookToolbar.h"
#include "features/reader/panels/SplitviewViewController.h"
#include "features/reader/print/PrintCoordinator.h"
#include "ui/buttons/TintedImageButton.h"
#include "ui/support/Accessibility.h"

BookToolbarCoordinator::BookToolbarCoordinator(BookToolbar& toolbar, const ReaderEnvironment& environment)
    : m_toolbar(toolbar), m_environment(environment)
{}

void BookToolbarCoordinator::bindPanels(BookPanelsCoordinator& panels,
                                        const SplitviewViewController& splitView)
{
    connect(m_toolbar.toggleTOCButton, &BasicButton::pressed, &panels,
            &BookPanelsCoordinator::toggleContents);
    splitView.indexPanelVisible.subscribe(
        this, [this](std::optional<bool> isOpen) { m_toolbar.updateContentsButton(isOpen.value_or(false)); });

    bindPanelButton(m_toolbar.searchButton, TrailingPanelType::search, panels);
    bindPanelButton(m_toolbar.workbookButton, TrailingPanelType::workbook, panels);
    bindPanelButton(m_toolbar.mentivaButton, TrailingPanelType::mentiva, panels);
}

void BookToolbarCoordinator::bindPanelButton(TintedImageButton* button, TrailingPanelType type,
                                             BookPanelsCoordinator& panels)
{
    connect(button, &BasicButton::pressed, &panels, [&panels, type] { panels.toggleTrailingPanel(type); });
    connect(&panels, &BookPanelsCoordinator::panelAdded, button, [button, type](TrailingPanelType added) {
        if (added == type)
            button->show();
    });
    panels.trailingPanelType.subscribe(this, [button, type](TrailingPanelType open) {
        button->setUsingBaseImage(open == type);
        setAccessibleExpanded(button, open == type);
    });
}

void BookToolbarCoordinator::bindPreferences(PreferencesCoordinator& preferences, QWidget* pageArea)
{
    TintedImageButton* button = m_toolbar.readerPreferencesButton;
    connect(button, &BasicButton::pressed, &preferences,
            [&preferences, pageArea] { preferences.showReaderPreferences(pageArea); });
    preferences.sheetIsOpen.subscribe(this, [button](bool isOpen) { button->setUsingBaseImage(isOpen); });
}

void BookToolbarCoordinator::bindMoreOptionsMenu(PrintCoordinator& printing,
                                                 HelpAndOnboardingCoordinator& help)
{
    using Menu = MoreOptionsMenuCoordinator;
    LibraryActions& library = m_environment.library;
    TintedImageButton* button = m_toolbar.menuButton;

    connect(button, &BasicButton::pressed, this, [this, button, &printing, &library] {
        button->setUsingBaseImage(true);
        m_moreOptions.showMenu(button, {.canPrint = printing.canPrint(),
                                        .printTooltip = printing.printTooltip(),
                                        .showAccount = library.switches.showAccountEnabled});
    });
    connect(&m_moreOptions, &Menu::popupsWillClose, button, [button] { button->setUsingBaseImage(false); });
    connect(&m_moreOptions, &Menu::showPrintPage, &printing,
            [button, &printing] { printing.showPrintPage(button); });
    connect(&m_moreOptions, &Menu::showBookHelp, &help, &HelpAndOnboardingCoordinator::showHelp);
    connect(&m_moreOptions, &Menu::showMyAccount, &library, &LibraryActions::showMyAccount);
    connect(&m_moreOptions, &Menu::showReaderFeedback, this, [] {
        openInBrowser(dependency<LocationsClient>().getReaderFeedbackSurveyUrl(),
                      "ReaderFeedbackSurvey locations is nil");
    });
}

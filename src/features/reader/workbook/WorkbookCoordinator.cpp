/*
 * Registers the workbook panel and its command with the reader, and builds the view model and the
 * tabs when the panel's view is asked for. A request for a certain tab opens the panel first, if
 * another or none is open, and then selects the tab. Opening and closing go through the host's
 * panels, which call back into willShow().
 */
#include "features/reader/workbook/WorkbookCoordinator.h"

#include "core/Colors.h"
#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/panels/ReaderHost.h"
#include "features/reader/workbook/WorkbookAnnotationsViewController.h"
#include "features/reader/workbook/WorkbookBookmarksViewController.h"
#include "features/reader/workbook/WorkbookViewModel.h"
#include "features/study/common/PanelFrame.h"
#include "ui/buttons/TintedImageButton.h"
#include "ui/containers/TabbedViewController.h"

#include <QScopedValueRollback>

WorkbookCoordinator::WorkbookCoordinator(ReaderHost& host) : m_host(host)
{
    host.panels.addPanel(TrailingPanelType::workbook, {.title = tr("Workbook"),
                                                       .makeView = [this] { return makePanel(); },
                                                       .willShow = [this] { willShow(); }});
    // Set after addPanel(), so that a panel shown during that call would leave the keyboard where
    // it is.
    m_takesFocus = true;

    connect(&host, &ReaderHost::workbookWanted, this, &WorkbookCoordinator::showWorkbook);
    offerCommand();
    host.callouts << FeatureCallout{host.toolbar.workbookButton, tr("Workbook"),
                                    tr("Go through your highlights, notes, bookmarks and flashcards.")};
}

// Defined here because destroying m_model needs the whole WorkbookViewModel, which the header only
// declares.
WorkbookCoordinator::~WorkbookCoordinator() = default;

void WorkbookCoordinator::offerCommand()
{
    BookPanelsCoordinator& panels = m_host.panels;
    // Fixed for the life of the command, whereas isOpen is read each time the state is asked for,
    // so that the title follows the panel.
    const bool isLicensed = !m_host.reader.bookViewModel->book->isSideLoaded();
    m_host.commands.add(
        Command::ShowWorkbookPanel, [&panels] { panels.toggleTrailingPanel(TrailingPanelType::workbook); },
        [&panels, isLicensed] {
            const bool isOpen = panels.trailingPanelType.value() == TrailingPanelType::workbook;
            return CommandState{.title = isOpen ? tr("Close workbook panel") : tr("Show workbook panel"),
                                .enabled = isLicensed};
        });
}

QWidget* WorkbookCoordinator::makePanel()
{
    // Made before the tabs, which keep references to it.
    m_model = std::make_unique<WorkbookViewModel>(m_host.reader);

    // The order has to match the values of WorkbookTab, because a tab's index is cast to that type
    // and back. Flashcards come last, so that leaving them out does not shift the others.
    QList<TabbedViewController::Tab> tabs{
        {tr("Highlights & Notes"),
         "iconhighlight+notes",
         {},
         new WorkbookAnnotationsViewController(m_host, *m_model)},
        {tr("Bookmarks"), "bookmark", {}, new WorkbookBookmarksViewController(m_host, *m_model)}};
    if (m_host.makeFlashcardsTab)
        tabs.append({tr("Flashcards"), "iconflashcards", {}, m_host.makeFlashcardsTab()});

    m_tabs = new TabbedViewController;
    m_tabs->setBackgroundColor(Colors::PaletteAllOnes);
    m_tabs->updateTabTitles(tabs);
    connect(m_tabs, &TabbedViewController::tabChanged, m_model.get(), &WorkbookViewModel::clearCurrentPage);

    m_panel = new PanelFrame(tr("Workbook"), m_tabs);
    connect(m_panel, &PanelFrame::entered, this,
            [this] { emit m_host.workbookEntered(WorkbookTab(m_tabs->selectedTab())); });
    connect(m_panel, &PanelFrame::closeWanted, this, [this] {
        // The keyboard moves to the toolbar before the panel that may hold it goes away.
        m_host.toolbar.workbookButton->setFocus();
        m_host.panels.setTrailingVC(TrailingPanelType::none, {});
    });
    return m_panel;
}

void WorkbookCoordinator::willShow()
{
    // Needs makePanel() to have run, since the model and the panel are used without a test.
    m_model->clearCurrentPage();
    if (m_takesFocus)
        m_panel->takeFocus();
}

void WorkbookCoordinator::showWorkbook(WorkbookTab tab)
{
    if (m_host.panels.trailingPanelType.value() != TrailingPanelType::workbook) {
        // Keeps willShow() from taking the keyboard during this opening. The former value comes
        // back at the end of the block, on every way out.
        const QScopedValueRollback leftToTheTab(m_takesFocus, false);
        m_host.panels.setTrailingVC(TrailingPanelType::workbook, {});
    }
    // Null if no panel has been made or it has been destroyed; the request is then dropped.
    if (m_tabs)
        m_tabs->selectTab(int(tab));
}

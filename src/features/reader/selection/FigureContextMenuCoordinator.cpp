/*
 * Opens a popup menu when a figure in the page is selected, and turns the choice into a signal of
 * the host. The popup holds a stack of panes: the figure menu at the bottom and, on request, the
 * list of decks above it. The constructor subscribes to the page, showFigureMenu builds a new
 * popup for each figure, and the panes are resized whenever the top one changes. The popup's end
 * is reported back to the location in the page that it was opened for.
 */
#include "features/reader/selection/FigureContextMenuCoordinator.h"

#include "core/AppConfiguration.h"
#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/panels/ReaderHost.h"
#include "features/reader/selection/FlashcardMenuViewController.h"
#include "features/reader/selection/MenuPlacement.h"
#include "features/reader/selection/SubmenuRow.h"
#include "platform/Announcements.h"
#include "praxion/ViewerBookViewController.h"
#include "ui/buttons/ButtonCells.h"
#include "ui/popups/MenuRows.h"
#include "ui/popups/PopupHeaderViewController.h"
#include "ui/popups/PopupPanelViewController.h"
#include "ui/popups/PopupWindows.h"
#include "ui/support/DelayedFocus.h"

namespace {

constexpr int menuWidth = 240;

}

// Whether flashcards are offered is settled here once for all later menus. Asking this early also
// starts fetching the decks, before a menu needs them.
FigureContextMenuCoordinator::FigureContextMenuCoordinator(ReaderHost& host)
    : m_host(host), m_offersFlashcards(FlashcardMenuViewController::isOffered(host))
{
    if (host.configuration.enableSelectImage())
        host.reader.navigationProtocol.setImageOptionsLabel(
            host.configuration.getLocalizedSelectImageLabel());
    host.reader.bookReaderDelegate.imageSelectedSubject.subscribe(
        this, [this](const Figure& figure) { showFigureMenu(figure); });
}

FigureContextMenuCoordinator::~FigureContextMenuCoordinator()
{
    // The popup may be gone already; the QPointer is null then, and deleting null does nothing.
    delete m_popup;
}

void FigureContextMenuCoordinator::showFigureMenu(const Figure& figure)
{
    // Comes before the check for a location, so an earlier menu closes even if this figure can't
    // have one.
    closeMenu();
    if (!figure.menuLocation)
        return;
    const LXPopupMenuLocation location = *figure.menuLocation;
    // Lets the page close the menu through hideMenuForInteraction and dismissMenu.
    location.setDelegate(this, this);

    m_panes = new PopupPanelViewController;
    m_panes->setRootPanel(buildTopMenu(figure));
    // The size has to be set before the popup is placed, because menuOrigin below works from its
    // size hint.
    fitTo(m_panes->topPanel());
    m_popup = new PopupWindows(m_panes, {.title = tr("Figure menu"), .sourceView = location.view()});
    // The location is captured by value, as the popup closes long after this method has returned.
    connect(m_popup, &Popup::popupsWillClose, this, [location] { location.popupWasDismissed(); });
    m_popup->show(menuOrigin(location, m_popup->sizeHint()));
}

QWidget* FigureContextMenuCoordinator::buildTopMenu(const Figure& figure)
{
    auto* rows = new MenuRows;
    rows->setContentsMargins({});
    rows->addRow({tr("View image")}, this,
                 [this, figure] { emit m_host.figureWanted(figure.location, figure.path, figure.altText); });
    if (m_offersFlashcards) {
        auto* row = rows->addItem(new ChevronRow(tr("Add to Flashcard")));
        row->setToolTip(tr("Show Add to Flashcard menu"));
        // Captures a copy of the figure, since the reference ends with the call that builds the
        // menu.
        connect(row, &BasicButton::pressed, this, [this, figure] { showAddToFlashcardMenu(figure); });
    }
    return rows;
}

void FigureContextMenuCoordinator::showAddToFlashcardMenu(const Figure& figure)
{
    // More than one pane means that the decks are already showing, and a repeated press must not
    // push them again.
    if (m_panes->panelCount() > 1)
        return;
    auto* pane = new NoScrollStackViewController;
    auto* header = pane->addItem(new PopupHeaderViewController(tr("Add to Flashcard")));
    BasicButton* back = header->headerLeadingButton();
    back->setAccessibleName(tr("Back"));
    back->setToolTip(tr("Back to %1").arg(tr("Figure menu")));
    back->setFocusRingShape(ButtonCells::CircularFocusInsetButtonCell);
    back->setOverrideArrowHandling(true);
    connect(header, &PopupHeaderViewController::ascend, this,
            &FigureContextMenuCoordinator::backToFigureMenu);

    // The title is left empty because the pane's header already shows one.
    auto* chooser = pane->addItem(new FlashcardMenuViewController(m_host, {}, tr("Flashcard decks")));
    connect(back, &BasicButton::downArrowPressed, chooser,
            [chooser] { firstFocusableIn(chooser)->setFocus(Qt::TabFocusReason); });
    // The menu is closed before the request goes out. The uuid is empty if there is no deck yet.
    connect(chooser, &FlashcardMenuViewController::deckChosen, this, [this, figure](const QString& uuid) {
        closeMenu();
        emit m_host.flashcardWanted(uuid, LXFlashcardContentRecord::image(figure.path, figure.altText));
    });

    // Measured from the new pane itself, which is not the top panel until it has been pushed.
    fitTo(pane);
    m_panes->pushPanel(pane, true);
    back->setFocus();
    announceForAccessibility(tr("Showing Add To Flashcard menu"));
}

void FigureContextMenuCoordinator::backToFigureMenu()
{
    // If nothing was popped, size and focus stay as they are. After a pop, topPanel is the figure
    // menu again, so the order of these steps matters.
    if (!m_panes->popPanel(true))
        return;
    fitTo(m_panes->topPanel());
    firstFocusableIn(m_panes->topPanel())->setFocus();
    announceForAccessibility(tr("Showing Figure Menu"));
}

void FigureContextMenuCoordinator::fitTo(const QWidget* pane)
{
    // The width is the same for both panes; only the height follows the content.
    m_panes->resizeToContent(menuWidth, pane->sizeHint().height());
}

void FigureContextMenuCoordinator::closeMenu()
{
    if (m_popup)
        m_popup->closePopup();
}

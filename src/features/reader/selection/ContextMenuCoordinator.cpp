#include "features/reader/selection/ContextMenuCoordinator.h"

#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/panels/ReaderHost.h"
#include "features/reader/selection/ContextMenuViewController.h"
#include "features/reader/selection/MenuPlacement.h"
#include "praxion/ViewerBookViewController.h"
#include "ui/popups/PassPressOn.h"
#include "ui/popups/PopupWindows.h"
#include "ui/sheets/Sheet.h"
#include "ui/support/CountedClick.h"
#include "ui/support/KeyboardAccess.h"

#include <QApplication>
#include <QWheelEvent>

namespace {

/// How much longer a selection must stand, between two double-click intervals, in a title that is no EPUB.
constexpr auto pageImageHold = 500ms;

/// After this, a wheel that has scrolled nothing gives the menu back.
constexpr auto idleWheelWait = 500ms;

bool extendsSelection(const QKeyEvent& event)
{
    return event.modifiers().testFlag(Qt::ShiftModifier) && event.key() >= Qt::Key_Home
           && event.key() <= Qt::Key_PageDown; // the arrows lie between
}

} // namespace

ContextMenuCoordinator::ContextMenuCoordinator(ReaderHost& host)
    : m_host(host), m_view(host.reader.navigationProtocol)
{
    const BookReaderDelegate& events = host.reader.bookReaderDelegate;
    events.selectionChangedSubject.subscribe(
        this, [this](const BookReaderDelegate::Selection& selection) { handleSelectionChange(selection); });
    events.highlightSelectedSubject.subscribe(
        this,
        [this](const BookReaderDelegate::SelectedHighlight& selected) { queueHighlightMenu(selected); });
}

ContextMenuCoordinator::~ContextMenuCoordinator()
{
    delete m_popup; // at once, since its rows use the host
}

void ContextMenuCoordinator::handleSelectionChange(const BookReaderDelegate::Selection& selection)
{
    // The same selection is reported again only when the menu key asks, and that is no part of a gesture.
    const bool isAskedFor = std::exchange(m_selectedRange, selection.range) == selection.range;
    if (!selection.hasSelectedText || !selection.canBeHighlighted)
        return dismissMenu();
    if (!selection.menuLocation)
        return;

    MenuSubject subject{.text = m_view.getSelectionText()};
    if (selection.range)
        subject.start = selection.range->startLocation;
    if (!subject.text.isEmpty() && subject.text.trimmed().isEmpty())
        return;

    auto wait = CountedClick::interval();
    if (m_view.book()->contentKind() != LXContentKindEnum::Epub)
        wait += pageImageHold + CountedClick::interval();
    queue({*selection.menuLocation, subject}, isAskedFor ? 0ms : wait);
}

void ContextMenuCoordinator::queueHighlightMenu(const BookReaderDelegate::SelectedHighlight& selected)
{
    const HighlightItem highlight(m_view.book(), selected.token);
    const QString text = highlight.collection.getSelectionText(selected.token);
    if (selected.menuLocation && !text.trimmed().isEmpty()) {
        queue({*selected.menuLocation, {.highlight = highlight, .text = text, .start = highlight.location()}},
              CountedClick::interval());
    }
}

/// The page is followed from now on, so that turning it calls off a menu that is still waiting.
void ContextMenuCoordinator::queue(const Request& request, std::chrono::milliseconds wait)
{
    dismissMenu();
    m_request = request;
    request.location.setDelegate(this, this);
    qApp->installEventFilter(this); // since the menu's controls take the arrows before the popup does
    m_pendingTimer.start(wait, [this] { showContextMenu(); });
}

void ContextMenuCoordinator::showContextMenu()
{
    if (!m_request || m_popup || !m_request->location.menuIsVisible())
        return;
    auto& [location, subject] = *m_request;
    // A menu that opens over a held button would take the click from whatever is being pressed. One over
    // a question would cover it.
    if (QApplication::mouseButtons() || Sheet::attachedTo(&m_view)
        || (subject.highlight && subject.highlight->isDeleted()))
        return dismissMenu();
    subject.targetRect = location.targetRect();

    auto* menu = new ContextMenuViewController(m_host, subject);
    connect(menu, &ContextMenuViewController::aboutToAct, this, &ContextMenuCoordinator::dismissMenu);
    m_popup = new PopupWindows(menu, {.title = tr("Highlight Menu"), .sourceView = &m_view});
    connect(m_popup, &Popup::popupsWillClose, this, &ContextMenuCoordinator::dismissMenu);
    m_popup->show(menuOrigin(location, m_popup->sizeHint()));
}

/// A selection made by keyboard took long, and stays for another key.
void ContextMenuCoordinator::cancelSelection()
{
    dismissMenu();
    if (!isFullKeyboardAccessEnabled())
        m_view.clearTextSelection();
}

void ContextMenuCoordinator::hideMenuForInteraction()
{
    if (PopupWindows* popup = std::exchange(m_popup, nullptr)) {
        popup->disconnect(this);
        popup->closePopup();
    }
}

void ContextMenuCoordinator::showMenuWithUpdatedTargetRect(const QRect&)
{
    if (!m_pendingTimer.isActive())
        showContextMenu();
}

void ContextMenuCoordinator::dismissMenu()
{
    m_pendingTimer.stop();
    qApp->removeEventFilter(this);
    if (const auto request = std::exchange(m_request, std::nullopt))
        request->location.popupWasDismissed();
    hideMenuForInteraction();
}

/// The popup holds the mouse and the keyboard, and would only close at what is meant for the page.
bool ContextMenuCoordinator::eventFilter(QObject* watched, QEvent* event)
{
    if (!m_popup)
        return event->type() == QEvent::KeyPress && takeKeyAhead(*static_cast<QKeyEvent*>(event));
    if (event->type() == QEvent::KeyPress && QApplication::activePopupWidget() == m_popup) {
        auto& key = *static_cast<QKeyEvent*>(event);
        if (watched != m_popup || !key.matches(QKeySequence::Cancel))
            return extendSelection(key);
        cancelSelection();
        return true;
    }
    if ((event->type() != QEvent::Wheel && event->type() != QEvent::MouseButtonPress) || watched != m_popup)
        return false;
    const QPoint onScreen = static_cast<QSinglePointEvent*>(event)->globalPosition().toPoint();
    if (m_popup->geometry().contains(onScreen) || !m_view.rect().contains(m_view.mapFromGlobal(onScreen)))
        return false;

    if (event->type() == QEvent::Wheel)
        scrollPage(*static_cast<QWheelEvent*>(event));
    else
        pressPage(*static_cast<QMouseEvent*>(event));
    return true;
}

/// Escape counts as if the menu that is still to come had been closed with it. Who copies needs none.
bool ContextMenuCoordinator::takeKeyAhead(const QKeyEvent& key)
{
    if (QApplication::activePopupWidget() || !m_view.isAncestorOf(QApplication::focusWidget()))
        return false;
    if (key.matches(QKeySequence::Copy))
        dismissMenu();
    if (!key.matches(QKeySequence::Cancel))
        return false;
    cancelSelection();
    return true;
}

/// What is selected then has a menu of its own.
bool ContextMenuCoordinator::extendSelection(QKeyEvent& key)
{
    QWidget* page = m_view.window()->focusWidget();
    if (!extendsSelection(key) || !m_view.isAncestorOf(page))
        return false;
    dismissMenu();
    QCoreApplication::sendEvent(page, &key);
    return true;
}

/// So that one drag replaces the selection with another. The page ends the old one itself.
void ContextMenuCoordinator::pressPage(const QMouseEvent& press)
{
    passPressOn(*m_popup, press);
    dismissMenu();
}

/// The selection stays, and the menu comes back beside it.
void ContextMenuCoordinator::scrollPage(const QWheelEvent& wheel)
{
    hideMenuForInteraction();
    m_pendingTimer.start(idleWheelWait, [this] { showContextMenu(); });

    const QPointF onScreen = wheel.globalPosition();
    if (QWidget* page = m_view.childAt(m_view.mapFromGlobal(onScreen).toPoint())) {
        QWheelEvent passedOn(page->mapFromGlobal(onScreen), onScreen, wheel.pixelDelta(), wheel.angleDelta(),
                             wheel.buttons(), wheel.modifiers(), wheel.phase(), wheel.inverted());
        QCoreApplication::sendEvent(page, &passedOn);
    }
}

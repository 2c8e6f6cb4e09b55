/*
 * Works out where a menu or panel goes on the screen, and moves corner panels as the window around
 * them changes. show and showBelowSource record the kind of place in m_origin and m_isBelowSource
 * and then open the popup; frameOnScreen turns these into a rectangle. Corner panels of one style
 * in one window are stacked, so when one closes or has to move, the others are placed again.
 * Repaints start a short timer, after which giveWayToControls checks the place.
 */
#include "ui/popups/PopupWindows.h"

#include "ui/buttons/BasicButton.h"
#include "ui/popups/ClearPlace.h"
#include "ui/popups/TipBar.h"
#include "ui/popups/UnreadNotice.h"
#include "ui/sheets/ScreenFitting.h"
#include "ui/support/Spacing.h"

#include <QStyle>

namespace {

constexpr int defaultDistanceFromTop = 200;
constexpr auto lookAroundWait = 250ms;

constexpr QMargins cornerMargins = QMargins() + Spacing::small;

} // namespace

PopupWindows::PopupWindows(QWidget* content, const PopupOptions& options)
    : Popup(options.style == PopupWindowStyle::NoTitleBar ? Kind::Transient : Kind::Overlay, content,
            options.sourceView ? options.sourceView : options.tint.button, options.title, options.tint),
      m_style(options.style), m_size(options.size)
{
    connect(this, &Popup::popupsWillClose, this, [this] {
        for (PopupWindows* other : openPopupsOfItsStyle()) {
            const QPoint former = other->pos();
            other->present(); // closes up the gap
            // A press aimed at what was there before would otherwise land on the panel that moved
            // in.
            if (other->pos() != former)
                ignorePressesUntilRead(other);
        }
    });
}

void PopupWindows::show(std::optional<QPoint> origin)
{
    m_origin = origin;
    m_isBelowSource = false;
    present();
}

void PopupWindows::showBelowSource()
{
    // m_origin may stay set, because frameOnScreen tests this flag first.
    m_isBelowSource = true;
    present();
}

void PopupWindows::present()
{
    open(m_style == PopupWindowStyle::NoTitleBar ? tr("%1 popup opened") : tr("%1 window opened"));
}

bool PopupWindows::openChildWindow(QWidget* content, QWidget* initialFocus, QPoint origin)
{
    if (m_child)
        m_child->closePopup();
    m_child = new PopupWindows(content, {.sourceView = this});
    if (initialFocus)
        initialFocus->setFocus();
    const int left = mapToGlobal(QPoint()).x();
    const QSize size = m_child->sizeHint();
    const QRect room = popupRoom(*this);
    // With this popup's left edge at 900 and a submenu 200 wide, it opens at 700, if the room
    // reaches that far left.
    if (isRightToLeft() && left - size.width() >= room.left()) {
        m_child->show(QPoint(left - size.width(), origin.y()));
        return false;
    }
    const FittedRect fitted = fitRectOnMainScreenLeftOf({origin, size}, left, room);
    m_child->show(fitted.rect.topLeft());
    return fitted.keptSide;
}

QRect PopupWindows::frameOnScreen(QSize size)
{
    if (m_size.isValid())
        size = m_size;
    if (m_isBelowSource)
        return frameBelowSource(size);
    if (m_origin)
        return {*m_origin, size};
    if (isInCorner())
        return frameInCorner(size);
    return QStyle::alignedRect(layoutDirection(), Qt::AlignTop | Qt::AlignHCenter, size, bounds())
        .translated(0, defaultDistanceFromTop);
}

bool PopupWindows::isInCorner() const
{
    return !m_isBelowSource && !m_origin && m_style != PopupWindowStyle::NoTitleBar;
}

/// Next to the panels that were in the corner first, and clear of the window's controls.
QRect PopupWindows::frameInCorner(QSize size) const
{
    const bool isAtTop = m_style == PopupWindowStyle::CornerPanel;
    QRect room = bounds().marginsRemoved(cornerMargins);
    // Stops at this panel, so that the later ones don't push it away from the corner.
    for (const PopupWindows* other : openPopupsOfItsStyle()) {
        if (other == this)
            break;
        // A panel at 100 that is 80 high makes the room start at 180 plus the spacing or, at the
        // bottom, end at 99 less the spacing.
        const int top = other->mapToGlobal(QPoint()).y();
        if (isAtTop)
            room.setTop(top + other->height() + Spacing::small);
        else
            room.setBottom(top - 1 - Spacing::small);
    }
    const QRect frame = QStyle::alignedRect(
        layoutDirection(), (isAtTop ? Qt::AlignTop : Qt::AlignBottom) | Qt::AlignTrailing, size, room);
    // How far the panel may be shifted away from its corner: with 600 of room, 100 of height and
    // bounds of 640, that is 320. The sign is negative at the bottom, where away from the corner
    // is up.
    const int reach = std::clamp(room.height() - size.height(), 0, bounds().height() / 2);
    return clearPlace(frame, isAtTop ? reach : -reach,
                      framesOfControls(parentWidget(), ScrolledControls::Included));
}

/// Whatever brings new controls, such as another tab or a panel that slides in, has the window painted.
bool PopupWindows::eventFilter(QObject* watched, QEvent* event)
{
    // A running timer isn't restarted, so steady repainting can't put the look off.
    if (event->type() == QEvent::UpdateRequest && isOpen() && isInCorner() && !m_lookAround.isActive())
        m_lookAround.start(lookAroundWait, [this] { giveWayToControls(); });
    return Popup::eventFilter(watched, event);
}

void PopupWindows::giveWayToControls()
{
    if (isOpen() && TipBar::nearest(parentWidget()))
        return emit readerCame();
    if (!isOpen() || underMouse())
        return;
    const QRect frame(mapToGlobal(QPoint()), size());
    const QRect free = frameInCorner(size());
    const auto isCovered = [&](const QRect& control) { return control.intersects(frame); };
    const bool isCloserToCorner =
        m_style == PopupWindowStyle::CornerPanel ? free.top() < frame.top() : free.top() > frame.top();
    // Stays unless a place nearer the corner is free or a control now lies under it. Scrolled
    // controls are ignored here, though they count when a place is chosen, so scrolling alone
    // doesn't make the panel jump.
    if (!isCloserToCorner
        && (free == frame
            || std::ranges::none_of(framesOfControls(parentWidget(), ScrolledControls::Ignored), isCovered)))
        return;
    // A place depends on the panels before it, so they are placed again together.
    for (PopupWindows* panel : openPopupsOfItsStyle())
        panel->present();
}

/// In its window, in the order of their opening.
QList<PopupWindows*> PopupWindows::openPopupsOfItsStyle() const
{
    if (!parentWidget())
        return {};
    auto popups = parentWidget()->findChildren<PopupWindows*>(Qt::FindDirectChildrenOnly);
    popups.removeIf(
        [this](const PopupWindows* other) { return !other->isOpen() || other->m_style != m_style; });
    return popups;
}

QRect PopupWindows::frameBelowSource(QSize size) const
{
    const QRect source(sourceView()->mapToGlobal(QPoint()), sourceView()->size());
    QRect frame = QStyle::alignedRect(layoutDirection(), Qt::AlignTrailing, size, source);
    frame.moveTop(source.bottom() + 1 + Spacing::tiny);
    const QRect above = frame.translated(0, source.top() - 1 - Spacing::tiny - frame.bottom());
    const QRect window = sourceView()->window()->geometry();
    // Above is chosen if the frame would hang out of the window below and stays within its top
    // above, or if it would pass the bottom of bounds(), whether or not the window has room above.
    const bool wouldHangOut = frame.bottom() > window.bottom() && above.top() >= window.top();
    return wouldHangOut || frame.bottom() > bounds().bottom() ? above : frame;
}

/*
 * Covers its parent with a panel whose body slides in from the trailing edge, and keeps the
 * keyboard inside while it is shown. One fraction, from 0 for out of sight to 1 for fully in,
 * drives the body's position, and the shadow follows the body. Escape or a press beside the body
 * only asks for closing; the owner answers by calling dismiss, which undoes what slideIn set up.
 */
#include "features/library/details/SidePanel.h"

#include "core/Colors.h"
#include "platform/Announcements.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Animate.h"
#include "ui/support/CountedClick.h"
#include "ui/support/DelayedFocus.h"
#include "ui/support/RotorHandler.h"
#include "ui/support/SlideOver.h"

#include <QKeyEvent>
#include <QPainter>
#include <QStyle>

namespace {

constexpr int panelWidth = 420;
constexpr int shadowWidth = 16;
constexpr auto slideDuration = 500ms;
constexpr auto announcementDelay = 1s;

} // namespace

// The parent must not be null: its size is watched here and read in place().
SidePanel::SidePanel(const QString& name, QWidget* parent) : BasicView(parent), m_body(new BasicView(this))
{
    hide();
    m_body->setBackgroundColor(Colors::PaletteAllOnes);
    setAccessibleRole(m_body, QAccessible::Pane, name);

    countedClick().setWaitsForSecondClick(false);
    connect(this, &BasicView::pressed, this, &SidePanel::closeRequested);
    parent->installEventFilter(this);
}

void SidePanel::slideIn(const QString& announcement)
{
    m_slide.cancel();
    // Placed out of sight before it is shown, so that a panel used before does not flash up where
    // it last stood.
    m_shownFraction = 0;
    place();
    show();
    raise();
    hideSiblingsForSlideOver(this, true);
    m_slide = animate(this, slideDuration, QEasingCurve::InOutQuad, [this](double progress) {
        m_shownFraction = progress;
        place();
    });

    if (QWidget* first = firstFocusableIn(m_body))
        first->setFocus();
    // The delay is twice the length of the slide, so the announcement comes after the panel has
    // settled.
    m_announcement.start(announcementDelay, [announcement] { announceForAccessibility(announcement); });
}

void SidePanel::dismiss()
{
    // A slide or an announcement still under way is stopped, so neither goes on after the panel is
    // gone.
    m_slide.cancel();
    m_announcement.stop();
    hideSiblingsForSlideOver(this, false);
    hide();
}

void SidePanel::place()
{
    setGeometry(parentWidget()->rect());
    const int bodyWidth = std::min(panelWidth, width());
    // In a parent 1000 wide the body's left edge goes from 1000 through 790 at one half to 580. A
    // parent narrower than 420 is filled completely. The frame is worked out for left to right and
    // mirrored below.
    const QRect frame(width() - qRound(bodyWidth * m_shownFraction), 0, bodyWidth, height());
    m_body->setGeometry(QStyle::visualRect(layoutDirection(), rect(), frame));
    update(m_body->geometry().adjusted(-2 * shadowWidth, 0, 2 * shadowWidth, 0));
}

bool SidePanel::eventFilter(QObject* watched, QEvent* event)
{
    if (watched == parent() && event->type() == QEvent::Resize)
        place();
    // The parent must still get its own resize event, so nothing is held back.
    return false;
}

// Returns true even when focus stays put, since false would let Qt look for a view outside the
// panel.
bool SidePanel::focusNextPrevChild(bool next)
{
    QWidget* const from = window()->focusWidget();
    if (isHidden() || !from)
        return BasicView::focusNextPrevChild(next);
    // Going back stops at the first view, while going forward from the last one runs on round the
    // chain to the first.
    if (!next && from == firstFocusableIn(m_body))
        return true;

    const auto step = [next](QWidget* view) {
        return next ? view->nextInFocusChain() : view->previousInFocusChain();
    };
    // The chain runs through the whole window, so views outside the panel are stepped over. The
    // loop ends at the latest when it is back at its start, and focus then stays there.
    for (QWidget* view = step(from); view != from; view = step(view)) {
        if (isAncestorOf(view) && (view->focusPolicy() & Qt::TabFocus) && !view->focusProxy()
            && view->isVisible() && view->isEnabled()) {
            view->setFocus(next ? Qt::TabFocusReason : Qt::BacktabFocusReason);
            break;
        }
    }
    return true;
}

void SidePanel::keyPressEvent(QKeyEvent* event)
{
    if (event->matches(QKeySequence::Cancel))
        emit closeRequested();
    else
        BasicView::keyPressEvent(event);
}

/// The shadow is painted here because a graphics effect on the body cannot hold a web view.
void SidePanel::paintEvent(QPaintEvent*)
{
    const int edge = isRightToLeft() ? m_body->x() + m_body->width() : m_body->x();
    const int reach = isRightToLeft() ? shadowWidth : -shadowWidth;
    // With the body's left edge at 580 the shadow fades out from there to 564. From right to left
    // it starts at the body's right edge and runs the other way.
    QLinearGradient shadow(edge, 0, edge + reach, 0);
    shadow.setColorAt(0, Colors::PaletteDropShadowStyle25Percent);
    shadow.setColorAt(0.3, Colors::PaletteDropShadowStyle10Percent);
    shadow.setColorAt(1, Qt::transparent);
    QPainter(this).fillRect(QRect(std::min(edge, edge + reach), 0, shadowWidth, height()), shadow);
}

void SidePanel::showEvent(QShowEvent*)
{
    // Looked up at each showing, and there may be none. Hiding the panel lifts the confinement
    // again.
    m_rotors = RotorHandler::around(this);
    if (m_rotors)
        m_rotors->confineTo(m_body);
}

void SidePanel::hideEvent(QHideEvent*)
{
    if (m_rotors)
        m_rotors->confineTo(nullptr);
}

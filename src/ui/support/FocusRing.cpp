/*
 * Draws a focus ring around a widget, on an overlay that is a child of the window so that the
 * widget's parents don't clip it. `refresh` checks that the ring is enabled and the widget focused
 * and visible, then lets the keyboard access setting decide through a subscription. `show` creates
 * the overlay and starts watching the widget's ancestors, `place` fits it to the widget after each
 * move or resize, and `hide` undoes what `show` did.
 */
#include "ui/support/FocusRing.h"

#include "platform/Appearance.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Discard.h"
#include "ui/support/KeyboardAccess.h"

#include <QAbstractScrollArea>
#include <QEvent>
#include <QPainter>
#include <QVariantAnimation>

namespace {

constexpr qreal ringWidth = 3;
constexpr auto fadeDuration = 400ms;

QRect rectInWindow(const QWidget* widget)
{
    return {widget->mapTo(widget->window(), QPoint()), widget->size()};
}

/// The part of the window in which scroll areas let `widget` be seen.
QRect visibleArea(const QWidget* widget)
{
    QRect area = widget->window()->rect();
    // A viewport is what clips scrolled content, so each one between the widget and the window
    // cuts the area further.
    for (const QWidget* part = widget; !part->isWindow(); part = part->parentWidget()) {
        const auto* scrollArea = qobject_cast<QAbstractScrollArea*>(part->parentWidget());
        if (scrollArea && scrollArea->viewport() == part)
            area &= rectInWindow(part);
    }
    return area;
}

/// A child of the window, such as a toast, that lies over `widget`. Its `ring` does not count.
QWidget* panelOver(const QWidget* widget, const QWidget* ring)
{
    // Qt keeps child widgets in stacking order, lowest first. Those after the layer that holds
    // `widget` lie above it, and the first that overlaps is the lowest cover.
    const QObjectList& layers = widget->window()->children();
    bool isAbove = false;
    for (QObject* layer : layers) {
        auto* panel = qobject_cast<QWidget*>(layer);
        if (!panel || panel == ring || panel->isWindow())
            continue;
        if (isAbove && panel->isVisible() && panel->geometry().intersects(rectInWindow(widget)))
            return panel;
        isAbove = isAbove || panel->isAncestorOf(widget);
    }
    return nullptr;
}

} // namespace

class FocusRing::Overlay : public QWidget
{
public:
    explicit Overlay(const FocusRing& ring) : m_ring(ring)
    {
        setAttribute(Qt::WA_TransparentForMouseEvents);
        // Set before the parent, so that the window gets no child event for the overlay.
        setAttribute(Qt::WA_NoChildEventsForParent);
        setParent(ring.m_widget->window());
        setAccessibilityHidden(this);

        m_fade.setStartValue(0.0);
        m_fade.setEndValue(1.0);
        m_fade.setDuration(int(fadeDuration.count()));
        connect(&m_fade, &QVariantAnimation::valueChanged, this, [this] { update(); });
        if (!Appearance::shared().reducedMotion.value())
            m_fade.start();
    }

protected:
    void paintEvent(QPaintEvent*) override
    {
        // With reduced motion the fade never starts, and once finished it no longer runs; both
        // give the full ring.
        const qreal progress =
            m_fade.state() == QAbstractAnimation::Running ? m_fade.currentValue().toReal() : 1;
        // The pen is twice the inset wide, so its outer edge stays on the overlay's border while
        // it grows inwards: halfway it is 1.5 wide with an inset of 0.75, at the end 3 wide with
        // 1.5.
        const qreal inset = ringWidth * progress / 2;
        const QRectF outline = QRectF(rect()).adjusted(inset, inset, -inset, -inset);
        const qreal radius =
            std::min({m_ring.m_shape.radius - inset, outline.width() / 2, outline.height() / 2});

        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setOpacity(progress);
        painter.setPen(QPen(m_ring.m_color.resolved(), 2 * inset));
        painter.drawRoundedRect(outline, radius, radius);
    }

private:
    const FocusRing& m_ring;
    QVariantAnimation m_fade;
};

// Each widget has one ring, made on first use and owned by it. Only direct children are searched,
// or the ring of a control inside would be taken for its own.
FocusRing& FocusRing::of(QWidget* widget)
{
    auto* ring = widget->findChild<FocusRing*>(QString(), Qt::FindDirectChildrenOnly);
    return ring ? *ring : *new FocusRing(widget);
}

FocusRing::FocusRing(QWidget* widget) : QObject(widget), m_widget(widget)
{
    KeyboardAccess::shared(); // must be watching before the first Tab
    widget->installEventFilter(this);
}

FocusRing::~FocusRing()
{
    // The overlay belongs to the window and refers to this ring, so it would otherwise stay on
    // screen.
    hide();
}

void FocusRing::setShape(const FocusRingShape& shape)
{
    m_shape = shape;
    place();
}

void FocusRing::setEnabled(bool enabled)
{
    m_enabled = enabled;
    refresh();
}

void FocusRing::setFocused(bool focused)
{
    // From here on the widget's own focus events are ignored and the caller decides.
    m_followsFocus = false;
    m_focused = focused;
    refresh();
}

bool FocusRing::isShown() const
{
    return m_overlay && m_overlay->isVisible();
}

bool FocusRing::eventFilter(QObject* watched, QEvent* event)
{
    switch (event->type()) {
    case QEvent::FocusIn:
    case QEvent::FocusOut:
        // Ancestors are watched too while the ring is shown, and their focus isn't the widget's.
        if (watched == m_widget && m_followsFocus) {
            m_focused = event->type() == QEvent::FocusIn;
            refresh();
        }
        break;
    case QEvent::Show:
        refresh();
        break;
    case QEvent::Hide:
    // A new parent can mean other ancestors or another window, so the overlay and the filters go
    // while the old ones are still in place.
    case QEvent::ParentAboutToChange:
        hide();
        break;
    case QEvent::Move:
    case QEvent::Resize:
        place();
        break;
    default:
        break;
    }
    return false;
}

void FocusRing::refresh()
{
    // Ended first, or a later change of the setting could show a ring on a widget that has lost
    // the focus.
    m_keyboardAccess.cancel();
    if (!m_enabled || !m_focused || !m_widget->isVisible())
        return hide();
    m_keyboardAccess = KeyboardAccess::shared().enabled.subscribe(
        this, [this](bool on) { on && m_widget->isVisible() ? show() : hide(); });
}

void FocusRing::show()
{
    // Keeps the fade from starting over when the ring is already there.
    if (m_overlay)
        return;
    m_overlay = new Overlay(*this);
    // Goes up to and including the window, since an ancestor that moves takes the widget along
    // without sending it a move event.
    for (QWidget* widget = m_widget; !widget->isWindow(); widget = widget->parentWidget()) {
        m_ancestors << widget->parentWidget();
        widget->parentWidget()->installEventFilter(this);
    }
    place();
}

void FocusRing::hide()
{
    // Both members are emptied as they are read, so calling this again does nothing.
    for (QWidget* ancestor : std::exchange(m_ancestors, {})) {
        if (ancestor)
            ancestor->removeEventFilter(this);
    }
    // Not at once: Qt may be walking the window's children.
    discard(std::exchange(m_overlay, nullptr));
}

void FocusRing::place()
{
    if (!m_overlay)
        return;
    QRect bounds = rectInWindow(m_widget);
    if (m_shape.square) {
        // The height decides: 60 by 20 has an excess of 20 and keeps the middle 20 by 20, while 20
        // by 60 has -20 and widens to 60 by 60.
        const int excess = (bounds.width() - bounds.height()) / 2;
        bounds.adjust(excess, 0, -excess, 0);
    }
    const QRect area = visibleArea(m_widget);
    m_overlay->setGeometry(bounds.marginsAdded(m_shape.outset) & area);
    // Tested without the outset, so that no edge of the ring remains for a widget that is scrolled
    // out of view.
    m_overlay->setVisible(bounds.intersects(area));
    // Checked at each placing, since what covers the widget may have changed.
    if (QWidget* cover = panelOver(m_widget, m_overlay))
        m_overlay->stackUnder(cover);
    else
        m_overlay->raise();
    m_overlay->update();
}

void applyBasicFocusRing(QWidget* widget, bool on, qreal cornerRadius)
{
    if (!widget)
        return;
    FocusRing& ring = FocusRing::of(widget);
    // The other parts of the shape go back to their defaults.
    ring.setShape({.radius = cornerRadius});
    ring.setFocused(on);
}

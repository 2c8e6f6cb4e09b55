/*
 * Turns the reports of three helpers, for clicks, hover and keys, into the view's own signals. The
 * constructor wires them up, but keys have to be captured before they arrive: by the override
 * setters, or by `connectNotify` when someone connects to a signal that needs them. `sendKey` then
 * picks the signal. The look is kept in one `Surface`, whose setters store and repaint, and which
 * `paintEvent` draws.
 */
#include "ui/views/BasicView.h"

#include "ui/support/CountedClick.h"
#include "ui/support/FocusRing.h"
#include "ui/support/HoverTracker.h"
#include "ui/support/PlainText.h"

#include <QEvent>
#include <QMetaMethod>
#include <QPainter>

BasicView::BasicView(QWidget* parent)
    : QWidget(parent), m_click(new CountedClick(this)), m_hover(new HoverTracker(this)),
      m_keys(new KeyCapture(this))
{
    showToolTipAsPlainText(this);
    FocusRing::of(this);

    connect(m_click, &CountedClick::clicked, this, &BasicView::pressed);
    connect(m_hover, &HoverTracker::entered, this, &BasicView::enteredTrackingArea);
    connect(m_hover, &HoverTracker::left, this, &BasicView::leftTrackingArea);
    // The flag tells a repeat of a held key from its release.
    connect(m_keys, &KeyCapture::repeated, this, [this](Qt::Key key) { sendKey(key, true); });
    connect(m_keys, &KeyCapture::released, this, [this](Qt::Key key) { sendKey(key, false); });
}

void BasicView::setSurface(const Surface& surface)
{
    m_surface = surface;
    // Also repaints and shapes the focus ring, so nothing more is needed here.
    setCornerRadius(surface.cornerRadius);
}

void BasicView::setBackgroundColor(DynamicColor color)
{
    m_surface.background = color;
    update();
}

void BasicView::setBorder(DynamicColor color, qreal width)
{
    m_surface.borderColor = color;
    m_surface.borderWidth = width;
    update();
}

void BasicView::setCornerRadius(qreal radius)
{
    m_surface.cornerRadius = radius;
    // Zero leaves the ring in the shape it has.
    if (radius > 0)
        FocusRing::of(this).setShape({.radius = radius});
    update();
}

void BasicView::setAcceptsFirst(bool accepts)
{
    // `StrongFocus` takes the focus by Tab and by click.
    setFocusPolicy(accepts ? Qt::StrongFocus : Qt::NoFocus);
}

void BasicView::setUseBasicFocusMe(bool shows)
{
    FocusRing::of(this).setEnabled(shows);
}

bool BasicView::isHovered() const
{
    return m_hover->isHovered();
}

void BasicView::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    m_surface.paint(painter, rect());
}

void BasicView::focusInEvent(QFocusEvent* event)
{
    // The base class goes first, so that listeners hear of the change after Qt's own handling of
    // it.
    QWidget::focusInEvent(event);
    emit focusChange(true);
}

void BasicView::focusOutEvent(QFocusEvent* event)
{
    QWidget::focusOutEvent(event);
    emit focusChange(false);
}

void BasicView::changeEvent(QEvent* event)
{
    QWidget::changeEvent(event);
    // `exchange` stores the new state and yields the old one, so a palette change that stays dark,
    // or stays light, sends nothing. The signal is put off until this event is over.
    if (event->type() == QEvent::PaletteChange
        && std::exchange(m_wasDark, isDarkAppearance()) != isDarkAppearance())
        callSoon(this, [this] { emit didChangeEffectiveAppearance(); });
}

/// A view takes these keys only for a listener, so that a mere container does not keep Return from
/// its dialog or Space from its scroll area.
void BasicView::connectNotify(const QMetaMethod& signal)
{
    if (signal == QMetaMethod::fromSignal(&BasicView::pressed))
        m_keys->setCaptured(KeyCapture::Activation, true);
    // The two keys are captured as a pair, even if just one of the signals has a listener.
    if (signal == QMetaMethod::fromSignal(&BasicView::equalPressed)
        || signal == QMetaMethod::fromSignal(&BasicView::minusPressed))
        m_keys->setCaptured(KeyCapture::EqualAndMinus, true);
}

void BasicView::sendKey(Qt::Key key, bool repeating)
{
    // These keys act on repeats and on release alike: Equal held for three repeats and then let go
    // sends `equalPressed` four times.
    switch (key) {
    case Qt::Key_Equal:
        return emit equalPressed();
    case Qt::Key_Minus:
        return emit minusPressed();
    case Qt::Key_Left:
        return emit leftArrowPressed(repeating);
    case Qt::Key_Right:
        return emit rightArrowPressed(repeating);
    case Qt::Key_Up:
        return emit upArrowPressed(repeating);
    case Qt::Key_Down:
        return emit downArrowPressed(repeating);
    default:
        break;
    }
    // The keys below act once, on release, so holding Space does not press again and again.
    if (repeating)
        return;
    if (key == Qt::Key_Space)
        emit pressed();
    else if (key == Qt::Key_Escape)
        emit escapePressed();
    else if (key == Qt::Key_Tab)
        emit tabPressed();
    else if (key == Qt::Key_Backtab)
        emit backTabPressed();
}

#include "ui/views/BasicScrollView.h"

#include "ui/support/HoverTracker.h"
#include "ui/support/Spacing.h"
#include "ui/views/BasicScroller.h"

#include <QApplication>
#include <QMenuBar>
#include <QPaintEvent>
#include <QPainter>

BasicScrollView::BasicScrollView(QWidget* parent) : QScrollArea(parent)
{
    setVerticalScrollBar(new BasicScroller);
    verticalScrollBar()->setAccessibleName(tr("Scroll"));
    setFocusPolicy(Qt::NoFocus);
    setWidgetResizable(true);
    setBorderWidth(0);
    setAcceptsFirst(true);
    viewport()->setAutoFillBackground(false);
    connect(verticalScrollBar(), &QScrollBar::valueChanged, this, [this] { refreshHover(viewport()); });
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* focused) { reveal(focused); });
}

BasicScrollView::~BasicScrollView()
{
    // The content gives up the focus later, in the base class's destructor.
    disconnect(qApp, nullptr, this, nullptr);
}

void BasicScrollView::setDocumentView(QWidget* content)
{
    setWidget(content);
    content->setAutoFillBackground(false);
}

void BasicScrollView::setAcceptsFirst(bool accepts)
{
    // The scroller takes the keyboard for the view, and is only there while there is something to scroll.
    verticalScrollBar()->setFocusPolicy(accepts ? Qt::TabFocus : Qt::NoFocus);
}

void BasicScrollView::setBorderWidth(int width)
{
    setFrameStyle(width > 0 ? QFrame::Box | QFrame::Plain : QFrame::NoFrame);
    setLineWidth(width);
}

void BasicScrollView::setBackgroundColor(DynamicColor color)
{
    m_backgroundColor = color;
    viewport()->update();
}

bool BasicScrollView::scrollBy(const QKeyEvent& key)
{
    static const QHash<int, QAbstractSlider::SliderAction> actions{
        {Qt::Key_PageUp, QAbstractSlider::SliderPageStepSub},
        {Qt::Key_PageDown, QAbstractSlider::SliderPageStepAdd},
        {Qt::Key_Home, QAbstractSlider::SliderToMinimum},
        {Qt::Key_End, QAbstractSlider::SliderToMaximum}};
    const auto action = actions.find(key.key());
    if (action == actions.end() || key.modifiers() & ~Qt::KeypadModifier)
        return false;
    verticalScrollBar()->triggerAction(*action);
    return true;
}

void BasicScrollView::keyPressEvent(QKeyEvent* event)
{
    if (!scrollBy(*event))
        QScrollArea::keyPressEvent(event);
}

void BasicScrollView::paintEvent(QPaintEvent* event)
{
    if (!m_backgroundColor.isClear())
        QPainter(viewport()).fillRect(event->rect(), m_backgroundColor.resolved());
}

void BasicScrollView::reveal(QWidget* focused)
{
    // A focus that only comes back, from a menu or another window, leaves the view where it was scrolled to.
    if (!focused || focused->window() != window() || qobject_cast<QMenuBar*>(focused)
        || std::exchange(m_lastFocused, focused) == focused)
        return;
    // Scrolling under a held button would take the control away from the pointer.
    if (!widget() || !widget()->isAncestorOf(focused) || QApplication::mouseButtons())
        return;
    if (focused->height() <= viewport()->height())
        ensureWidgetVisible(focused, Spacing::small, Spacing::small);
}

/*
 * Draws flat tabs of equal width and adds close buttons to those tabs that are given one. A proxy
 * style paints the tabs themselves, while the widget paints the strip behind them. Both the close
 * button and a middle click end in tabCloseRequested(); the bar removes no tab itself, so whoever
 * listens must do it.
 */
#include "app/windows/TabBar.h"

#include "core/Colors.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/PlainText.h"
#include "ui/support/Spacing.h"

#include <QMouseEvent>
#include <QPainter>
#include <QProxyStyle>
#include <QStyleOptionTab>
#include <QToolButton>
#include <QToolTip>

namespace {

constexpr QSize widestTab(224, Metrics::controlHeight);
constexpr QSize narrowestTab(112, Metrics::controlHeight);
constexpr int closeButtonSide = 20;
constexpr int closeImageSide = 10;
constexpr int scrollArrowWidth = 24;
constexpr int selectionLineHeight = 2;
constexpr int focusLineWidth = 2;
// Uneven because the pen is 2 wide and centred on the outline, which drawRect() ends one pixel
// further right and down. On a tab 224 wide the frame covers pixels 2 to 220, leaving two clear on
// the left, and two on the right before the separator at 223.
constexpr QMargins focusFrameMargins(3, 3, 4, 4);
constexpr QChar firstStrongIsolate(0x2068);

/// A style rather than a paint event, so that a tab also looks right while it is dragged.
class FlatTabStyle : public QProxyStyle
{
public:
    FlatTabStyle() : QProxyStyle("Fusion") {}

    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override
    {
        if (element == CE_TabBarTabLabel) {
            QStyleOptionTab label = *qstyleoption_cast<const QStyleOptionTab*>(option);
            // Fusion would draw its own focus frame around the label. The frame is drawn with the
            // tab's shape instead.
            label.state &= ~State_HasFocus;
            return QProxyStyle::drawControl(element, &label, painter, widget);
        }
        if (element != CE_TabBarTabShape)
            return QProxyStyle::drawControl(element, option, painter, widget);

        const QRect box = option->rect;
        // Tested before the pointer, so the selected tab looks the same whether or not the pointer
        // is over it.
        if (option->state & State_Selected) {
            painter->fillRect(box, Colors::PaletteAllOnes.resolved());
            painter->fillRect(box.adjusted(0, box.height() - selectionLineHeight, 0, 0),
                              Colors::PaletteBrandPrimary.resolved());
        } else if (option->state & State_MouseOver) {
            painter->fillRect(box, Colors::PaletteCircleOver.resolved());
        }
        const QRect edge(box.right(), box.top(), 1, box.height());
        // visualRect() moves the line to the left edge where the layout runs from right to left,
        // so it stays at the end of the tab.
        painter->fillRect(visualRect(option->direction, box, edge), Colors::separator.resolved());
        // Both flags are needed, so a tab that got the focus by a click shows no frame.
        if (option->state & State_HasFocus && option->state & State_KeyboardFocusChange) {
            painter->setPen(QPen(Colors::focusRing.resolved(), focusLineWidth));
            painter->drawRect(box - focusFrameMargins);
        }
    }

    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override
    {
        const bool isTornEdge = element == PE_IndicatorTabTearLeft || element == PE_IndicatorTabTearRight;
        if (!isTornEdge) // the arrows tell well enough that there are more tabs
            QProxyStyle::drawPrimitive(element, option, painter, widget);
    }

    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override
    {
        if (metric == PM_TabBarScrollButtonWidth)
            return scrollArrowWidth;
        // Zero for both, so the selected tab neither shifts its label nor reaches over its
        // neighbours.
        const bool isShift = metric == PM_TabBarTabShiftVertical || metric == PM_TabBarTabOverlap;
        return isShift ? 0 : QProxyStyle::pixelMetric(metric, option, widget);
    }
};

} // namespace

TabBar::TabBar(QWidget* parent) : QTabBar(parent)
{
    auto* style = new FlatTabStyle;
    // setStyle() does not take ownership, so without a parent the style would never be deleted.
    style->setParent(this);
    setStyle(style);
    setAttribute(Qt::WA_Hover);
    setAccessibleName(tr("Open tabs"));
    setAutoHide(true);
    setMovable(true);
    setDrawBase(false);
    setExpanding(false);
    setElideMode(Qt::ElideRight);
    setSelectionBehaviorOnRemove(SelectPreviousTab); // such as the book from which a figure was opened
    // QTabBar makes both arrows in its constructor, so they can be found here before there are any
    // tabs.
    for (auto* scrollArrow : findChildren<QToolButton*>()) {
        scrollArrow->setAutoRaise(true);
        scrollArrow->setAutoFillBackground(true); // a tab may lie beneath
    }
}

void TabBar::addCloseButton(int index)
{
    auto* button = BasicButton::withImage("x", tr("Close Tab"));
    button->setImage("x", closeImageSide);
    button->setFixedSize(closeButtonSide, closeButtonSide);
    button->setAcceptsFirst(false);
    setTabButton(index, RightSide, button);
    connect(button, &BasicButton::pressed, this, [this, button] {
        // The index is looked up on each press, because tabs can be dragged or closed and the one
        // given at the start would then be wrong.
        for (int tab = 0; tab < count(); ++tab) {
            if (tabButton(tab, RightSide) == button)
                return emit tabCloseRequested(tab);
        }
    });
}

/// A tab's own tooltip would be spoken, with the markup that keeps it plain.
bool TabBar::event(QEvent* event)
{
    if (event->type() != QEvent::ToolTip)
        return QTabBar::event(event);
    const auto* help = static_cast<QHelpEvent*>(event);
    const int index = tabAt(help->pos());
    // Given the tab's rectangle, the tip goes away once the pointer leaves that tab.
    QToolTip::showText(help->globalPos(), plainToolTip(unescapeMnemonics(tabText(index))), this,
                       tabRect(index));
    return true;
}

/// A title runs its own way, or else its ellipsis would stand before it in a window that runs the other way.
void TabBar::initStyleOption(QStyleOptionTab* option, int index) const
{
    QTabBar::initStyleOption(option, index);
    // Added only to what is drawn; tabText() still returns the title without it.
    option->text.prepend(firstStrongIsolate);
}

/// The Menu key opens its menu at the cursor, which would otherwise be in the middle of the bar.
QVariant TabBar::inputMethodQuery(Qt::InputMethodQuery query) const
{
    return query == Qt::ImCursorRectangle ? tabRect(currentIndex()) : QTabBar::inputMethodQuery(query);
}

QSize TabBar::tabSizeHint(int) const
{
    return widestTab;
}

// Tabs shrink to this width before the scroll arrows appear. In a bar 1000 wide, four tabs fit at
// 224 each and eight at 112; a ninth would need 1008, so the bar scrolls.
QSize TabBar::minimumTabSizeHint(int) const
{
    return narrowestTab;
}

void TabBar::mouseReleaseEvent(QMouseEvent* event)
{
    const int index = tabAt(event->pos());
    // Beside the tabs the index is -1, for which tabButton() returns null, so such a click goes to
    // the base class, as does one on a tab without a close button.
    if (event->button() == Qt::MiddleButton && tabButton(index, RightSide))
        emit tabCloseRequested(index);
    else
        QTabBar::mouseReleaseEvent(event);
}

void TabBar::paintEvent(QPaintEvent* event)
{
    {
        // The inner block ends this painter before QTabBar starts its own, as a widget can have
        // only one active painter at a time.
        QPainter painter(this);
        painter.fillRect(rect(), Colors::cloud3.resolved());
        // Drawn before the tabs, so the selected tab's fill covers the line while plain tabs let
        // it show through.
        painter.fillRect(0, height() - 1, width(), 1, Colors::separator.resolved());
    }
    QTabBar::paintEvent(event);
}

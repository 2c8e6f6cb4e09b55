/*
 * Keeps a strip of tab buttons above a stack of pages and shows the page of the selected tab.
 * Buttons and views sit in two lists of the same order, so tab n has index n - 1 in both. A press,
 * an arrow key or a caller ends in selectTab, which updates the buttons and the page, lays out the
 * strip and sends tabChanged last, when the new state is in place. The strip has no layout of its
 * own, so layoutTabs has to follow changes to a button's width.
 */
#include "ui/containers/TabbedViewController.h"

#include "core/Colors.h"
#include "platform/Announcements.h"
#include "ui/containers/TabButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Discard.h"
#include "ui/support/Spacing.h"

#include <QBoxLayout>
#include <QPainter>
#include <QStackedLayout>
#include <QStyle>

namespace {

constexpr int stripHeight = 40;
constexpr int edgeSpacing = Spacing::large;
constexpr int minButtonSpacing = Spacing::large;

int totalWidth(const QList<TabButton*>& buttons)
{
    int width = 0;
    for (const TabButton* button : buttons)
        width += button->sizeHint().width();
    return width;
}

} // namespace

TabbedViewController::TabbedViewController(QWidget* parent)
    : BasicView(parent), m_strip(new QWidget(this)), m_pages(new QStackedLayout)
{
    setBackgroundColor(Colors::PaletteTOCBackground);
    m_strip->setFixedHeight(stripHeight);
    setAccessibleRole(m_strip, QAccessible::PageTabList);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(m_strip);
    column->addLayout(m_pages, 1);
    m_pages->addWidget(new QWidget); // shown while no tab has a view
}

void TabbedViewController::updateTabTitles(const QList<Tab>& tabs)
{
    for (TabButton* button : std::exchange(m_buttons, {}))
        discard(button);
    // The old list is held until the new one is known, so that a view named in both keeps its
    // place in the stack instead of being deleted.
    const QList<QWidget*> formerViews = std::exchange(m_views, {});
    for (const Tab& tab : tabs)
        addTab(tab);
    // After all the buttons, which thus come first in the tab order.
    for (QWidget* view : std::as_const(m_views)) {
        if (view && m_pages->indexOf(view) < 0)
            m_pages->addWidget(view);
    }
    for (QWidget* view : formerViews) {
        if (view && !m_views.contains(view))
            view->deleteLater();
    }
    selectTab(1);
}

void TabbedViewController::addTab(const Tab& tab)
{
    auto* button = new TabButton(tab.title, tab.icon, m_strip);
    button->setCount(tab.count);
    button->show();
    m_buttons.append(button);
    m_views.append(tab.viewController);

    // Counted after the append, so the first tab is 1. The number stays right because the tabs are
    // replaced as a whole.
    const int number = int(m_buttons.size());
    connect(button, &BasicButton::pressed, this, [this, button, number] {
        if (m_strip->isAncestorOf(window()->focusWidget())) // or its ring would stay on another tab
            button->setFocus();
        selectTab(number);
        if (button->hasFocus())
            announceForAccessibility(tr("%1, selected").arg(button->accessibleName()));
    });
    // In a right-to-left layout the next tab lies to the left, so the arrows swap their steps.
    connect(button, &BasicButton::leftArrowPressed, this,
            [this, button] { selectNeighbour(button, isRightToLeft() ? 1 : -1); });
    connect(button, &BasicButton::rightArrowPressed, this,
            [this, button] { selectNeighbour(button, isRightToLeft() ? -1 : 1); });
}

void TabbedViewController::setSpreadsTabs(bool spreads)
{
    m_spreadsTabs = spreads;
    layoutTabs();
}

void TabbedViewController::setTabCount(int number, const QString& count)
{
    if (TabButton* button = tabButton(number))
        button->setCount(count);
    layoutTabs();
}

void TabbedViewController::markAsNew(int number, std::function<void()> seen)
{
    // The number must name an existing tab. Marking the selected one leaves its badge on until it
    // is selected again.
    TabButton* button = tabButton(number);
    button->setNew(true);
    layoutTabs();
    connect(this, &TabbedViewController::tabChanged, button,
            [this, button, number, seen = std::move(seen)](int selected) {
                if (selected != number || !button->isNew())
                    return;
                // Cleared before the call, so that a selection made inside seen does not call it
                // again.
                button->setNew(false);
                layoutTabs();
                seen();
            });
}

void TabbedViewController::selectTab(int number)
{
    if (!tabButton(number))
        return;
    m_selectedTab = number;
    for (TabButton* button : std::as_const(m_buttons))
        button->setSelected(button == tabButton(number));
    if (QWidget* view = m_views[number - 1])
        m_pages->setCurrentWidget(view);
    layoutTabs();
    emit tabChanged(number);
}

void TabbedViewController::selectNeighbour(TabButton* button, int step)
{
    const qsizetype count = m_buttons.size();
    // Adding count keeps the index from going negative: a step of -1 from the first of 3 tabs
    // gives (0 - 1 + 3) % 3 = 2, the last.
    const qsizetype index = (m_buttons.indexOf(button) + step + count) % count;
    m_buttons[index]->setFocus(Qt::TabFocusReason);
    selectTab(int(index) + 1);
}

void TabbedViewController::layoutTabs()
{
    const int count = int(m_buttons.size());
    const int room = width() - 2 * edgeSpacing;
    m_strip->setAccessibleName(count == 1 ? tr("Tab bar, 1 tab") : tr("Tab bar, %1 tabs").arg(count));

    int titlesWidth = (count - 1) * minButtonSpacing;
    for (const TabButton* button : std::as_const(m_buttons))
        titlesWidth += button->widthWithTitle();
    // The tabs switch together. The test uses widthWithTitle because sizeHint shrinks in icon mode
    // and would make the titles seem to fit.
    for (TabButton* button : std::as_const(m_buttons))
        button->setShowsIcon(titlesWidth > room);

    // Comes after the switch above, which changes the size hints. With a room of 400 and three
    // tabs of 80 the gap is (400 - 240) / 2 = 80. The inner max avoids a division by zero for a
    // single tab, the outer one a negative gap when the tabs are too wide.
    const int spreadGap = std::max(Spacing::tiny, (room - totalWidth(m_buttons)) / std::max(1, count - 1));
    const int gap = m_spreadsTabs ? spreadGap : std::min(spreadGap, minButtonSpacing);
    int x = edgeSpacing;
    int position = 0;
    for (TabButton* button : std::as_const(m_buttons)) {
        const QString toolTip = button == tabButton(m_selectedTab) ? tr("Tab %1 of %2, selected")
                                                                   : tr("Tab %1 of %2, not selected");
        button->setToolTip(toolTip.arg(++position).arg(count));
        const QRect frame(x, 0, button->sizeHint().width(), stripHeight);
        button->setGeometry(QStyle::visualRect(layoutDirection(), rect(), frame));
        x += frame.width() + gap;
    }
}

void TabbedViewController::paintEvent(QPaintEvent* event)
{
    BasicView::paintEvent(event);
    // The buttons are as high as the strip and paint over this, so the selected tab's line covers
    // it there.
    QPainter(this).fillRect(0, stripHeight - 1, width(), 1, Colors::separator.resolved());
}

void TabbedViewController::resizeEvent(QResizeEvent*)
{
    layoutTabs();
}

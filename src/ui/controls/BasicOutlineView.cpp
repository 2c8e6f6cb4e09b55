/*
 * Shows a tree model as a scrolling column of row widgets that are made as they come into sight.
 * m_rows turns items into row numbers and vertical positions, while m_views holds the widgets that
 * exist at the moment. Changes to the tree go through reloadRows, which rebuilds m_rows, corrects
 * the selection and calls layOutRows to measure, scroll and place; scrolling and resizing start at
 * layOutRows. Items expand at once through setExpanded or bit by bit through slide, and both first
 * complete a slide that is under way.
 */
#include "ui/controls/BasicOutlineView.h"

#include "core/Colors.h"
#include "ui/controls/Accessibility.h"
#include "ui/controls/Animate.h"
#include "ui/controls/BasicTableCellView.h"
#include "ui/controls/DisclosureButton.h"
#include "ui/controls/FocusRing.h"

#include <QApplication>
#include <QPaintEvent>
#include <QPainter>
#include <QScopedValueRollback>
#include <QScrollBar>

namespace {

constexpr auto slideDuration = 500ms;
constexpr int scrollStep = 20;

// At least 1, also for a view without a size hint, so that the loop in makeRowsInSight moves on
// from row to row.
int heightOf(const QWidget& view, int width)
{
    const int wanted = view.hasHeightForWidth() ? view.heightForWidth(width) : view.sizeHint().height();
    return std::clamp(wanted, std::max(view.minimumHeight(), 1), std::max(view.maximumHeight(), 1));
}

} // namespace

BasicOutlineView::BasicOutlineView(QWidget* parent)
    : QAbstractScrollArea(parent), m_backgroundColor(Colors::PaletteAllOnes)
{
    setFrameShape(QFrame::NoFrame);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    verticalScrollBar()->setSingleStep(scrollStep);
    viewport()->setAutoFillBackground(false);
    setAcceptsFirst(true);
    setAccessibleRole(this, QAccessible::Tree);
    FocusRing::of(this);
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) { followFocus(now); });
}

BasicOutlineView::~BasicOutlineView()
{
    // The rows give up the focus later, in the base class's destructor.
    disconnect(qApp, nullptr, this, nullptr);
    if (m_rows.model())
        disconnect(m_rows.model(), nullptr, this, nullptr);
}

void BasicOutlineView::setModel(QAbstractItemModel* model, RowFactory makeRow)
{
    if (m_rows.model())
        disconnect(m_rows.model(), nullptr, this, nullptr);
    m_rows.setModel(model);
    // Has to be in place before reloadRows below, which may make rows at once.
    m_makeRow = std::move(makeRow);
    if (model) {
        connect(model, &QAbstractItemModel::modelReset, this, &BasicOutlineView::reloadRows);
        connect(model, &QAbstractItemModel::layoutChanged, this, &BasicOutlineView::reloadRows);
        connect(model, &QAbstractItemModel::rowsInserted, this, &BasicOutlineView::reloadRows);
        connect(model, &QAbstractItemModel::rowsRemoved, this, &BasicOutlineView::reloadRows);
        connect(model, &QAbstractItemModel::rowsMoved, this, &BasicOutlineView::reloadRows);
        connect(model, &QAbstractItemModel::dataChanged, this, [this](QModelIndex first, QModelIndex last) {
            for (int row = first.row(); row <= last.row(); ++row)
                reloadItem(first.sibling(row, 0));
        });
    }
    reloadRows();
}

void BasicOutlineView::setAcceptsFirst(bool accepts)
{
    setFocusPolicy(accepts ? Qt::TabFocus : Qt::NoFocus);
}

void BasicOutlineView::setBackgroundColor(DynamicColor color)
{
    m_backgroundColor = color;
    viewport()->update();
}

int BasicOutlineView::rowForView(const QWidget* view) const
{
    // isAncestorOf also holds for the row view itself, which has the focus when none of its
    // controls takes it.
    for (const auto& [item, rowView] : m_views.asKeyValueRange()) {
        if (rowView && rowView->isAncestorOf(view))
            return m_rows.find(item);
    }
    return -1;
}

int BasicOutlineView::rowWhere(const std::function<bool(const QModelIndex&)>& matches) const
{
    for (int row = 0; row < rowCount(); ++row) {
        if (matches(itemAtRow(row)))
            return row;
    }
    return -1;
}

BasicTableCellView* BasicOutlineView::viewAtRow(int row) const
{
    return m_views.value(itemAtRow(row));
}

void BasicOutlineView::reloadItem(const QModelIndex& item)
{
    // A row without a view needs nothing now: its view is made from the item when it comes into
    // sight.
    const BasicTableCellView* old = m_views.value(item);
    if (!old)
        return;
    const bool hadFocus = old->isAncestorOf(window()->focusWidget());
    // Remembered by position, since the controls themselves are replaced. If the new row can't
    // focus that one, its first control or the row itself gets the focus.
    const int control = old->currentResponder().value_or(0);
    discardView(item);
    BasicTableCellView* view = hadFocus ? ensureView(m_rows.find(item)) : nullptr;
    layOutRows();
    if (view && !view->focusResponderAt(control) && !view->focusFirstResponder())
        view->setFocus();
}

void BasicOutlineView::scrollToRow(int row)
{
    if (!itemAtRow(row).isValid())
        return;
    // Until it settles, since the rows that come into sight may differ from their estimates.
    QScrollBar* bar = verticalScrollBar();
    int before = 0;
    do {
        before = bar->value();
        const int lowest = m_rows.top(row + 1) - viewport()->height();
        // Scrolls no further than needed. With a viewport of 300 and a row from 500 to 540, a
        // position of 0 becomes 240 and one of 600 becomes 500. The outer min lets the row's top
        // win when the row is taller than the viewport.
        bar->setValue(std::min(std::max(before, lowest), m_rows.top(row)));
    } while (bar->value() != before);
}

void BasicOutlineView::expand(const QModelIndex& item)
{
    if (rowForItem(item) >= 0)
        setExpanded(item, true, false);
}

void BasicOutlineView::collapse(const QModelIndex& item)
{
    if (rowForItem(item) >= 0)
        setExpanded(item, false, false);
}

void BasicOutlineView::expandAll()
{
    setExpanded({}, true, true);
}

void BasicOutlineView::collapseAll()
{
    setExpanded({}, false, true);
}

void BasicOutlineView::expandAnimated(const QModelIndex& item, bool withChildren)
{
    slide(item, true, withChildren);
}

Job<> BasicOutlineView::collapseAnimated(QPersistentModelIndex item, bool withChildren)
{
    return slide(item, false, withChildren);
}

Job<> BasicOutlineView::toggleItem(QPersistentModelIndex item)
{
    // An item that is being collapsed still counts as expanded, so the collapse is completed
    // first; the toggle then opens the item again.
    finishSlide();
    if (isItemExpanded(item))
        co_await collapseAnimated(item);
    else
        expandAnimated(item);
}

void BasicOutlineView::setExpanded(const QModelIndex& item, bool expanded, bool withChildren)
{
    finishSlide();
    m_rows.setExpanded(item, expanded, withChildren);
    reloadRows();
    emit expansionChanged();
}

/// Grows or shrinks the room of the item's children, which stay expanded for as long as it lasts.
Job<> BasicOutlineView::slide(QPersistentModelIndex item, bool opening, bool withChildren)
{
    finishSlide();
    if (rowForItem(item) < 0 || !m_rows.isExpandable(item))
        co_return;
    // The item already has the wanted state, but its descendants may not, so the change is made
    // without an animation.
    if (isItemExpanded(item) == opening) {
        setExpanded(item, opening, withChildren);
        co_return;
    }

    // A later slide takes a new ticket, which tells the callback of this one that it is out of
    // date.
    const quint64 ticket = ++m_slideCount;
    m_slide = Slide{item, opening, withChildren, opening ? 0.0 : 1.0};
    // An opening expands the rows first and gives them no room yet; a collapse leaves them
    // expanded until finishSlide.
    if (opening) {
        m_rows.setExpanded(item, true, withChildren);
        m_rows.limitChildren(item, 0);
        reloadRows();
        emit expansionChanged();
    }
    const auto isCurrent = [this, ticket] { return m_slide && m_slideCount == ticket; };
    co_await animate(this, slideDuration, QEasingCurve::InOutQuad, [=, this](double progress) {
        if (!isCurrent())
            return;
        m_slide->openness = opening ? progress : 1 - progress;
        // The animation spans about what can be seen, so a long list doesn't rush past. With a
        // viewport of 600 scrolled to 1000 and children that start at 400, reach is 1000 + 600 -
        // 400 = 1200; of 5000 pixels of children, 600 then have room at half openness.
        const int reach = std::max(viewport()->height(), verticalScrollBar()->value() + viewport()->height()
                                                             - m_rows.top(rowForItem(item) + 1));
        m_rows.limitChildren(item, qRound(m_slide->openness * std::min(m_rows.childrenHeight(item), reach)));
        layOutRows();
        showExpansion(item, m_views.value(item));
    });
    if (isCurrent())
        finishSlide();
}

void BasicOutlineView::finishSlide()
{
    // Emptied first, since setExpanded below calls this method again.
    const auto slide = std::exchange(m_slide, std::nullopt);
    if (!slide)
        return;
    m_rows.limitChildren({}, 0);
    // The index of an item removed meanwhile is invalid, and setExpanded would take that for the
    // whole tree.
    if (!slide->opening && slide->item.isValid())
        setExpanded(slide->item, false, slide->withChildren);
    else
        reloadRows();
}

void BasicOutlineView::reloadRows()
{
    m_rows.rebuild();

    // A selection that was folded away passes to the item that hides it.
    const bool hadFocus = containsFocus();
    QModelIndex selected = m_selected;
    while (selected.isValid() && rowForItem(selected) < 0)
        selected = selected.parent();
    const bool selectionMoved = m_selected != selected;
    // Marked before the layout, which keeps the selected row's view even out of sight.
    markSelected(selected);

    layOutRows();
    for (const QPersistentModelIndex& item : m_views.keys())
        showExpansion(item, m_views.value(item));
    if (hadFocus && selectionMoved)
        focusSelectedRow();
}

void BasicOutlineView::layOutRows()
{
    // Setting the range or the value below comes back here through scrollContentsBy.
    if (m_isLayingOut)
        return;
    const QScopedValueRollback guard(m_isLayingOut, true);

    // Measuring changes the range, and so perhaps the position, which brings other rows into sight.
    QScrollBar* bar = verticalScrollBar();
    int measuredAt = 0;
    do {
        measuredAt = makeRowsInSight();
        bar->setPageStep(viewport()->height());
        bar->setRange(0, std::max(0, m_rows.top(rowCount()) - viewport()->height()));
        // The bar may clamp this: with rows 1100 high in a viewport of 300, 900 becomes 800, and
        // the rows in sight there have to be measured in turn.
        bar->setValue(measuredAt);
    } while (bar->value() != measuredAt);
    placeViews();
}

/// Gives the scroll position that keeps the rows steady although those above changed height.
int BasicOutlineView::makeRowsInSight()
{
    int position = verticalScrollBar()->value();
    for (int row = m_rows.rowAt(position);
         row < rowCount() && m_rows.top(row) < position + viewport()->height(); ++row) {
        const BasicTableCellView* view = m_rows.shownHeight(row) > 0 ? ensureView(row) : nullptr;
        if (!view)
            continue;
        const int height = heightOf(*view, viewport()->width());
        // A row cut off by the top edge keeps its lower end in place. With its top at 100 and the
        // position at 120, growing from 40 to 60 moves the position to 120 + 60 - 40 = 140, so 20
        // pixels stay in sight as before. This needs the old height, so setHeight comes after it.
        if (m_rows.top(row) < position)
            position = std::max(m_rows.top(row), position + height - m_rows.height(row));
        m_rows.setHeight(row, height);
    }
    return position;
}

void BasicOutlineView::placeViews()
{
    // keys() is a copy, so discardView can remove entries during the loop.
    for (const QPersistentModelIndex& item : m_views.keys()) {
        BasicTableCellView* view = m_views.value(item);
        const int row = m_rows.find(item);
        if (row < 0 || !view) {
            discardView(item);
            continue;
        }
        const QRect shown(0, m_rows.top(row) - verticalScrollBar()->value(), viewport()->width(),
                          m_rows.shownHeight(row));
        // The selected row stays alive out of sight because it may hold the focus.
        if (!shown.intersects(viewport()->rect()) && item != m_selected) {
            discardView(item);
            continue;
        }
        // Full height even during a slide: the mask cuts the row off instead of squeezing its
        // contents. With 15 of 40 pixels shown, the mask runs from y = -1 to 14.
        view->setGeometry(shown.x(), shown.y(), shown.width(), m_rows.height(row));
        // An empty mask would mean none, so a row with no room is masked to a point outside it.
        view->setMask(shown.height() == view->height() ? QRegion()
                                                       : QRegion(0, -1, shown.width(), shown.height() + 1));
        view->show();
    }
}

BasicTableCellView* BasicOutlineView::ensureView(int row)
{
    const QModelIndex item = itemAtRow(row);
    if (BasicTableCellView* existing = m_views.value(item); existing || !item.isValid())
        return existing;
    BasicTableCellView* view = m_makeRow(item);
    if (!view)
        return nullptr;
    view->setParent(viewport());
    // Styled before it is measured, which happens before it is first shown.
    view->ensurePolished();
    m_views.insert(item, view);

    // The list, not Qt's focus chain, leads Tab through a row.
    for (QWidget* control : view->findChildren<QWidget*>() + QWidgetList{view}) {
        // Tab now skips the control, but a click or setFocus still reaches it.
        if (control->focusPolicy() & Qt::TabFocus)
            control->setFocusPolicy(Qt::ClickFocus);
    }
    setAccessibleRole(view, QAccessible::TreeItem);
    showSelection(view, m_selected == item);
    showExpansion(item, view);
    return view;
}

void BasicOutlineView::discardView(const QPersistentModelIndex& item)
{
    BasicTableCellView* view = m_views.take(item);
    if (!view)
        return;
    // Hiding the focused widget would make Qt pass the focus on to another one, so the list takes
    // it first.
    if (view->isAncestorOf(window()->focusWidget()))
        holdFocus();
    view->hide();
    view->deleteLater(); // one of its buttons may be the caller
}

void BasicOutlineView::showExpansion(const QModelIndex& item, BasicTableCellView* view) const
{
    if (!view || !m_rows.isExpandable(item))
        return;
    // During a collapse m_rows still has the item as expanded, so the direction of the slide
    // decides. Halfway through, the button stands at half its expanded angle.
    const bool isSliding = m_slide && m_slide->item == item;
    const bool expanded = isSliding ? m_slide->opening : isItemExpanded(item);
    setAccessibleExpanded(view, expanded);
    if (auto* chapter = dynamic_cast<BasicOutlineChapterProtocol*>(view))
        chapter->setDisclosureExpanded(expanded);
    if (auto* button = view->findChild<DisclosureButton*>(); button && button->isVisibleTo(view)) {
        button->setOn(expanded);
        button->setAngle(DisclosureButton::expandedAngle * (isSliding ? m_slide->openness : expanded));
    }
}

bool BasicOutlineView::viewportEvent(QEvent* event)
{
    if (event->type() == QEvent::LayoutRequest) // a row wants another height
        layOutRows();
    return QAbstractScrollArea::viewportEvent(event);
}

void BasicOutlineView::paintEvent(QPaintEvent* event)
{
    QPainter(viewport()).fillRect(event->rect(), m_backgroundColor.resolved());
}

void BasicOutlineView::resizeEvent(QResizeEvent*)
{
    layOutRows();
}

void BasicOutlineView::scrollContentsBy(int, int)
{
    // No pixels are shifted here; the layout moves the row views and makes those that come into
    // sight.
    layOutRows();
}

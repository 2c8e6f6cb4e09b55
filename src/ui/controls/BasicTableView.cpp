/*
 * Keeps a scrolling list in which row views are made on demand and dropped when out of sight.
 * reload() replaces the items and forgets the heights; layOutRows() then makes, measures, drops
 * and places rows, and does so again after scrolling, resizing, showing or a changed row. Measured
 * heights feed m_tops, from which hit testing, scrolling and the total height are read. Selection
 * and focus drive each other: focus arriving in a row marks it selected, and selectRow() scrolls
 * to a row, makes it and focuses it.
 */
#include "ui/controls/BasicTableView.h"

#include "core/Colors.h"
#include "ui/controls/Accessibility.h"
#include "ui/controls/BasicTableCellView.h"
#include "ui/controls/CountedClick.h"
#include "ui/controls/KeyCapture.h"
#include "ui/controls/Spacing.h"

#include <QApplication>
#include <QKeyEvent>
#include <QScopedValueRollback>
#include <QScrollBar>

namespace {

constexpr std::chrono::seconds secondReportDelay{1};
constexpr int unmeasured = -1;

// The minimum wins over the maximum, and no row is lower than 1, so the tops keep rising and
// rowAt() can tell rows apart. A hint of 50 with a maximum of 40 gives 40.
int heightAtWidth(const QWidget* view, int width)
{
    if (!view)
        return Metrics::controlHeight;
    const int wanted = view->hasHeightForWidth() ? view->heightForWidth(width) : view->sizeHint().height();
    // A view with neither a layout nor a size of its own still gets a row.
    const int height = wanted < 0 ? Metrics::controlHeight : wanted;
    return std::max({1, view->minimumHeight(), std::min(height, view->maximumHeight())});
}

void discard(QWidget* view)
{
    if (!view)
        return;
    view->hide();
    view->deleteLater(); // its own button may be what reloads the list
}

bool isTabStop(const QWidget* widget)
{
    return widget->focusPolicy() & Qt::TabFocus && !widget->focusProxy() && widget->isEnabled();
}

/// What Tab stops at in a row, in order.
QList<QWidget*> tabStopsIn(QWidget* row)
{
    QList<QWidget*> stops;
    QWidget* widget = row;
    do {
        // The focus chain is a ring through the whole window, so widgets outside the row are
        // passed over. Visibility is judged relative to the row, so its controls count even while
        // the list is hidden.
        if (isTabStop(widget) && (widget == row || (row->isAncestorOf(widget) && widget->isVisibleTo(row))))
            stops << widget;
        widget = widget->nextInFocusChain();
    } while (widget != row);
    return stops;
}

} // namespace

BasicTableView::BasicTableView(QWidget* parent) : BasicScrollView(parent)
{
    // measureRows() sizes the document itself.
    setWidgetResizable(false);
    setDocumentView(new QWidget);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setBackgroundColor(Colors::PaletteAllOnes);
    setAccessibleRole(this, QAccessible::List);

    // The rows lie between these two in the tab order, so Shift+Tab too arrives at the list and not in a row.
    widget()->setFocusPolicy(Qt::TabFocus);
    setTabOrder(this, widget());

    connect(new KeyCapture(this, KeyCapture::Activation), &KeyCapture::released, this, [this] {
        if (BasicTableCellView* cell = cellAt(m_selectedRow))
            cell->takeAction();
    });
    // Focus that goes elsewhere gives -1 and leaves the selection standing, so that the list can
    // be entered there again.
    m_followingFocus = connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* focused) {
        if (const int row = rowContaining(focused); row >= 0)
            markSelected(row);
    });
}

BasicTableView::~BasicTableView()
{
    // The rows outlive the members, and may give up the focus as they go.
    disconnect(m_followingFocus);
}

void BasicTableView::reload(std::vector<std::any> items)
{
    // Comes first, while the selected cell can still be found and told.
    resetCurrentCell();
    // Otherwise Qt would send the focus to whatever follows the list.
    if (widget()->isAncestorOf(window()->focusWidget()))
        setFocus(Qt::NoFocusReason);
    // The map is emptied before any view is hidden, because the focus handler reads it.
    for (const auto& [row, view] : std::exchange(m_views, {}))
        discard(view);
    m_items = std::move(items);
    m_heights.assign(m_items.size(), unmeasured);

    {
        // layOutRows() would otherwise report a changed height as well, and the update would be
        // announced twice.
        const QSignalBlocker reportedBelow(this);
        layOutRows();
    }
    // The height is read when the timer fires, so it includes rows measured since.
    m_secondReport.start(secondReportDelay, [this] { emit resized(fittingHeight()); });
    emit resized(fittingHeight());
}

void BasicTableView::layOutRows()
{
    // Sizing the document can move the scroll bar, and scrolling calls this method again.
    if (m_isLayingOut)
        return;
    const int heightBefore = fittingHeight();
    {
        const QScopedValueRollback guard(m_isLayingOut, true);
        // Unmeasured rows borrow the height of row 0, so that one must be measured before any
        // other.
        if (m_views.empty() && rowCount() > 0 && m_heights[0] == unmeasured)
            makeRow(0);
        measureRows();

        // Measuring a new row moves the others, and so changes which are in sight.
        int first = 0;
        int last = 0;
        // With a viewport of 100 and a first row of 20, rows 0 to 5 are made. If rows 1 to 5 turn
        // out 50 high, the tops become 0, 20, 70, 120, and the second pass ends at row 2; rows 3
        // to 5 may then be dropped.
        do {
            const int top = verticalScrollBar()->value();
            first = std::max(0, rowAt(top));
            last = rowAt(top + viewport()->height());
            for (int row = first; row <= last; ++row)
                makeRow(row);
        } while (measureRows());
        dropRowsOutside(first, last);

        for (const auto& [row, view] : m_views) {
            if (view)
                view->setGeometry(rectOfRow(row));
        }
    }
    // The size hint depends on this height, so the parent layout has to ask again.
    if (fittingHeight() != heightBefore) {
        updateGeometry();
        emit resized(fittingHeight());
    }
}

/// Says whether any row has moved.
bool BasicTableView::measureRows()
{
    bool changed = m_tops.size() != m_heights.size() + 1;
    for (const auto& [row, view] : m_views) {
        const int height = heightAtWidth(view, viewport()->width());
        // The exchange runs even when changed is already true, so each made row's height is
        // stored.
        changed |= std::exchange(m_heights[row], height) != height;
    }
    // The leading 0 stays. Heights of 20, 50, -1, -1 give tops of 0, 20, 70, 90, 110.
    if (changed) {
        m_tops.resize(1);
        for (const int height : m_heights)
            m_tops.push_back(m_tops.back() + (height == unmeasured ? m_heights[0] : height));
    }
    widget()->resize(viewport()->width(), fittingHeight());
    return changed;
}

// Only views go; their heights stay in m_heights, so the remaining rows keep their places.
void BasicTableView::dropRowsOutside(int first, int last)
{
    // Hiding the focused row would send the focus on, and the list after it.
    const int focusedRow = rowContaining(window()->focusWidget());
    std::erase_if(m_views, [&](const auto& entry) {
        const auto& [row, view] = entry;
        const bool stays = (row >= first && row <= last) || row == m_selectedRow || row == focusedRow;
        if (!stays)
            discard(view);
        return !stays;
    });
}

QWidget* BasicTableView::makeRow(int row)
{
    if (m_views.contains(row))
        return m_views[row];
    // A null view is stored too, which spares asking the factory on each layout and gives the row
    // the standard height.
    QWidget* view = m_viewForRow ? m_viewForRow(row, m_items[row]) : nullptr;
    // The map is sorted by row, so this is the nearest existing entry further down.
    const auto following = std::next(m_views.emplace(row, view).first);
    if (!view)
        return nullptr;

    view->setParent(widget());
    // Screen readers take the rows in stacking order.
    if (following != m_views.end() && following->second)
        view->stackUnder(following->second);
    if (auto* cell = qobject_cast<BasicTableCellView*>(view)) {
        if (accessibleRole(cell) == QAccessible::Client)
            setAccessibleRole(cell, QAccessible::ListItem);
        // The row is looked up at the click, since a discarded cell lives on until deleteLater()
        // takes effect and then belongs to no row.
        connect(&cell->countedClick(), &CountedClick::pending, this, [this, cell] {
            if (const int clicked = rowContaining(cell); clicked >= 0)
                selectRow(clicked);
        });
    }
    view->show();

    // Qt puts new widgets at the end of the window's tab order.
    QWidget* previous = this;
    // Stops A and B end up as list, A, B, and then whatever followed the list before.
    for (QWidget* stop : tabStopsIn(view))
        setTabOrder(std::exchange(previous, stop), stop);
    return view;
}

// With tops of 0, 20, 70, 90, a y of 19 gives row 0, 20 gives row 1 and 500 gives the last row, 2.
// An empty list or a negative y gives -1.
int BasicTableView::rowAt(int y) const
{
    return std::min(int(std::ranges::upper_bound(m_tops, y) - m_tops.begin()), rowCount()) - 1;
}

int BasicTableView::rowContaining(const QWidget* widget) const
{
    for (const auto& [row, view] : m_views) {
        if (view && view->isAncestorOf(widget))
            return row;
    }
    return -1;
}

QRect BasicTableView::rectOfRow(int row) const
{
    if (row < 0 || row >= rowCount())
        return {};
    // The extra entry at the end of m_tops makes row + 1 valid for the last row too.
    return {0, m_tops[row], widget()->width(), m_tops[row + 1] - m_tops[row]};
}

QWidget* BasicTableView::viewAtRow(int row) const
{
    const auto found = m_views.find(row);
    return found == m_views.end() ? nullptr : found->second.data();
}

BasicTableCellView* BasicTableView::cellAt(int row) const
{
    return qobject_cast<BasicTableCellView*>(viewAtRow(row));
}

// Moves no further than needed. In a viewport of 100 at value 0, a row from 120 to 150 scrolls to
// 50; from value 200 it scrolls back to 120. A row higher than the viewport shows its top. A
// missing row has an empty rectangle, which ends the loop before it starts.
void BasicTableView::scrollRowToVisible(int row)
{
    // The rows that come into sight may be higher than was assumed, which moves this one again.
    for (QRect place; place != rectOfRow(row);) {
        place = rectOfRow(row);
        const int showingItsBottom =
            std::max(verticalScrollBar()->value(), place.bottom() + 1 - viewport()->height());
        verticalScrollBar()->setValue(std::min(place.top(), showingItsBottom));
    }
}

void BasicTableView::markSelected(int row)
{
    if (row == m_selectedRow)
        return;
    // The new row is stored before the old cell is told, so a nested call for the same row returns
    // at once.
    if (BasicTableCellView* cell = cellAt(std::exchange(m_selectedRow, row))) {
        cell->clearCurrentResponder();
        cell->isSelected.set(false);
        setAccessibleSelected(cell, false);
    }
    if (BasicTableCellView* cell = cellAt(row)) {
        cell->isSelected.set(true);
        setAccessibleSelected(cell, true);
    }
    emit selectionChanged(row);
}

void BasicTableView::resetCurrentCell()
{
    markSelected(-1);
}

BasicTableCellView* BasicTableView::selectRow(int row, bool focusFirstItem)
{
    if (row < 0 || row >= rowCount()) {
        resetCurrentCell();
        return nullptr;
    }
    // The order matters: markSelected() can only mark a cell that exists, and layOutRows() spares
    // the selected row, so the row is made, then marked, then placed.
    scrollRowToVisible(row);
    makeRow(row);
    markSelected(row);
    layOutRows();

    BasicTableCellView* cell = cellAt(row);
    const bool focusedItem =
        cell && (focusFirstItem ? cell->focusFirstResponder() : cell->focusCurrentResponder());
    // With no control to focus, the cell takes the focus, or the list if the row is no cell.
    // NoFocusReason keeps focusInEvent() from selecting again.
    if (!focusedItem)
        (cell ? static_cast<QWidget*>(cell) : this)->setFocus(Qt::NoFocusReason);
    return cell;
}

void BasicTableView::focusFirstRow()
{
    BasicTableCellView* cell = selectRow(0);
    if (cell && !cell->currentResponder() && rowCount() > 1)
        selectRow(1);
}

bool BasicTableView::restoreSelection()
{
    BasicTableCellView* cell = cellAt(m_selectedRow);
    if (!cell)
        return false;
    if (cell->focusNextResponder(true))
        return true;
    cell->clearCurrentResponder();
    return false;
}

QSize BasicTableView::sizeHint() const
{
    return {BasicScrollView::sizeHint().width(), fittingHeight() + 2 * frameWidth()};
}

bool BasicTableView::eventFilter(QObject* watched, QEvent* event)
{
    // The document has no layout, so a row whose size hint changes makes Qt post this event to it.
    if (watched == widget() && event->type() == QEvent::LayoutRequest)
        layOutRows();
    // Shift+Tab from behind the list lands on the document, which hands the focus to the list.
    if (watched == widget() && event->type() == QEvent::FocusIn)
        setFocus(Qt::BacktabFocusReason);
    return BasicScrollView::eventFilter(watched, event);
}

void BasicTableView::resizeEvent(QResizeEvent* event)
{
    BasicScrollView::resizeEvent(event);
    layOutRows();
}

void BasicTableView::showEvent(QShowEvent* event)
{
    BasicScrollView::showEvent(event);
    layOutRows();
}

void BasicTableView::scrollContentsBy(int dx, int dy)
{
    BasicScrollView::scrollContentsBy(dx, dy);
    layOutRows();
}

void BasicTableView::keyPressEvent(QKeyEvent* event)
{
    // The clamping below needs at least one row. With none selected, both Up and Down then choose
    // row 0.
    if (rowCount() == 0)
        return BasicScrollView::keyPressEvent(event);
    switch (event->key()) {
    case Qt::Key_Up:
        selectRow(std::max(m_selectedRow - 1, 0));
        break;
    case Qt::Key_Down:
        selectRow(std::min(m_selectedRow + 1, rowCount() - 1));
        break;
    case Qt::Key_Home:
        selectRow(0);
        break;
    case Qt::Key_End:
        selectRow(rowCount() - 1);
        break;
    default:
        BasicScrollView::keyPressEvent(event);
    }
}

void BasicTableView::focusInEvent(QFocusEvent* event)
{
    BasicScrollView::focusInEvent(event);
    // The list focuses itself without a reason, and a window that becomes active again should not
    // move the selection.
    if (event->reason() == Qt::NoFocusReason || event->reason() == Qt::ActiveWindowFocusReason)
        return;
    if (m_entersAtFirstRow || m_selectedRow < 0)
        focusFirstRow();
    else
        selectRow(m_selectedRow, false);
}

/// Tab goes through the selected row's controls and then out of the list, however many rows it has.
bool BasicTableView::focusNextPrevChild(bool next)
{
    const Qt::FocusReason reason = next ? Qt::TabFocusReason : Qt::BacktabFocusReason;
    if (QWidget* row = viewAtRow(rowContaining(focusWidget()))) {
        const QList<QWidget*> stops = tabStopsIn(row);
        // value() gives null past either end. With two stops and the focus on the second, Tab asks
        // for index 2 and goes on to the search below.
        if (QWidget* stop = stops.value(stops.indexOf(focusWidget()) + (next ? 1 : -1))) {
            stop->setFocus(reason);
            return true;
        }
    }
    // Walks the ring once, skipping everything inside the list, and gives up when it is back at
    // the start.
    for (QWidget* other = this;
         (other = next ? other->nextInFocusChain() : other->previousInFocusChain()) != this;) {
        if (isTabStop(other) && other->isVisible() && !isAncestorOf(other)) {
            other->setFocus(reason);
            return true;
        }
    }
    return false;
}

// How a list's selection, the focus and the keyboard work together.

#include "platform/Timer.h"
#include "ui/lists/BasicTableCellView.h"
#include "ui/lists/RowListView.h"
#include "ui/support/Accessibility.h"

#include <QApplication>
#include <QKeyEvent>
#include <QScopedValueRollback>
#include <QScrollBar>

BasicTableCellView* RowListView::focusRow(int row, Control control)
{
    if (!m_rows.item(row).isValid())
        return nullptr;
    // Selecting comes first, since `placeViews` keeps the selected row's view even out of sight.
    // Listeners to `selectionChanged` may alter the rows, so from here on the row number is looked
    // up again.
    markSelected(m_rows.item(row));

    // Guarded, because the layout may discard a stale view and make another.
    const QPointer view = ensureView(selectedRow());
    layOutRows();
    scrollToRow(selectedRow());
    if (view && !(control == Control::First ? view->focusFirstResponder() : view->focusCurrentResponder()))
        view->setFocus();
    return view;
}

void RowListView::clearSelectionFocus()
{
    if (QWidget* focused = window()->focusWidget(); viewport()->isAncestorOf(focused))
        focused->clearFocus();
    markSelected({});
}

void RowListView::markSelected(const QModelIndex& item)
{
    // Focusing a control leads back here through `followFocus`; this ends the round without a
    // second signal.
    if (m_selected == item)
        return;
    showSelection(viewOf(m_selected), false);
    m_selected = item;
    showSelection(viewOf(m_selected), true);
    emit selectionChanged(selectedRow());
}

void RowListView::showSelection(BasicTableCellView* view, bool selected)
{
    // The selected row may have no view yet; `ensureView` applies the selection when it makes one.
    if (!view)
        return;
    if (!selected)
        view->clearCurrentResponder();
    view->isSelected.set(selected);
    setAccessibleSelected(view, selected);
}

void RowListView::followFocus(QWidget* focused)
{
    // Focus that goes outside the rows leaves the selection as it was.
    const int row = viewport()->isAncestorOf(focused) ? rowForView(focused) : -1;
    if (row < 0)
        return;
    markSelected(m_rows.item(row));

    // A row that is taller than the list shows the control that has the focus. Scrolling under a held mouse
    // button would take it away from the pointer.
    if (viewAtRow(row)->height() > viewport()->height() && !QApplication::mouseButtons()) {
        const int top = focused->mapTo(viewport(), QPoint()).y();
        // In a list 300 high, a control 20 high at 350 scrolls down by 70, and one at -30 scrolls
        // up by 30. One taller than the list is never scrolled past its top.
        const int below = std::max(0, top + focused->height() - viewport()->height());
        verticalScrollBar()->setValue(verticalScrollBar()->value() + std::min(top, below));
    }
}

/// Takes the focus without handing it to a row.
void RowListView::holdFocus()
{
    // While this is set, `focusInEvent` stops before `enterRows`, which would move the focus into
    // a row again.
    const QScopedValueRollback guard(m_isHoldingFocus, true);
    setFocus();
}

void RowListView::keyPressEvent(QKeyEvent* event)
{
    if (event->modifiers() & ~Qt::KeypadModifier)
        return event->ignore();

    // Without a selection, paging starts from row 0, while Down goes to row 0 itself, as -1 + 1.
    const int row = std::max(0, selectedRow());
    const int page = viewport()->height();
    switch (event->key()) {
    case Qt::Key_Up:
        focusRow(std::max(0, selectedRow() - 1));
        break;
    case Qt::Key_Down:
        focusRow(selectedRow() + 1);
        break;
    case Qt::Key_Home:
        focusRow(0);
        break;
    case Qt::Key_End:
        focusRow(rowCount() - 1);
        break;
    case Qt::Key_PageUp:
        // From row 5 of rows 40 high, a page of 120 leads to `rowAt(80)`, row 2. The bound of `row
        // - 1` makes sure that a row taller than the page is still left.
        focusRow(std::max(0, std::min(row - 1, m_rows.rowAt(m_rows.top(row) - page))));
        break;
    case Qt::Key_PageDown:
        // `rowAt` gives `rowCount()` below the last row, hence the upper bound. In an empty list
        // that makes -1, which `focusRow` turns down.
        focusRow(std::min(rowCount() - 1, std::max(row + 1, m_rows.rowAt(m_rows.top(row) + page))));
        break;
    default:
        QAbstractScrollArea::keyPressEvent(event);
    }
}

void RowListView::focusInEvent(QFocusEvent* event)
{
    QAbstractScrollArea::focusInEvent(event);
    if (m_isHoldingFocus)
        return;
    enterRows();

    // Qt is about to tell screen readers that the list has the focus, though a row has it by now.
    callSoon(this, [this] {
        // Looked up when the call runs, as the focus may have moved on since.
        if (QWidget* focused = window()->focusWidget(); viewport()->isAncestorOf(focused)) {
            QAccessibleEvent report(focused, QAccessible::Focus);
            QAccessible::updateAccessibility(&report);
        }
    });
}

bool RowListView::focusNextPrevChild(bool next)
{
    BasicTableCellView* view = viewOf(m_selected);
    if (view && view->isAncestorOf(window()->focusWidget())) {
        if (next ? view->focusNextResponder() : view->focusPreviousResponder())
            return true;
        // The row has no further control in this direction. The list takes the focus itself, so
        // that the base class moves on from the list and not from a control inside it.
        holdFocus();
    }
    return QAbstractScrollArea::focusNextPrevChild(next);
}

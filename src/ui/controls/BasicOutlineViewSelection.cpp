// How the outline's selection, the focus and the keyboard work together.

#include "ui/controls/Accessibility.h"
#include "ui/controls/BasicOutlineView.h"
#include "ui/controls/BasicTableCellView.h"

#include <QKeyEvent>
#include <QScopedValueRollback>

bool BasicOutlineView::selectRow(int row)
{
    if (!itemAtRow(row).isValid())
        return false;
    markSelected(itemAtRow(row));
    return focusSelectedRow();
}

bool BasicOutlineView::focusSelectedRow()
{
    const int row = selectedRow();
    // Made even when the row is out of sight, so that there is something to focus; placeViews
    // keeps it because it is selected.
    const QPointer view = ensureView(row);
    if (!view)
        return false;
    // Gives a new view its geometry and measured height before the scrolling relies on them.
    layOutRows();
    scrollToRow(row);
    if (!view->focusFirstResponder())
        view->setFocus();
    return true;
}

void BasicOutlineView::clearSelectionFocus()
{
    if (QWidget* focused = window()->focusWidget(); viewport()->isAncestorOf(focused))
        focused->clearFocus();
    markSelected({});
}

void BasicOutlineView::markSelected(const QModelIndex& item)
{
    if (m_selected == item)
        return;
    showSelection(m_views.value(m_selected), false);
    m_selected = item;
    showSelection(m_views.value(m_selected), true);
}

void BasicOutlineView::showSelection(BasicTableCellView* view, bool selected)
{
    if (!view)
        return;
    view->isSelected.set(selected);
    setAccessibleSelected(view, selected);
}

void BasicOutlineView::followFocus(QWidget* focused)
{
    // A click into a control thus selects its row. Focus on the list itself or outside it leaves
    // the selection as it is.
    if (const int row = viewport()->isAncestorOf(focused) ? rowForView(focused) : -1; row >= 0)
        markSelected(itemAtRow(row));
}

bool BasicOutlineView::containsFocus() const
{
    return isAncestorOf(window()->focusWidget());
}

/// Takes the focus without handing it to a row.
void BasicOutlineView::holdFocus()
{
    // focusInEvent reads this flag and would otherwise select a row at once.
    const QScopedValueRollback guard(m_isHoldingFocus, true);
    setFocus();
}

void BasicOutlineView::keyPressEvent(QKeyEvent* event)
{
    // Arrows on the keypad, and on macOS the ordinary ones too, carry this modifier.
    if (event->modifiers() & ~Qt::KeypadModifier)
        return event->ignore();
    const int row = selectedRow();
    switch (event->key()) {
    case Qt::Key_Up:
    case Qt::Key_Down:
        // Without a selection row is -1, so both keys go to row 0. Down on the last row asks for a
        // row that doesn't exist, which selectRow turns down.
        selectRow(std::max(0, event->key() == Qt::Key_Up ? row - 1 : row + 1));
        break;
    case Qt::Key_Home:
    case Qt::Key_End:
        selectRow(event->key() == Qt::Key_Home ? 0 : rowCount() - 1);
        break;
    case Qt::Key_Left:
    case Qt::Key_Right:
        // Right opens and Left closes; in a right-to-left layout it is the other way round.
        slide(m_selected, (event->key() == Qt::Key_Right) != isRightToLeft(), false);
        break;
    default:
        QAbstractScrollArea::keyPressEvent(event);
    }
}

void BasicOutlineView::focusInEvent(QFocusEvent* event)
{
    QAbstractScrollArea::focusInEvent(event);
    // Entering the list returns to the selected row or, without one, goes to the first.
    if (!m_isHoldingFocus)
        selectRow(std::max(selectedRow(), 0));
}

bool BasicOutlineView::focusNextPrevChild(bool next)
{
    BasicTableCellView* view = m_views.value(m_selected);
    if (view && view->isAncestorOf(window()->focusWidget())) {
        if (next ? view->focusNextResponder() : view->focusPreviousResponder())
            return true;
        // When the row has no further control, the search for the next Tab stop has to start from
        // the list itself, since the controls in the rows are not Tab stops.
        holdFocus();
    }
    return QAbstractScrollArea::focusNextPrevChild(next);
}

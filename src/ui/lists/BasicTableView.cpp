#include "ui/lists/BasicTableView.h"

#include "ui/lists/BasicTableCellView.h"
#include "ui/support/Accessibility.h"
#include "ui/support/CountedClick.h"

#include <QStringListModel>

namespace {

constexpr std::chrono::seconds secondReportDelay{1};

} // namespace

BasicTableView::BasicTableView(QWidget* parent) : RowListView(parent), m_blankRows(new QStringListModel(this))
{
    setAccessibleRole(this, QAccessible::List);
    setModel(m_blankRows, [this](const QModelIndex& item) { return makeRow(item.row()); });
    connect(this, &RowListView::resized, this, &QWidget::updateGeometry);
}

void BasicTableView::reload(std::vector<std::any> items)
{
    resetCurrentCell();
    m_items = std::move(items);
    {
        const QSignalBlocker reportedBelow(this);
        m_blankRows->setStringList(QStringList(std::ssize(m_items)));
        if (rowCount() > 0)
            rows().setEstimatedHeight(rows().height(0));
        layOutRows();
    }
    m_secondReport.start(secondReportDelay, [this] { emit resized(fittingHeight()); });
    emit resized(fittingHeight());
}

BasicTableCellView* BasicTableView::makeRow(int row)
{
    BasicTableCellView* cell = m_viewForRow ? m_viewForRow(row, m_items[row]) : nullptr;
    if (cell)
        connect(&cell->countedClick(), &CountedClick::pending, this,
                [this, cell] { focusRow(rowForView(cell)); });
    return cell;
}

void BasicTableView::decorateRow(const QModelIndex&, BasicTableCellView* view) const
{
    if (accessibleRole(view) == QAccessible::Client)
        setAccessibleRole(view, QAccessible::ListItem);
}

BasicTableCellView* BasicTableView::selectRow(int row, bool focusFirstItem)
{
    if (row < 0 || row >= rowCount())
        resetCurrentCell();
    return focusRow(row, focusFirstItem ? Control::First : Control::Current);
}

void BasicTableView::focusFirstRow()
{
    if (const BasicTableCellView* cell = focusRow(0); cell && !cell->currentResponder())
        focusRow(1);
}

bool BasicTableView::restoreSelection()
{
    BasicTableCellView* cell = viewAtRow(selectedRow());
    if (!cell)
        return false;
    if (cell->focusNextResponder(true))
        return true;
    cell->clearCurrentResponder();
    return false;
}

void BasicTableView::enterRows()
{
    if (m_entersAtFirstRow || selectedRow() < 0)
        focusFirstRow();
    else
        focusRow(selectedRow(), Control::Current);
}

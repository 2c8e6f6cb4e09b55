/*
 * Shows a flat list through a keyed model. `install` joins the model to the rows, and has to come
 * before content is updated, since `reload` runs a change on that model. After each change the
 * table reports its fitting height through `resized`, which also makes layouts ask for the size
 * hint again.
 */
#include "ui/lists/BasicTableView.h"

#include "ui/lists/BasicTableCellView.h"
#include "ui/support/Accessibility.h"
#include "ui/support/CountedClick.h"

namespace {

constexpr std::chrono::seconds secondReportDelay{1};

} // namespace

BasicTableView::BasicTableView(QWidget* parent) : RowListView(parent)
{
    setAccessibleRole(this, QAccessible::List);
    connect(this, &RowListView::resized, this, &QWidget::updateGeometry);
}

void BasicTableView::install(KeyedModelBase* model, const RowFactory& makeRow)
{
    setModel(model, [this, makeRow](const QModelIndex& item) {
        BasicTableCellView* cell = makeRow(item);
        // The row is looked up when the click comes, since the cell may have moved by then.
        if (cell)
            connect(&cell->countedClick(), &CountedClick::pending, this,
                    [this, cell] { focusRow(rowForView(cell)); });
        return cell;
    });
    // The old model goes only after the list has been given the new one.
    delete std::exchange(m_model, model);
}

void BasicTableView::reload(const std::function<void()>& change)
{
    {
        // Holds back the signals sent during the change and the layout, so that listeners get the
        // one report below, with the final height.
        const QSignalBlocker reportedBelow(this);
        const bool wasEmpty = rowCount() == 0;
        change();
        // The first row to arrive serves as the estimate for the height of the others.
        if (wasEmpty && rowCount() > 0)
            rows().setEstimatedHeight(rows().height(0));
        layOutRows();
    }
    // The height is worked out afresh when the timer fires, not carried over from now.
    m_secondReport.start(secondReportDelay, [this] { emit resized(fittingHeight()); });
    emit resized(fittingHeight());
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
    // A row without a current control after being focused has none that can take the focus, so the
    // second row is tried.
    if (const BasicTableCellView* cell = focusRow(0); cell && !cell->currentResponder())
        focusRow(1);
}

void BasicTableView::enterRows()
{
    if (selectedRow() < 0)
        focusFirstRow();
    else
        focusRow(selectedRow(), Control::Current);
}

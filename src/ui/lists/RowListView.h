#pragma once

#include "core/DynamicColor.h"
#include "ui/lists/OutlineRows.h"

#include <QAbstractScrollArea>

class BasicTableCellView;

/// What tables and outlines share: a model shown as rows that are widgets with controls in them. Only
/// the rows in sight, the selected one and those being edited exist, so a row must take all its state from
/// its item. Over a `KeyedModel`, focus, selection and scroll place hold through every update.
///
/// It is one Tab stop. Selection and focus move together: Up, Down, the Page keys, Home and End change the
/// row, and Tab goes through its controls and then leaves the list.
class RowListView : public QAbstractScrollArea
{
    Q_OBJECT

public:
    /// Makes and fills the view of an item. Its height comes from `heightForWidth` or `sizeHint`.
    using RowFactory = std::function<BasicTableCellView*(const QModelIndex& item)>;

    ~RowListView() override;

    void setAcceptsFirst(bool accepts);
    void setBackgroundColor(DynamicColor color);

    /// Rows count the items that are not inside a collapsed one. Lookups give -1 for none.
    int rowCount() const { return m_rows.count(); }
    int rowForView(const QWidget* view) const;

    /// Null unless the row is in sight, selected or being edited.
    BasicTableCellView* viewAtRow(int row) const { return viewOf(m_rows.item(row)); }

    /// Of all rows; an estimate for those that have not been made yet.
    int fittingHeight() const { return m_rows.top(rowCount()); }

    void scrollToRow(int row);
    void scrollToRowOfView(const QWidget* view) { scrollToRow(rowForView(view)); }

    int selectedRow() const { return m_rows.find(m_selected); }
    bool focusSelectedRow() { return focusRow(selectedRow()) != nullptr; }
    void clearSelectionFocus();

signals:
    /// The rows' total height has changed.
    void resized(int fittingHeight);
    void selectionChanged(int row);

protected:
    enum class Control { First, Current };

    explicit RowListView(QWidget* parent);

    void setModel(QAbstractItemModel* model, RowFactory makeRow);
    OutlineRows& rows() { return m_rows; }
    const OutlineRows& rows() const { return m_rows; }
    BasicTableCellView* viewOf(const QModelIndex& item) const;

    /// Reads the model's structure again. The items that stay keep their views.
    void reloadRows();
    /// Brings the item's view up to date, as the model's `dataChanged` does.
    void reloadItem(const QModelIndex& item);
    void layOutRows();

    /// Selects the row, scrolls to it and focuses one of its controls. Null if there is no such row.
    BasicTableCellView* focusRow(int row, Control control = Control::First);
    void markSelected(const QModelIndex& item);

    /// Called for a new view, and for every view after the rows were reloaded.
    virtual void decorateRow(const QModelIndex& item, BasicTableCellView* view) const = 0;
    /// The focus has arrived at the list, which hands it to a row.
    virtual void enterRows() { focusRow(std::max(selectedRow(), 0)); }

    bool viewportEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    bool focusNextPrevChild(bool next) override;

private:
    struct RowView
    {
        QPersistentModelIndex item;
        QPointer<BasicTableCellView> view;
        bool isStale = false; ///< Its item has changed, and it is to be made afresh.
    };

    void scheduleReload();
    void holdScrollPlace();
    void remakeStaleViews();
    int makeRowsInSight();
    void placeViews();
    BasicTableCellView* ensureView(int row);
    void insertInOrder(int row, BasicTableCellView* view);
    void discardView(BasicTableCellView* view);

    static void showSelection(BasicTableCellView* view, bool selected);
    void followFocus(QWidget* focused);
    void holdFocus();

    OutlineRows m_rows;
    RowFactory m_makeRow;
    QList<RowView> m_views; ///< No hash: the indexes of removed items all compare equal.
    QPersistentModelIndex m_selected;
    DynamicColor m_backgroundColor;
    int m_reportedHeight = 0;
    bool m_needsReload = false;
    bool m_isLayingOut = false;
    bool m_isHoldingFocus = false;
};

#pragma once

#include "core/DynamicColor.h"
#include "platform/Job.h"
#include "ui/controls/OutlineRows.h"

#include <QAbstractScrollArea>

class BasicTableCellView;

/// For a row that shows whether its item is expanded in more than a `DisclosureButton`, which the
/// outline turns by itself.
class BasicOutlineChapterProtocol
{
public:
    virtual ~BasicOutlineChapterProtocol() = default;
    virtual void setDisclosureExpanded(bool expanded) = 0;
};

/// A chaptered list: shows a tree model as rows that are widgets with controls in them. Only the rows
/// in sight and the selected one exist, so a row must take all its state from its item.
///
/// It is one Tab stop. Selection and focus move together: Up, Down, Home and End change the row, Left
/// and Right collapse and expand it, and Tab goes through its controls and then leaves the list.
class BasicOutlineView : public QAbstractScrollArea
{
    Q_OBJECT

public:
    /// Makes and fills the view of an item. Its height comes from `heightForWidth` or `sizeHint`.
    using RowFactory = std::function<BasicTableCellView*(const QModelIndex& item)>;

    explicit BasicOutlineView(QWidget* parent = nullptr);
    ~BasicOutlineView() override;

    void setModel(QAbstractItemModel* model, RowFactory makeRow);
    void setAcceptsFirst(bool accepts);
    void setBackgroundColor(DynamicColor color);

    /// Rows count the items that are not inside a collapsed one. Lookups give -1 for none.
    int rowCount() const { return m_rows.count(); }
    QModelIndex itemAtRow(int row) const { return m_rows.item(row); }
    int rowForItem(const QModelIndex& item) const { return m_rows.find(item); }
    int rowForView(const QWidget* view) const;

    /// Finds an item by value, as after the model was rebuilt.
    int rowWhere(const std::function<bool(const QModelIndex&)>& matches) const;

    /// Null while the row is out of sight.
    BasicTableCellView* viewAtRow(int row) const;

    /// Makes the item's view afresh, as the model's `dataChanged` does.
    void reloadItem(const QModelIndex& item);

    void scrollToRow(int row);
    void scrollToRowOfView(const QWidget* view) { scrollToRow(rowForView(view)); }

    int selectedRow() const { return m_rows.find(m_selected); }

    /// Selects the row, scrolls to it and focuses its first control. False if there is no such row.
    bool selectRow(int row);
    bool focusSelectedRow();
    void clearSelectionFocus();

    bool isItemExpanded(const QModelIndex& item) const { return m_rows.isExpanded(item); }
    void expand(const QModelIndex& item);
    void collapse(const QModelIndex& item);
    void expandAll();
    void collapseAll();

    /// These leave the item's own row where it is. Only a collapse waits for its animation.
    void expandAnimated(const QModelIndex& item, bool withChildren = false);
    Job<> collapseAnimated(QPersistentModelIndex item, bool withChildren = false);
    Job<> toggleItem(QPersistentModelIndex item);

signals:
    /// After any item was expanded or collapsed; once for a change to the whole tree.
    void expansionChanged();

protected:
    bool viewportEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    bool focusNextPrevChild(bool next) override;

private:
    void setExpanded(const QModelIndex& item, bool expanded, bool withChildren);
    Job<> slide(QPersistentModelIndex item, bool opening, bool withChildren);
    void finishSlide();

    void reloadRows();
    void layOutRows();
    int makeRowsInSight();
    void placeViews();
    BasicTableCellView* ensureView(int row);
    void discardView(const QPersistentModelIndex& item);
    void showExpansion(const QModelIndex& item, BasicTableCellView* view) const;

    void markSelected(const QModelIndex& item);
    static void showSelection(BasicTableCellView* view, bool selected);
    void followFocus(QWidget* focused);
    bool containsFocus() const;
    void holdFocus();

    /// The animation that is under way.
    struct Slide
    {
        QPersistentModelIndex item;
        bool opening;
        bool withChildren;
        qreal openness;
    };

    OutlineRows m_rows;
    RowFactory m_makeRow;
    QHash<QPersistentModelIndex, QPointer<BasicTableCellView>> m_views;
    QPersistentModelIndex m_selected;
    std::optional<Slide> m_slide;
    DynamicColor m_backgroundColor;
    quint64 m_slideCount = 0;
    bool m_isLayingOut = false;
    bool m_isHoldingFocus = false;
};

#pragma once

#include "platform/Job.h"
#include "ui/lists/RowListView.h"

/// For a row that shows whether its item is expanded in more than a `DisclosureButton`, which the
/// outline turns by itself.
class BasicOutlineChapterProtocol
{
public:
    virtual ~BasicOutlineChapterProtocol() = default;
    virtual void setDisclosureExpanded(bool expanded) = 0;
};

/// A chaptered list: the rows of a tree model, which Left and Right collapse and expand.
class BasicOutlineView : public RowListView
{
    Q_OBJECT

public:
    explicit BasicOutlineView(QWidget* parent = nullptr);

    using RowListView::reloadItem;
    using RowListView::setModel;

    QModelIndex itemAtRow(int row) const { return rows().item(row); }
    int rowForItem(const QModelIndex& item) const { return rows().find(item); }

    /// Selects the row, scrolls to it and focuses its first control. False if there is no such row.
    bool selectRow(int row) { return focusRow(row) != nullptr; }

    bool isItemExpanded(const QModelIndex& item) const { return rows().isExpanded(item); }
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
    void decorateRow(const QModelIndex& item, BasicTableCellView* view) const override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void setExpanded(const QModelIndex& item, bool expanded, bool withChildren);
    Job<> slide(QPersistentModelIndex item, bool opening, bool withChildren);
    void finishSlide();
    void showExpansion(const QModelIndex& item, BasicTableCellView* view) const;

    /// The animation that is under way.
    struct Slide
    {
        QPersistentModelIndex item;
        bool opening;
        bool withChildren;
        qreal openness;
    };

    std::optional<Slide> m_slide;
    quint64 m_slideCount = 0;
};

#pragma once

#include <QAbstractItemModel>
#include <QPointer>
#include <QSet>

#include <vector>

/// A tree model flattened into the rows that its expanded items show, and where each lies. A row has an
/// estimated height until it is measured. Owned by a `RowListView`.
class OutlineRows
{
public:
    QAbstractItemModel* model() const { return m_model; }
    void setModel(QAbstractItemModel* model);

    /// Has the model read again when the rows are next needed. Items keep their expansion and their height.
    void invalidate();

    int count() const { return int(items().size()); }
    QModelIndex item(int row) const;
    int find(const QModelIndex& item) const;

    bool isExpandable(const QModelIndex& item) const { return m_model && m_model->hasChildren(item); }
    bool isExpanded(const QModelIndex& item) const { return m_expanded.contains(item); }

    /// The invalid index stands for the root. Takes effect with the next `invalidate`.
    void setExpanded(const QModelIndex& item, bool expanded, bool withChildren);

    int height(int row) const;
    void setHeight(int row, int height);
    void setEstimatedHeight(int height);

    /// Shows no more than `limit` pixels of the rows under `item`; an invalid item ends that.
    void limitChildren(const QModelIndex& item, int limit);
    int childrenHeight(const QModelIndex& item) const;

    /// `top(count())` is the height of all rows.
    int top(int row) const;
    int shownHeight(int row) const { return top(row + 1) - top(row); }

    /// The row that covers `y`; `count()` below the last.
    int rowAt(int y) const;

private:
    struct Row
    {
        QModelIndex item;
        int depth;
        std::optional<int> height;
    };

    const std::vector<Row>& items() const;
    void appendChildren(const QModelIndex& parent, int depth) const;
    int endOfChildren(int row) const;
    const std::vector<int>& tops() const;

    QPointer<QAbstractItemModel> m_model;
    mutable bool m_isCurrent = false;
    mutable std::vector<Row> m_items;
    mutable QHash<QModelIndex, int> m_rowOfItem;
    mutable QHash<QPersistentModelIndex, int> m_heights;
    mutable QSet<QPersistentModelIndex> m_expanded;
    QPersistentModelIndex m_limited;
    int m_limit = 0;
    int m_estimatedHeight = 40;
    mutable std::vector<int> m_tops; ///< Empty when out of date.
};

/*
 * Flattens the expanded part of a tree model into a list in display order and works out where each
 * row lies. The row list is rebuilt by `items()` after an invalidation, and the running tops by
 * `tops()` once a height, the estimate or the limit has changed. Expansion and measured heights
 * are kept under persistent indexes, so they outlive a rebuild.
 */
#include "ui/lists/OutlineRows.h"

// Expansion, heights, the limit and the estimated height all fall back to their defaults, so set
// an estimate after the model.
void OutlineRows::setModel(QAbstractItemModel* model)
{
    *this = {};
    m_model = model;
}

void OutlineRows::invalidate()
{
    m_isCurrent = false;
    m_tops.clear();
}

/// The rows hold plain indexes, since a model pays for each persistent one at every change.
const std::vector<OutlineRows::Row>& OutlineRows::items() const
{
    // Set before the rebuild, because `appendChildren` and `find` come back here through `count()`
    // and must get the list as built so far.
    if (std::exchange(m_isCurrent, true))
        return m_items;
    m_expanded.removeIf([](const QPersistentModelIndex& item) { return !item.isValid(); });
    m_heights.removeIf([](const auto& entry) { return !entry.key().isValid(); });
    m_items.clear();
    m_rowOfItem = {};
    m_rowOfItem.reserve(qsizetype(m_items.capacity()));
    if (m_model)
        appendChildren({}, 0);
    // Heights of items inside collapsed ones find no row here but stay stored for when they show
    // again.
    for (const auto& [item, height] : m_heights.asKeyValueRange()) {
        if (const int row = find(item); row >= 0)
            m_items[row].height = height;
    }
    return m_items;
}

void OutlineRows::appendChildren(const QModelIndex& parent, int depth) const
{
    for (int i = 0, children = m_model->rowCount(parent); i < children; ++i) {
        const QModelIndex child = m_model->index(i, 0, parent);
        m_rowOfItem.insert(child, count());
        m_items.push_back({child, depth});
        if (isExpandable(child) && isExpanded(child))
            appendChildren(child, depth + 1);
    }
}

QModelIndex OutlineRows::item(int row) const
{
    return row >= 0 && row < count() ? m_items[row].item : QModelIndex();
}

int OutlineRows::find(const QModelIndex& item) const
{
    return item.isValid() && count() > 0 ? m_rowOfItem.value(item, -1) : -1;
}

void OutlineRows::setExpanded(const QModelIndex& item, bool expanded, bool withChildren)
{
    if (!isExpandable(item))
        return;
    if (!expanded)
        m_expanded.remove(item);
    else if (item.isValid())
        m_expanded.insert(item);
    for (int i = 0; withChildren && i < m_model->rowCount(item); ++i)
        setExpanded(m_model->index(i, 0, item), expanded, true);
}

int OutlineRows::height(int row) const
{
    return items()[row].height.value_or(m_estimatedHeight);
}

void OutlineRows::setHeight(int row, int height)
{
    // `height()` also brings `m_items` up to date, which the direct access below relies on.
    if (height != this->height(row))
        m_tops.clear();
    m_items[row].height = height;
    m_heights.insert(m_items[row].item, height);
}

void OutlineRows::setEstimatedHeight(int height)
{
    m_estimatedHeight = height;
    m_tops.clear();
}

void OutlineRows::limitChildren(const QModelIndex& item, int limit)
{
    m_limited = item;
    m_limit = limit;
    m_tops.clear();
}

int OutlineRows::childrenHeight(const QModelIndex& item) const
{
    const int parent = find(item);
    int total = 0;
    for (int row = parent + 1, end = endOfChildren(parent); row < end; ++row)
        total += height(row);
    return total;
}

int OutlineRows::top(int row) const
{
    return tops()[row];
}

int OutlineRows::rowAt(int y) const
{
    // With tops 0, 40 and 80, a `y` of 40 gives row 1 and 100 gives 2, which is `count()`. A row
    // shown with no height shares its top with the next and is passed over.
    return int(std::ranges::upper_bound(tops(), std::max(y, 0)) - tops().begin()) - 1;
}

int OutlineRows::endOfChildren(int row) const
{
    // Descendants directly follow their parent and lie deeper. Row -1 gives 0, so callers that
    // start at the row after it get an empty range.
    int end = row + 1;
    while (row >= 0 && end < count() && m_items[end].depth > m_items[row].depth)
        ++end;
    return end;
}

const std::vector<int>& OutlineRows::tops() const
{
    if (!m_tops.empty())
        return m_tops;
    const int limitedParent = find(m_limited);
    const int limitedEnd = endOfChildren(limitedParent);
    int allowance = m_limit;
    m_tops.push_back(0);
    for (int row = 0; row < count(); ++row) {
        int shown = height(row);
        if (row > limitedParent && row < limitedEnd) {
            // With a limit of 50, three rows of 40 show 40, 10 and 0.
            shown = std::min(shown, allowance);
            allowance -= shown;
        }
        m_tops.push_back(m_tops.back() + shown);
    }
    return m_tops;
}

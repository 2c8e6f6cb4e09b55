/*
 * Copies a title's table of contents into linked nodes when constructed, then answers the
 * outline's questions from them. A model index carries a pointer to its node, so going from one to
 * the other needs no search. The nodes sit in a deque, which keeps its elements in place as it
 * grows at the end; in a vector, growth would break the parent, child and index pointers.
 */
#include "features/reader/contents/TOCTreeModel.h"

namespace {

bool standsForTitle(const TableOfContentsItemViewModel& entry)
{
    using enum LXTableOfContentsKindEnum;
    const auto kind = entry.collection.getKind(entry.token);
    return kind != Chapter && kind != Section && !entry.hasChildren();
}

/// The child that begins at `location`, or else the last that begins before it.
const TOCViewModel* childHolding(const TOCViewModel& parent, const LXBookLocation& location)
{
    // Relies on the children being in reading order. If they begin at 10, 20 and 30, location 25
    // makes 10 and then 20 the candidate, and 30 ends the search with 20.
    const TOCViewModel* candidate = nullptr;
    for (const TOCViewModel* child : parent.children) {
        switch (location.compare(child->location)) {
        case LXLocationOrder::Same:
            return child;
        case LXLocationOrder::Before:
            return candidate;
        case LXLocationOrder::After:
            candidate = child;
            break;
        case LXLocationOrder::Unordered:
            break;
        }
    }
    return candidate;
}

} // namespace

TOCTreeModel::TOCTreeModel(const TableOfContentsItemViewModel& root, QObject* parent)
    : QAbstractItemModel(parent)
{
    TOCViewModel& top = m_nodes.emplace_back(TOCViewModel{root, std::nullopt});
    for (const auto& entry : root.children()) {
        // Once an entry has been listed or a title location found, the rest are listed, even those
        // of the same sort.
        if (top.children.empty() && !m_titleLocation && standsForTitle(entry))
            m_titleLocation = entry.bookLocation();
        else
            append(entry, top);
    }
}

void TOCTreeModel::append(const TableOfContentsItemViewModel& entry, TOCViewModel& parent)
{
    // The row is the number of siblings so far, so it has to be taken before the push below.
    TOCViewModel& added = m_nodes.emplace_back(
        TOCViewModel{entry, entry.bookLocation(), parent.level + 1, int(parent.children.size()), &parent});
    parent.children.push_back(&added);
    // An entry at level 5 hands its children to its own parent, so they follow it as siblings at
    // level 5, and theirs do the same.
    for (const auto& child : entry.children())
        append(child, added.level < deepestLevel ? added : parent);
}

const TOCViewModel& TOCTreeModel::node(const QModelIndex& index) const
{
    return index.isValid() ? *static_cast<const TOCViewModel*>(index.constInternalPointer())
                           : m_nodes.front();
}

QModelIndexList TOCTreeModel::pathTo(const LXBookLocation& location) const
{
    QModelIndexList path;
    for (const TOCViewModel* step = childHolding(m_nodes.front(), location); step;) {
        path.append(indexOf(step));
        // An exact match ends the descent, so a chapter is preferred to a first section that
        // begins at the same place.
        step = step->location == location ? nullptr : childHolding(*step, location);
    }
    return path;
}

QModelIndex TOCTreeModel::index(int row, int column, const QModelIndex& parent) const
{
    return hasIndex(row, column, parent) ? indexOf(node(parent).children[row]) : QModelIndex();
}

QModelIndex TOCTreeModel::parent(const QModelIndex& child) const
{
    // A top-level entry's parent is the root, which indexOf() turns into the invalid index that Qt
    // expects there.
    return indexOf(node(child).parent);
}

int TOCTreeModel::rowCount(const QModelIndex& parent) const
{
    return int(node(parent).children.size());
}

QVariant TOCTreeModel::data(const QModelIndex& index, int role) const
{
    return index.isValid() && role == Qt::DisplayRole ? node(index).entry.title() : QVariant();
}

QModelIndex TOCTreeModel::indexOf(const TOCViewModel* node) const
{
    return node && node->parent ? createIndex(node->row, 0, node) : QModelIndex();
}

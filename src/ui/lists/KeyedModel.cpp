/*
 * Presents a tree of keyed nodes through Qt's model interface and swaps it for a new tree without
 * views losing their place. A model index carries its node's number as internal id, which gives
 * its row, parent and key in the current tree. The numbers change with each tree, so what must
 * survive a swap is carried over by key.
 */
#include "ui/lists/KeyedModel.h"

void KeyedModelBase::Tree::reserve(size_t count)
{
    nodes.reserve(count);
    nodeOfKey.reserve(qsizetype(count));
}

int KeyedModelBase::Tree::add(const QString& key, int parent)
{
    const int node = int(nodes.size());
    // The row is the number of siblings so far: a third child gets row 2. It must be read before
    // the node joins its parent's list.
    nodes.push_back({key, parent, int(childrenOf(parent).size())});
    (parent == none ? roots : nodes[parent].children).push_back(node);
    nodeOfKey.insert(key, node);
    return node;
}

QModelIndex KeyedModelBase::index(int row, int column, const QModelIndex& parent) const
{
    return hasIndex(row, column, parent) ? indexOfNode(m_tree.childrenOf(nodeOf(parent))[row])
                                         : QModelIndex();
}

QModelIndex KeyedModelBase::parent(const QModelIndex& child) const
{
    return child.isValid() ? indexOfNode(m_tree.nodes[nodeOf(child)].parent) : QModelIndex();
}

int KeyedModelBase::rowCount(const QModelIndex& parent) const
{
    return int(m_tree.childrenOf(nodeOf(parent)).size());
}

QVariant KeyedModelBase::data(const QModelIndex& index, int role) const
{
    return index.isValid() && role == Qt::DisplayRole ? m_tree.nodes[nodeOf(index)].key : QVariant();
}

QModelIndex KeyedModelBase::indexOfNode(int node) const
{
    return node == none ? QModelIndex() : createIndex(m_tree.nodes[node].row, 0, quintptr(node));
}

void KeyedModelBase::replaceTree(Tree tree, const std::function<void()>& storeItems,
                                 const std::vector<int>& changedNodes)
{
    emit layoutAboutToBeChanged();
    const QModelIndexList before = persistentIndexList();
    // The old tree is kept because `before` still holds its node numbers.
    const Tree old = std::exchange(m_tree, std::move(tree));
    storeItems();

    QModelIndexList after;
    after.reserve(before.size());
    // A key that is gone yields an invalid index, which ends that persistent index.
    for (const QModelIndex& index : before)
        after << indexOfKey(old.nodes[nodeOf(index)].key);
    changePersistentIndexList(before, after);

    // By key, since whoever hears of the layout may set the entries again.
    QStringList changedKeys;
    for (const int node : changedNodes)
        changedKeys << m_tree.nodes[node].key;
    emit layoutChanged();
    for (const QString& key : changedKeys) {
        if (const QModelIndex index = indexOfKey(key); index.isValid())
            emit dataChanged(index, index);
    }
}

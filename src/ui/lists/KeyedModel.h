#pragma once

#include <QAbstractItemModel>

#include <vector>

/// The shape of a `KeyedModel`, which does not depend on what its items are.
class KeyedModelBase : public QAbstractItemModel
{
    Q_OBJECT

public:
    using QAbstractItemModel::QAbstractItemModel;

    /// Invalid if no item has the key.
    QModelIndex indexOfKey(const QString& key) const { return indexOfNode(m_tree.find(key)); }

    QModelIndex index(int row, int column, const QModelIndex& parent = {}) const override;
    QModelIndex parent(const QModelIndex& child) const override;
    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex& = {}) const override { return 1; }

    /// Displays the key.
    QVariant data(const QModelIndex& index, int role = Qt::DisplayRole) const override;

protected:
    static constexpr int none = -1;

    /// Nodes are numbered in the order in which they were added.
    struct Tree
    {
        struct Node
        {
            QString key;
            int parent;
            int row;
            std::vector<int> children = {};
        };

        int add(const QString& key, int parent);
        int find(const QString& key) const { return nodeOfKey.value(key, none); }
        /// Sooner, if the node is `expected`.
        int find(const QString& key, int expected) const
        {
            return expected < int(nodes.size()) && nodes[expected].key == key ? expected : find(key);
        }
        void reserve(size_t count);
        const std::vector<int>& childrenOf(int node) const
        {
            return node == none ? roots : nodes[node].children;
        }

        std::vector<Node> nodes;
        std::vector<int> roots;
        QHash<QString, int> nodeOfKey;
    };

    static int nodeOf(const QModelIndex& index) { return index.isValid() ? int(index.internalId()) : none; }
    const Tree& tree() const { return m_tree; }

    /// Moves the persistent indexes along with their keys. `storeItems` runs before anyone looks again.
    void replaceTree(Tree tree, const std::function<void()>& storeItems,
                     const std::vector<int>& changedNodes);

private:
    QModelIndex indexOfNode(int node) const;

    Tree m_tree;
};

/// A list or tree of values that is given anew whenever it changes, and works out by their keys what has
/// stayed. So a view keeps its selection, expansion, scroll place and open editor. Owned by whoever fills it.
template <class Item>
class KeyedModel : public KeyedModelBase
{
public:
    /// Keys are unique in the whole tree.
    struct Entry
    {
        QString key;
        Item item;
        std::vector<Entry> children = {};
    };

    using KeyedModelBase::KeyedModelBase;

    /// `dataChanged` is sent for each item that stays and no longer equals its old self; for every one that
    /// stays, if items cannot be compared.
    void setEntries(std::vector<Entry> entries)
    {
        Update update;
        update.tree.reserve(m_items.size());
        update.items.reserve(m_items.size());
        collect(entries, none, update);
        replaceTree(
            std::move(update.tree), [&] { m_items = std::move(update.items); }, update.changedNodes);
    }

    /// `index` is a valid one of a model of this type. The reference lasts until the entries are set again.
    static const Item& itemAt(const QModelIndex& index)
    {
        Q_ASSERT(dynamic_cast<const KeyedModel*>(index.model()));
        return static_cast<const KeyedModel*>(index.model())->m_items[nodeOf(index)];
    }

private:
    struct Update
    {
        Tree tree;
        std::vector<Item> items;
        std::vector<int> changedNodes;
        int nextOld = 0; ///< What followed the last entry that stays, and most likely still does.
    };

    void collect(std::vector<Entry>& entries, int parent, Update& update) const
    {
        for (Entry& entry : entries) {
            const int node = update.tree.add(entry.key, parent);
            if (const int old = tree().find(entry.key, update.nextOld); old != none) {
                update.nextOld = old + 1;
                if (differ(m_items[old], entry.item))
                    update.changedNodes.push_back(node);
            }
            update.items.push_back(std::move(entry.item));
            collect(entry.children, node, update);
        }
    }

    static bool differ(const Item& old, const Item& item)
    {
        if constexpr (std::equality_comparable<Item>)
            return old != item;
        return true;
    }

    std::vector<Item> m_items; ///< By node.
};

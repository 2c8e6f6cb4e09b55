#pragma once

#include "features/reader/model/TableOfContentsItemViewModel.h"

#include <QAbstractItemModel>

#include <deque>

/// One entry as the contents panel lists it.
struct TOCViewModel
{
    TableOfContentsItemViewModel entry;
    std::optional<LXBookLocation> location;
    int level = 0; ///< 1 for the top level.
    int row = 0;
    const TOCViewModel* parent = nullptr;
    std::vector<const TOCViewModel*> children = {};
};

/// A table of contents as the panel's outline shows it: without a leading cover entry, and with all that
/// lies below the fourth level in one flat fifth. Owned by the panel; never changes.
class TOCTreeModel : public QAbstractItemModel
{
public:
    static constexpr int deepestLevel = 5;

    explicit TOCTreeModel(const TableOfContentsItemViewModel& root, QObject* parent = nullptr);

    /// Where the entry that is not listed leads.
    const std::optional<LXBookLocation>& titleLocation() const { return m_titleLocation; }

    /// The root for an invalid index.
    const TOCViewModel& node(const QModelIndex& index) const;

    /// The entries that hold `location`, from the top level down. Empty before the first entry.
    QModelIndexList pathTo(const LXBookLocation& location) const;

    QModelIndex index(int row, int column, const QModelIndex& parent = {}) const override;
    QModelIndex parent(const QModelIndex& child) const override;
    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex& = {}) const override { return 1; }
    QVariant data(const QModelIndex& index, int role) const override;

private:
    void append(const TableOfContentsItemViewModel& entry, TOCViewModel& parent);
    QModelIndex indexOf(const TOCViewModel* node) const;

    /// The root comes first.
    std::deque<TOCViewModel> m_nodes;
    std::optional<LXBookLocation> m_titleLocation;
};

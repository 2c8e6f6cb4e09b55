#pragma once

#include "ui/lists/IndexPath.h"

#include <QObject>

class LXCollectionViewItem;

/// What an `LXCollectionView` shows. Its maker owns it and calls `reloadData()` after each change.
class CollectionSource : public QObject
{
public:
    using QObject::QObject;

    virtual int numberOfSections() const { return 1; }
    virtual int numberOfItems(int section) const = 0;

    /// A blank card, which the view then owns and uses for one index path after another.
    virtual LXCollectionViewItem* makeItem() = 0;

    /// Makes `item` show what is at `indexPath`, in place of whatever it showed before.
    virtual void configureItem(LXCollectionViewItem& item, IndexPath indexPath) = 0;

    /// The view above a section. Asked for only when the layout has a header height.
    virtual QWidget* makeHeader(int /*section*/) { return nullptr; }
};

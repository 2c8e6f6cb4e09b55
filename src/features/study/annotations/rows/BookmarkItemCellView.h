#pragma once

#include "features/study/common/PlaceRow.h"

/// A bookmark in a list: its chapter, its page and a button that deletes it.
class BookmarkItemCellView : public PlaceRow
{
    Q_OBJECT

public:
    /// `pageLabel` is empty in a title without page labels.
    BookmarkItemCellView(const QString& title, const QString& pageLabel);

signals:
    void deleteWanted();
};

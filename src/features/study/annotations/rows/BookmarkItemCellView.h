#pragma once

#include "features/study/common/PlaceRow.h"

/// A bookmark in a list: its chapter and its page.
class BookmarkRow : public PlaceRow
{
    Q_OBJECT

public:
    /// `pageLabel` is empty in a title without page labels.
    BookmarkRow(const QString& title, const QString& pageLabel);
};

/// The same with a button that deletes it.
class BookmarkItemCellView : public BookmarkRow
{
    Q_OBJECT

public:
    BookmarkItemCellView(const QString& title, const QString& pageLabel);

signals:
    void deleteWanted();
};

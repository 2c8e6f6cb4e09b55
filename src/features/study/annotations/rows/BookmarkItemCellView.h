#pragma once

#include "features/study/annotations/rows/BookmarksViewModel.h"
#include "features/study/common/PlaceRow.h"
#include "platform/Job.h"

class BasicLabel;

/// A bookmark in a list: its chapter and its page, or else the first words there.
class BookmarkRow : public PlaceRow
{
    Q_OBJECT

public:
    explicit BookmarkRow(const BookmarkViewModel& bookmark);

protected:
    virtual void nameAfter(const QString& place);

private:
    Job<> showWords(BookmarkViewModel bookmark);

    BasicLabel* m_words;
};

/// The same with a button that deletes it.
class BookmarkItemCellView : public BookmarkRow
{
    Q_OBJECT

public:
    explicit BookmarkItemCellView(const BookmarkViewModel& bookmark);

signals:
    void deleteWanted();
};

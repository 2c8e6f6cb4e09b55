#pragma once

#include "features/study/annotations/rows/BookmarkItemCellView.h"
#include "features/study/annotations/rows/HighlightRow.h"

struct BookmarkViewModel;

/// A highlight that a search found, with the term emphasised in its passage and its note.
class NotebookMatchItemCellView : public HighlightRow
{
    Q_OBJECT

public:
    NotebookMatchItemCellView(HighlightItem item, QString searchTerm);

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void emphasiseTerm();

    const QString m_searchTerm;
};

/// A bookmark that a search found.
class BookmarkMatchItemCellView : public BookmarkRow
{
    Q_OBJECT

public:
    explicit BookmarkMatchItemCellView(const BookmarkViewModel& bookmark);

protected:
    void nameAfter(const QString& place) override { setNames(place); }
};

#pragma once

#include "praxion/Book.h"
#include "ui/lists/BasicOutlineView.h"

class TOCTreeModel;

/// The list of a title's contents, with a mark on the entry that holds the reader's place. Owned by the
/// contents panel.
class TOCOutlineView : public BasicOutlineView
{
    Q_OBJECT

public:
    explicit TOCOutlineView(BookPtr book, QWidget* parent = nullptr);

    /// The model must outlive the rows.
    void setContents(TOCTreeModel* contents);

    /// Marks the deepest entry in view that holds `location`, and scrolls to it if it is a new one.
    /// With `expand`, the chapters on the way are opened.
    void markCurrentPage(const LXBookLocation& location, bool expand);
    void scrollToCurrentPage();

signals:
    void locationChosen(const LXBookLocation& location);

protected:
    void showEvent(QShowEvent* event) override;

private:
    BasicTableCellView* makeRow(const QModelIndex& item);
    void toggleChapter(const QModelIndex& item);
    void moveMark();
    bool isMarkInSight() const;
    void showMark(bool shown);

    const BookPtr m_book;
    TOCTreeModel* m_contents = nullptr;
    QModelIndexList m_currentPath;
    QModelIndex m_marked;
    bool m_scrollsWhenShown = false;
};

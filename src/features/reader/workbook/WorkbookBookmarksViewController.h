/*
 * Declares the bookmarks tab, in which published bookmarks arrive at showBookmarks(), and the rows
 * from makeBookmarkCell() lead to moves and deletions.
 */
#pragma once

#include "features/study/annotations/rows/BookmarksViewModel.h"
#include "ui/popups/CornerMessageViewController.h"

#include <QWidget>

class BasicButton;
class BasicTableCellView;
class BasicTableView;
class QStackedLayout;
class ReaderHost;
class WorkbookViewModel;

/// The workbook's "My Bookmarks" tab. Owned by the workbook's panel.
class WorkbookBookmarksViewController : public QWidget
{
    Q_OBJECT

public:
    WorkbookBookmarksViewController(ReaderHost& host, WorkbookViewModel& model, QWidget* parent = nullptr);

private:
    void showBookmarks(const QList<BookmarkViewModel>& bookmarks);
    BasicTableCellView* makeBookmarkCell(const BookmarkViewModel& bookmark);
    void addBookmark();
    void deleteBookmark(const BookmarkViewModel& bookmark);

    ReaderHost& m_host;
    WorkbookViewModel& m_model;
    BasicButton* m_addButton;
    QStackedLayout* m_pages;
    // This and m_emptyPage stay null where bookmarks are unavailable, so code that uses them must
    // be reachable only from what the constructor sets up after that check.
    BasicTableView* m_table = nullptr;
    QWidget* m_emptyPage = nullptr;
    CornerMessageViewController m_cornerMessage;
};

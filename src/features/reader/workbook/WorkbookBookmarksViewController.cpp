/*
 * Lists a book's bookmarks, or shows a page in place of an empty list, and lets the student add
 * and delete them. The handlers do not edit the table's rows: showBookmarks() refills it with what
 * the bookmarks model publishes. A press on a row goes to the workbook model's goTo(), and the
 * currentPage set there comes back to mark the rows of that place. Where bookmarks are
 * unavailable, the constructor leaves before it makes the table or subscribes to anything.
 */
#include "features/reader/workbook/WorkbookBookmarksViewController.h"

#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/panels/ReaderHost.h"
#include "features/reader/workbook/WorkbookViewModel.h"
#include "features/study/annotations/rows/BookmarkItemCellView.h"
#include "features/study/annotations/rows/EmptyAnnotationPages.h"
#include "features/study/common/TabHeader.h"
#include "ui/buttons/BasicButton.h"
#include "ui/lists/BasicTableView.h"
#include "ui/sheets/Question.h"

#include <QBoxLayout>
#include <QStackedLayout>

WorkbookBookmarksViewController::WorkbookBookmarksViewController(ReaderHost& host, WorkbookViewModel& model,
                                                                 QWidget* parent)
    : QWidget(parent), m_host(host), m_model(model),
      m_addButton(BasicButton::withImage("add", tr("Add Bookmark"))), m_pages(new QStackedLayout)
{
    auto* header = new TabHeader(tr("My Bookmarks"));
    header->addTrailing(m_addButton);
    connect(m_addButton, &BasicButton::pressed, this, &WorkbookBookmarksViewController::addBookmark);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(header);
    column->addLayout(m_pages, 1);

    if (model.bookmarks.bookmarksType() == BookmarksTypeEnum::unavailable) {
        m_addButton->hide();
        m_pages->addWidget(EmptyPage::notice(tr("Bookmarks are unavailable for this book.")));
        return;
    }

    m_table = new BasicTableView;
    m_table->setAccessibleName(tr("My Bookmarks"));
    m_table->configure<BookmarkViewModel>(
        [](const BookmarkViewModel& bookmark) { return QString::number(bookmark.token.id); },
        [this](int, const BookmarkViewModel& bookmark) { return makeBookmarkCell(bookmark); });
    m_emptyPage = new BookmarksNullViewController;
    m_pages->addWidget(m_table);
    m_pages->addWidget(m_emptyPage);
    model.bookmarks.itemsPublisher().subscribe(
        this, [this](const QList<BookmarkViewModel>& bookmarks) { showBookmarks(bookmarks); });
}

void WorkbookBookmarksViewController::showBookmarks(const QList<BookmarkViewModel>& bookmarks)
{
    // The tabs share one marked place, so a change of the bookmarks clears it only while this tab
    // is in sight.
    if (isVisible())
        m_model.clearCurrentPage();
    m_table->updateContent(bookmarks);
    m_pages->setCurrentWidget(bookmarks.isEmpty() ? m_emptyPage : m_table);
}

BasicTableCellView* WorkbookBookmarksViewController::makeBookmarkCell(const BookmarkViewModel& bookmark)
{
    auto* row = new BookmarkItemCellView(bookmark);
    // The row is the subscriber, so each row looks after its own mark. The bookmark is captured by
    // value here and below, because these handlers run long after the reference passed in may have
    // ended. An empty place equals no location and so unmarks the row.
    m_model.currentPage.subscribe(row, [row, bookmark](const std::optional<LXBookLocation>& place) {
        row->setCurrentPage(place == bookmark.location);
    });
    connect(row, &BasicView::pressed, this, [this, bookmark] {
        bookmark.logSelected();
        m_model.goTo(bookmark.location);
    });
    connect(row, &BookmarkItemCellView::deleteWanted, this, [this, bookmark] {
        askToDelete(this, tr("Delete this bookmark?"), bookmark.chapterTitle(), this,
                    [this, bookmark] { deleteBookmark(bookmark); });
    });
    return row;
}

void WorkbookBookmarksViewController::addBookmark()
{
    const LXBookLocation here = m_host.reader.navigationProtocol.destination();
    // Without a destination there is no page to bookmark, so nothing is asked.
    if (here.isEmpty())
        return;

    const auto add = [this] { emit m_host.bookmarkWanted(); };
    // A page that has a bookmark already skips the question, since a yes could not be carried out.
    if (m_model.bookmarks.bookmarkOnPage(m_host.reader.navigationProtocol))
        return add(); // which is refused, with the reason

    // The label is the page number as printed, and a page may have none. A label of 12 asks about
    // "page 12", an empty one about "this page".
    const QString label = printedPageLabel(*m_host.reader.bookViewModel->book, here);
    askQuestion(this, {.title = tr("Bookmark current page?"),
                       .question = label.isEmpty() ? tr("Add bookmark to this page")
                                                   : tr("Add bookmark to page %1").arg(label),
                       .trueChoice = tr("Add Bookmark"),
                       .trueTooltip = tr("Yes, bookmark this page"),
                       .falseChoice = tr("Cancel"),
                       .falseToolTip = tr("Cancel and do not create bookmark"),
                       .owner = this,
                       .okMethod = add});
}

void WorkbookBookmarksViewController::deleteBookmark(const BookmarkViewModel& bookmark)
{
    // Read before the removal, while the bookmark can still be found in the table. The same index
    // then stands for the row that moves up: after deleting row 1 of five, row 1 is the former row
    // 2. After deleting the last, row 4, min(4, 3) gives the new last row.
    const int row = m_table->indexOfItem(bookmark);
    // A failed removal leaves the selection alone and only tells the student. When no row is left,
    // the keyboard goes to the add button, as the table has nothing to select.
    if (!bookmark.remove())
        m_cornerMessage.show(this, tr("The bookmark could not be removed."),
                             tr("Check that the disk has room."));
    else if (m_table->rowCount() > 0)
        m_table->selectRow(std::min(row, m_table->rowCount() - 1));
    else
        m_addButton->setFocus();
}

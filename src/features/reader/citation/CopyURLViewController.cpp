/*
 * Shows a link to one place in a book, with a sentence above it that says where it leads. The page
 * label is worked out once, on construction, and then serves the explanation, the link and the
 * notification after copying. If the place has no label, the wording leaves out the page.
 */
#include "features/reader/citation/CopyURLViewController.h"

#include "features/common/Notifications.h"
#include "features/reader/model/PageLabel.h"
#include "ui/sheets/SheetTitlebarViewController.h"
#include "ui/text/BasicLabel.h"

void CopyURLViewController::show(QWidget* parent, const BookViewModelPtr& book,
                                 const LXBookLocation& location)
{
    SheetTitlebarViewController::show(parent, new CopyURLViewController(book, location), tr("Copy Link"));
}

// The label is read through m_book, because the argument has already been moved from. This relies
// on m_book being declared before m_pageLabel.
CopyURLViewController::CopyURLViewController(BookViewModelPtr book, const LXBookLocation& location)
    : m_book(std::move(book)), m_pageLabel(printedPageLabel(*m_book->book, location))
{
    const QString title = m_book->book->title();
    auto* explanation = new BasicLabel(m_pageLabel.isEmpty()
                                           ? tr("This link opens “%1” at this place.").arg(title)
                                           : tr("This link opens “%1” at page %2.").arg(title, m_pageLabel));
    explanation->setMaxLines(3);
    layOut(explanation, tr("Copy URL"));
    buildLink(location);
}

void CopyURLViewController::buildLink(const LXBookLocation& location)
{
    // No HTML is given, so the link is copied as plain text.
    setText(m_book->book->linkTo(location, m_pageLabel));
}

void CopyURLViewController::didCopy(const QString&)
{
    const QString title = m_book->book->title();
    showNotification(MyNotificationCategories::bookTextMsg, tr("Copy URL"),
                     m_pageLabel.isEmpty() ? tr("URL Copied (for ‘%1’)").arg(title)
                                           : tr("URL Copied (for ‘%1’, page %2)").arg(title, m_pageLabel),
                     m_book);
}

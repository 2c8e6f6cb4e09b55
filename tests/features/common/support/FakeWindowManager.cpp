/*
 * Answers window requests from plain lists and records them, while utility windows are built for
 * real and kept by kind. Tests fill the answers beforehand and read the records afterwards.
 */
#include "features/common/support/FakeWindowManager.h"

FakeWindowManager::FakeWindowManager()
{
    localNotifications().subscribe(&m_lifetime,
                                   [this](const LocalNotification& shown) { notifications << shown; });
}

FakeWindowManager::~FakeWindowManager()
{
    // The entries are QPointers, so a window that was closed and deleted earlier reads as null
    // here and is not deleted twice.
    qDeleteAll(m_utilityWindows);
}

QStringList FakeWindowManager::openedIds() const
{
    QStringList ids;
    for (const Opening& opening : opened)
        ids << opening.book->bookid;
    return ids;
}

QWidget* FakeWindowManager::openUtilityWindow(UtilityWindow kind,
                                              const std::function<QWidget*()>& makeContent)
{
    // The entry of a closed window has turned null, so its content is made anew; an open window is
    // returned without calling makeContent.
    if (!utilityContent(kind)) {
        QWidget* content = makeContent();
        m_utilityWindows[kind] = content;
        content->setAttribute(Qt::WA_DeleteOnClose);
        content->show();
    }
    return utilityContent(kind);
}

void FakeWindowManager::internalOpenBook(const BookViewModelPtr& book, const OpenBookRequest& request)
{
    opened.append({book, request});
}

BookViewModelPtr FakeWindowManager::findBookViewModel(const QString& bookId) const
{
    const auto found = std::ranges::find(library, bookId, &BookViewModel::bookid);
    return found == library.end() ? nullptr : *found;
}

#include "features/library/downloads/DownloadQueue.h"

#include "platform/Announcements.h"

namespace {

/// The start and the end of a download are announced by others, and most take no longer than this.
constexpr auto announcementInterval = 20s;

} // namespace

void DownloadQueue::addPendingDownload(const BookViewModelPtr& book)
{
    m_lastAnnouncement = Scheduler::current().now();
    if (m_subscriptions.contains(book->bookid))
        return;

    // A download is requested before it starts, so the state that the title has now says nothing of it.
    m_subscriptions.insert(book->bookid,
                           book->downloadState.dropFirst().subscribe(
                               this, [this, title = book.get()](std::optional<DownloadState> state) {
                                   if (state)
                                       follow(*title, *state);
                               }));
    downloads.set(downloads.value() + QList{book});
}

void DownloadQueue::removeDownload(const QString& bookId)
{
    if (!m_subscriptions.contains(bookId))
        return;
    m_subscriptions.take(bookId).cancel();

    QList<BookViewModelPtr> left = downloads.value();
    left.removeIf([&](const BookViewModelPtr& book) { return book->bookid == bookId; });
    currentProgress.set(
        left.isEmpty() ? 0 : left.first()->downloadState.value().value_or(DownloadState()).fraction);
    downloads.set(left);
}

void DownloadQueue::follow(const BookViewModel& book, DownloadState state)
{
    if (state.isDownloading() && book == *downloads.value().first()) {
        currentProgress.set(state.fraction);
        announceProgress(book, state.fraction);
    }
    if (!state.isDownloading() || state.hasArrived())
        removeDownload(QString(book.bookid));
}

void DownloadQueue::announceProgress(const BookViewModel& book, float fraction)
{
    const auto now = Scheduler::current().now();
    if (now - m_lastAnnouncement < announcementInterval || fraction >= 1)
        return;
    m_lastAnnouncement = now;
    announceForAccessibility(tr("Book %1 %2 percent downloaded")
                                 .arg(book.book->title(), QString::number(std::max(int(fraction * 100), 0))));
}

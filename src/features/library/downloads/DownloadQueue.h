#pragma once

#include "state/BookViewModel.h"

/// The running downloads in the order they were asked for. The first is the current one, whose progress
/// is shown and, if it takes long, announced. The titles run their downloads themselves; the queue only
/// watches, and drops each as it arrives or fails. Owned by the download strip.
class DownloadQueue : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    Published<QList<BookViewModelPtr>> downloads;

    /// The fraction of the current title.
    Published<double> currentProgress;

    void addPendingDownload(const BookViewModelPtr& book);
    void removeDownload(const QString& bookId);

private:
    void follow(const BookViewModel& book, DownloadState state);
    void announceProgress(const BookViewModel& book, float fraction);

    QHash<QString, Subscription> m_subscriptions;
    /// When something was last said of a download.
    std::chrono::milliseconds m_lastAnnouncement{};
};

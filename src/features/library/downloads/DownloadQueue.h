#pragma once

#include "features/library/downloads/ProgressAnnouncer.h"
#include "state/BookViewModel.h"

/// The running downloads in the order they were asked for. The first is the current one, whose progress
/// is shown and announced. The titles run their downloads themselves; the queue only watches, and drops
/// each as it arrives or fails. Owned by the download strip.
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
    ProgressAnnouncer m_announcer;
};

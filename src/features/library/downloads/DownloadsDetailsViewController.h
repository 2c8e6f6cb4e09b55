#pragma once

#include "state/BookViewModel.h"

#include <QWidget>

class BasicTableView;
class DownloadQueue;

/// The content of the download strip's popover: the current download with its progress, over a list of
/// those behind it. Made for one showing.
class DownloadsDetailsViewController : public QWidget
{
    Q_OBJECT

public:
    explicit DownloadsDetailsViewController(const DownloadQueue& queue, QWidget* parent = nullptr);

private:
    void showDownloads(const QList<BookViewModelPtr>& downloads);
    void showCurrentDownload(const BookViewModelPtr& book);

    QWidget* m_currentHolder;
    BookViewModelPtr m_current;
    QWidget* m_pendingSection;
    BasicTableView* m_table;
};

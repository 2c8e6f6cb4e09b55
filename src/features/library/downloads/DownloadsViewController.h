#pragma once

#include "features/library/downloads/DownloadQueue.h"
#include "ui/views/BasicView.h"

#include <QPointer>

class BasicButton;
class Popovers;
class ProgressIndicatorViewController;

/// The strip at the foot of the library window: a progress bar, and a button that counts the downloads and
/// opens their details. It shows itself while something downloads. The library places and feeds it.
class DownloadsViewController : public BasicView
{
    Q_OBJECT

public:
    explicit DownloadsViewController(QWidget* parent = nullptr);

    void addDownload(const BookViewModelPtr& book) { m_queue.addPendingDownload(book); }

    /// The title's download was cancelled.
    void updateProgress(const BookPtr& book) { m_queue.removeDownload(book->id()); }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    void updateDownloadCount();
    void updateBar();
    void showDownloadDetails();

    DownloadQueue m_queue;
    ProgressIndicatorViewController* m_bar;
    BasicButton* m_detailsButton;
    QPointer<Popovers> m_popover;
};

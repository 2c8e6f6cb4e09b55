/*
 * Presents the download queue it owns as a strip with a bar and a button. Changes in the list
 * renew the count, the bar and the strip's visibility, while changes in progress touch only the
 * bar. Pressing the button opens a popover whose content watches the same queue.
 */
#include "features/library/downloads/DownloadsViewController.h"

#include "core/Colors.h"
#include "features/library/downloads/DownloadsDetailsViewController.h"
#include "ui/buttons/BasicButton.h"
#include "ui/containers/ProgressIndicatorViewController.h"
#include "ui/popups/Popovers.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"

#include <QBoxLayout>
#include <QPainter>

DownloadsViewController::DownloadsViewController(QWidget* parent)
    : BasicView(parent), m_bar(new ProgressIndicatorViewController(ProgressType::Bar)),
      m_detailsButton(new BasicButton(QString(), BasicButton::Look::Primary))
{
    setBackgroundColor(Colors::PaletteAllOnes);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    m_detailsButton->setFont(Fonts::system(12));

    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(Spacing::medium, Spacing::small, Spacing::medium, Spacing::small);
    row->setSpacing(Spacing::medium);
    row->addWidget(m_bar, 1);
    row->addWidget(m_detailsButton);
    m_bar->showProgress(true);

    connect(m_detailsButton, &BasicButton::pressed, this, &DownloadsViewController::showDownloadDetails);
    // Set up after the widgets, since a subscription delivers the current value at once. The empty
    // queue therefore hides the strip from the start.
    m_queue.downloads.subscribe(this, [this] { updateDownloadCount(); });
    m_queue.currentProgress.subscribe(this, [this] { updateBar(); });
}

void DownloadsViewController::updateDownloadCount()
{
    const qsizetype count = m_queue.downloads.value().size();
    const QString text =
        (count == 1 ? tr("%1 download in progress...") : tr("%1 downloads in progress...")).arg(count);
    m_detailsButton->setTitle(text);
    m_detailsButton->setToolTip(text);
    m_bar->setProgressLabel(text);
    // The bar also depends on the number of downloads, so a change in the list must refresh it
    // even if the fraction stays the same.
    updateBar();
    setVisible(count > 0); // the popover closes when its button is hidden
}

void DownloadsViewController::updateBar()
{
    // When a title is dropped, the queue sets the progress before the list, so this may run with
    // the old count first. updateDownloadCount then calls it again with the new one.
    m_bar->setProgress(m_queue.currentProgress.value(), double(m_queue.downloads.value().size()));
}

void DownloadsViewController::showDownloadDetails()
{
    // The pointer becomes null when the popover is destroyed, so only one that still exists is
    // closed. Each showing gets new content.
    if (m_popover)
        m_popover->closePopup();
    m_popover = new Popovers(
        new DownloadsDetailsViewController(m_queue),
        {.title = tr("Download Details"), .sourceView = m_detailsButton, .preferredEdge = Qt::TopEdge});
    m_popover->show();
}

void DownloadsViewController::paintEvent(QPaintEvent* event)
{
    // The base class paints first, so that its background does not cover the one-pixel separator
    // along the top edge.
    BasicView::paintEvent(event);
    QPainter(this).fillRect(0, 0, width(), 1, Colors::separator.resolved());
}

/*
 * Shows the first title of the queue as the current download and the rest in a table. It keeps no
 * list of its own: each change in the queue's downloads runs showDownloads, which replaces the
 * current item only if the first title is another one. The bar follows the queue's progress
 * directly.
 */
#include "features/library/downloads/DownloadsDetailsViewController.h"

#include "features/library/downloads/DownloadDetailsItem.h"
#include "features/library/downloads/DownloadQueue.h"
#include "ui/containers/LayoutHelpers.h"
#include "ui/containers/ProgressIndicatorViewController.h"
#include "ui/lists/BasicTableView.h"
#include "ui/support/DelayedFocus.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/support/TabOrder.h"
#include "ui/text/HeaderTextField.h"

#include <QBoxLayout>

namespace {

constexpr int popoverWidth = 420;
constexpr int tallestTable = 256;

QWidget* makeHeader(const QString& text)
{
    auto* header = new HeaderTextField(text);
    header->setFont(Fonts::bold(14));
    header->setContentsMargins(Spacing::small, Spacing::small, Spacing::small, Spacing::tiny);
    return header;
}

} // namespace

DownloadsDetailsViewController::DownloadsDetailsViewController(const DownloadQueue& queue, QWidget* parent)
    : QWidget(parent), m_currentHolder(new QWidget), m_pendingSection(new QWidget),
      m_table(new BasicTableView)
{
    setFixedWidth(popoverWidth);

    auto* bar = new ProgressIndicatorViewController(ProgressType::Bar);
    bar->setProgressLabel(tr("Currently Downloading:"));
    auto* barRow = new QHBoxLayout;
    barRow->setContentsMargins(Spacing::small, 0, Spacing::small, Spacing::small);
    barRow->addWidget(bar);

    m_table->setAccessibleName(tr("Pending Downloads:"));
    m_table->configure<BookViewModelPtr>(&BookViewModel::bookid, [](int, const BookViewModelPtr& book) {
        return new DownloadDetailsItem(book, DownloadDetailsItem::Place::Pending);
    });
    // The table is as tall as its rows up to the limit: a height of 180 is kept, while 400 becomes
    // 256.
    connect(m_table, &BasicTableView::resized, this,
            [this](int height) { m_table->setFixedHeight(std::min(height, tallestTable)); });

    auto* pending = new QVBoxLayout(m_pendingSection);
    pending->setContentsMargins({});
    pending->setSpacing(0);
    pending->addWidget(makeHeader(tr("Pending Downloads:")));
    pending->addWidget(m_table);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(QMargins() + Spacing::tiny);
    column->setSpacing(0);
    column->addWidget(makeHeader(tr("Currently Downloading:")));
    column->addWidget(m_currentHolder);
    column->addLayout(barRow);
    column->addWidget(m_pendingSection);
    bar->showProgress(true);

    // Subscribing comes last because a published value is delivered at once, so showDownloads can
    // run inside this constructor and needs the holder, table and section in place. The bar is the
    // receiver here because the callback uses nothing else.
    queue.currentProgress.subscribe(bar, [bar](double fraction) { bar->setProgress(fraction); });
    queue.downloads.subscribe(this,
                              [this](const QList<BookViewModelPtr>& downloads) { showDownloads(downloads); });
}

void DownloadsDetailsViewController::showDownloads(const QList<BookViewModelPtr>& downloads)
{
    // Also guards the call to first() below, which needs a list that is not empty.
    if (downloads.isEmpty())
        return; // the popover is closing
    showCurrentDownload(downloads.first());
    // With a single download this leaves the table empty, and the section is hidden along with its
    // header.
    m_table->updateContent(downloads.mid(1));
    m_pendingSection->setVisible(downloads.size() > 1);
}

void DownloadsDetailsViewController::showCurrentDownload(const BookViewModelPtr& book)
{
    // The list is also published when only the titles behind the first change. Keeping the item in
    // that case preserves the focus on its Cancel button.
    const BookViewModelPtr former = std::exchange(m_current, book);
    if (former == book)
        return;
    // Must be read before myPresent replaces the item that may hold the focus. On the first call
    // the holder is still empty, so this is false and the null `former` is not used below.
    const bool hadFocus = m_currentHolder->isAncestorOf(focusWidget());
    auto* item = new DownloadDetailsItem(book, DownloadDetailsItem::Place::Current);
    myPresent(item, m_currentHolder);

    // If the former title is back in the cloud, as after a cancel, the focus moves on to the new
    // Cancel button. Otherwise it goes to this widget, where a key press reaches no button.
    if (QWidget* cancel = firstFocusableIn(item)) {
        // The new item was created after the table and would come behind it in the tab order.
        arrangeTabOrder({m_currentHolder, m_table});
        // A key that comes just too late to cancel a download must not cancel the next.
        if (hadFocus)
            (former->downloadState.value() == DownloadState::bookInCloud ? cancel : this)->setFocus();
    }
}

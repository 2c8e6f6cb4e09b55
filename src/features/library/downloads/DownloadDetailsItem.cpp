/*
 * Lays out one download as a body, with cover and texts, beside a Cancel button. Pressing Cancel
 * only tells the title to stop. The item does not remove itself, but goes when its owner reacts to
 * the change in the list of downloads. Pending items are also set up as list rows with focus and a
 * hover colour, which the current one goes without.
 */
#include "features/library/downloads/DownloadDetailsItem.h"

#include "core/Colors.h"
#include "features/covers/CoverName.h"
#include "features/covers/CoverThumbnail.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/MirroredMargins.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>

namespace {

// `help` must contain %1, which the text replaces. The full text thus stays available in the tool
// tip and the description when two lines are too few for it.
BasicLabel* makeLabel(const QString& text, const QFont& font, const QString& help)
{
    auto* label = new BasicLabel(text, font, Colors::PaletteBrighterText);
    label->setMaxLines(2);
    label->setToolTip(help.arg(text));
    label->setAccessibleDescription(label->toolTip());
    return label;
}

} // namespace

DownloadDetailsItem::DownloadDetailsItem(const BookViewModelPtr& book, Place place, QWidget* parent)
    : BasicTableCellView(parent)
{
    book->setActive(true);
    auto* body = new BasicView;
    fillBody(body, book);

    auto* cancel = new BasicButton(tr("Cancel"), BasicButton::Look::Primary);
    cancel->setToolTip(tr("No, don't download the book right now."));
    // The state is read at the press, since the download may have ended after the item was made.
    // An unknown state counts as in the cloud, so nothing is cancelled. The captured pointer keeps
    // the title alive as long as the connection.
    connect(cancel, &BasicButton::pressed, this, [book] {
        if (book->downloadState.value().value_or(DownloadState::bookInCloud).isDownloading())
            book->cancelDownload();
    });

    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(mirroredMargins(Spacing::tiny, Spacing::tiny, Spacing::small, Spacing::tiny));
    row->setSpacing(Spacing::small);
    row->addWidget(body, 1);
    row->addWidget(cancel);

    if (place == Place::Pending) {
        makeRow(body, *book->book);
        setItemsResponders({body, cancel});
    }
}

void DownloadDetailsItem::fillBody(BasicView* body, const BookViewModelPtr& book)
{
    auto* cover = new CoverThumbnail(book);
    cover->setAccessibleName(coverAccessibleName(*book));

    const MetadataPtr metadata = book->book->metadata();
    auto* texts = new QVBoxLayout;
    texts->setSpacing(Spacing::tiny);
    // This stretch and the one after the labels share the spare height, which centres the texts
    // beside the cover.
    texts->addStretch();
    texts->addWidget(makeLabel(book->book->title(), Fonts::medium(16), tr("Book Title: %1")));
    // A title without metadata gets an empty author label.
    texts->addWidget(
        makeLabel(metadata ? metadata->getAuthor() : QString(), Fonts::system(15), tr("Author: %1")));
    texts->addStretch();

    auto* row = new QHBoxLayout(body);
    row->setContentsMargins(QMargins() + Spacing::tiny);
    row->setSpacing(Spacing::medium);
    row->addWidget(cover);
    row->addLayout(texts, 1);
}

void DownloadDetailsItem::makeRow(BasicView* body, const Book& book)
{
    body->setAcceptsFirst(true);
    body->setCornerRadius(Metrics::controlRadius);
    setAccessibleRole(body, QAccessible::ListItem, tr("Download Book"));
    body->setToolTip(tr("Download Book %1").arg(book.title()));
    body->setAccessibleDescription(body->toolTip());

    setCornerRadius(Metrics::controlRadius);
    // These are the signals of the whole item, not of the body, so the highlight covers the area
    // around the Cancel button too.
    connect(this, &BasicView::enteredTrackingArea, this,
            [this] { setBackgroundColor(Colors::PaletteDefaultBackground); });
    connect(this, &BasicView::leftTrackingArea, this, [this] { setBackgroundColor(Colors::clear); });
}

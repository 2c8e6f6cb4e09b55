/*
 * Shows one title's cover as a pressable card and keeps two badges in its corner in step with the
 * title's download state. The constructor does all the wiring: it makes the title active,
 * subscribes to its state, puts up the default cover and then starts the load whose result
 * replaces it. The view is tied to this one title, as nothing here can change it.
 */
#include "features/library/details/BookCoverView.h"

#include "core/BrandImages.h"
#include "core/Colors.h"
#include "features/covers/CoverName.h"
#include "features/covers/CoverPicture.h"
#include "features/library/downloads/BookDownloadIndicatorView.h"
#include "ui/images/TintedImageView.h"
#include "ui/support/Accessibility.h"

#include <QGridLayout>

namespace {

constexpr int badgeInset = 6;

}

BookCoverView::BookCoverView(const BookViewModelPtr& book, QSize cardSize, int iconSize, QWidget* parent)
    : BasicImageView(parent)
{
    setFixedSize(cardSize);
    setScaling(Qt::KeepAspectRatioByExpanding);
    setCornerRadius(Spacing::tiny);
    setShadow({.color = Colors::black30, .radius = 4});
    setAcceptsFirst(true);
    setAccessibleRole(this, QAccessible::Button);
    connect(this, &BasicView::pressed, book.get(), &BookViewModel::openOrDownload);

    auto* indicator = new BookDownloadIndicatorView;
    indicator->setFixedSize(iconSize, iconSize);
    auto* checkmark =
        new TintedImageView("checkmark.circle.fill", iconSize, Colors::PaletteBrandPrimary.light());
    checkmark->setSurface({.background = Colors::colorFFFFFF, .cornerRadius = qreal(iconSize)});
    setAccessibilityHidden(checkmark);

    auto* corner = new QGridLayout(this);
    corner->setContentsMargins(QMargins() + badgeInset);
    // Both badges share one grid cell, and their visibility decides which is seen. The mouse
    // passes through them, so a press on a badge still counts as a press on the cover.
    for (QWidget* badge : QWidgetList{indicator, checkmark}) {
        badge->setAttribute(Qt::WA_TransparentForMouseEvents);
        corner->addWidget(badge, 0, 0, Qt::AlignTop | Qt::AlignTrailing);
    }

    book->setActive(true);
    book->downloadState.subscribe(this, [=, this](const std::optional<DownloadState>& known) {
        // A state that is not yet known is shown like that of a title in the cloud, so the check
        // mark stays hidden until the title is known to be on the device.
        const DownloadState state = known.value_or(DownloadState::bookInCloud);
        indicator->setProgress(state.fraction);
        indicator->setVisible(state.isDownloading());
        checkmark->setVisible(state == DownloadState::bookOnDevice);
        setAccessibleName(coverAccessibleName(*book));
    });
    setImage(defaultBookCover());
    loadCover(book);
}

Job<> BookCoverView::loadCover(BookViewModelPtr book)
{
    // The card of 120 by 160 in the details asks for a picture of 240 by 320.
    setImage(co_await loadCoverPicture(this, book, size() * 2)); // large enough to fill the card when cropped
}

/*
 * Puts the whole of a title's details into one column: cover, heading and Close button in a row,
 * then the facts, and the device actions at the foot. The buttons act on the library or directly
 * on the title's model. The view keeps no members of its own, so the connections hold what they
 * need.
 */
#include "features/library/details/BookInfoView.h"

#include "features/library/details/BookCoverView.h"
#include "features/library/details/BookFactsView.h"
#include "features/library/details/BookHeadingView.h"
#include "features/library/details/DeviceCopyActionsView.h"
#include "features/library/model/LibraryActions.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/MirroredMargins.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>

namespace {

constexpr QSize coverSize(120, 160);
constexpr int badgeSize = 18;
constexpr int mostValueLines = 2;

} // namespace

BookInfoView::BookInfoView(const BookViewModelPtr& book, LibraryActions& library, QWidget* parent)
    : QWidget(parent)
{
    auto* closeButton = BasicButton::withImage("x_medium_icon", tr("Close Panel"), this);
    // The library is the receiver as well as the captured reference, so the connection ends if the
    // library is destroyed first.
    connect(closeButton, &BasicButton::pressed, &library,
            [&library] { library.closeBookInfoPanel(true, true); });

    auto* header = new QHBoxLayout;
    header->setContentsMargins(mirroredMargins(Spacing::large, Spacing::medium, Spacing::small, 0));
    header->setSpacing(Spacing::medium);
    header->addWidget(new BookCoverView(book, coverSize, badgeSize), 0, Qt::AlignTop);
    header->addWidget(new BookHeadingView(*book), 1);
    header->addWidget(closeButton, 0, Qt::AlignTop);

    auto* copy = BasicButton::withImage("copy-icon", tr("Copy URL"));
    // The lambda holds its own copy of the pointer, as the constructor's reference parameter is
    // gone by the time of a press.
    connect(copy, &BasicButton::pressed, &library, [&library, book] { library.copyBookURL(book); });
    auto* facts = new BookFactsView(*book->book, mostValueLines, this);
    // The address is set once from the book and does not follow onlineURL, unlike in
    // BookDetailsViewController.
    facts->addIdentifiers(book->bookid, copy)->setText(book->book->urlString());

    auto* actions = new DeviceCopyActionsView(*book, this);
    connect(actions, &DeviceCopyActionsView::checkForUpdatesPressed, &library,
            [&library, book] { library.checkForBookUpdate(book, true); });
    // Removal goes straight to the model here, without closing the panel first.
    connect(actions, &DeviceCopyActionsView::removePressed, book.get(), &BookViewModel::removeFromDevice);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addLayout(header);
    column->addWidget(facts);
    column->addStretch(1);
    column->addWidget(actions);
}

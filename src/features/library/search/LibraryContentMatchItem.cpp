/*
 * Builds one row of the content results from three parts: cover, texts and results button. The
 * cover and the texts emit firstHitWanted, while the button and the rest of the row emit
 * allHitsWanted with the widget that should get the focus back. The row also keeps the library
 * informed, making its title the selected one when one of its buttons gains the focus. The cover's
 * wording follows the download state.
 */
#include "features/library/search/LibraryContentMatchItem.h"

#include "core/Colors.h"
#include "features/covers/CoverThumbnail.h"
#include "features/library/model/LibraryActions.h"
#include "features/library/search/ResultsHeading.h"
#include "features/library/shelves/cards/LXCollectionDataSourceItem.h"
#include "ui/buttons/ButtonWithTwoImages.h"
#include "ui/containers/LayoutHelpers.h"
#include "ui/support/Accessibility.h"
#include "ui/support/CountedClick.h"
#include "ui/support/Fonts.h"
#include "ui/support/MirroredMargins.h"
#include "ui/support/PlainText.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>

LibraryContentMatchItem::LibraryContentMatchItem(const BookContentSearchResultsViewModel& match,
                                                 const QString& query, LibraryActions& library)
{
    const BookViewModelPtr& book = match.bookViewModel;
    book->setActive(true);
    setAcceptsFirst(false);
    setNames(match.name());
    // The two-argument arg() fills both places in one pass, so a query that itself contains “%2”
    // is left as typed. makeResultsButton reads this tooltip back, so it must be set before that
    // call.
    setPlainToolTip(this, tr("View all content search results for “%1” in “%2”").arg(query, match.name()));

    BasicButton* cover = makeCover(book);
    BasicButton* results = makeResultsButton(match.results.getTextHits()->tokens().size());
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(
        mirroredMargins(Spacing::large, Spacing::medium, Spacing::medium, Spacing::medium));
    row->setSpacing(Spacing::medium);
    row->addWidget(cover);
    row->addLayout(makeTexts(book), 1);
    row->addWidget(results, 0, Qt::AlignVCenter);
    setItemsResponders({cover, results});

    // A press on the row itself names the cover as the widget to return to.
    connect(this, &BasicView::pressed, this, [this, cover] { emit allHitsWanted(cover); });
    // The slot works on the library and its own copy of the book pointer, not on the row.
    connect(&cover->countedClick(), &CountedClick::pending, &library,
            [&library, book] { library.titlePressed.send(book); });
    for (BasicButton* control : {cover, results}) {
        // Not given up with the focus, which the menu bar takes before it acts on the title.
        connect(control, &BasicButton::focusChange, &library, [&library, book](bool focused) {
            if (focused)
                library.selectedBookViewModel.set(book);
        });
    }
}

BasicButton* LibraryContentMatchItem::makeCover(const BookViewModelPtr& book)
{
    auto* picture = new CoverThumbnail(book);
    // Lets clicks on the picture through to the button beneath, which handles them.
    picture->setAttribute(Qt::WA_TransparentForMouseEvents);
    // The button carries the name and description, so a screen reader needn't stop at the picture
    // as well.
    setAccessibilityHidden(picture);

    auto* cover = new BasicButton(this);
    cover->setFixedSize(CoverThumbnail::coverSize);
    addFullViewConstraints(picture, cover);
    connect(cover, &BasicButton::pressed, this, &LibraryContentMatchItem::firstHitWanted);
    // The cover's name, tooltip and description are set nowhere else, so a change of wording
    // belongs here.
    book->downloadState.subscribe(cover, [cover, book](const std::optional<DownloadState>& state) {
        // An empty optional equals no state, so a title whose state is unknown is offered for
        // download.
        const bool isOnDevice = state == DownloadState::bookOnDevice;
        cover->setAccessibleName(isOnDevice ? tr("Open book") : tr("Download Book"));
        cover->setToolTip(
            (isOnDevice ? tr("Open book %1") : tr("Download book %1")).arg(book->book->title()));
        cover->setAccessibleDescription(book->book->title());
    });
    return cover;
}

QLayout* LibraryContentMatchItem::makeTexts(const BookViewModelPtr& book)
{
    auto* texts = new QVBoxLayout;
    texts->setSpacing(Spacing::tiny);
    // Adds one line of text. It may be cut short, so the tooltip repeats it in full. The leading
    // alignment keeps the label no wider than it needs, which leaves the space beside it to the
    // row: a press on the words leads to the first hit, one beside them to all hits.
    const auto add = [&](const QString& text, const QString& toolTip, const QFont& font, DynamicColor color) {
        auto* label = new BasicLabel(text, font, color);
        label->setMaxLines(1);
        label->setToolTip(toolTip.arg(text));
        texts->addWidget(label, 0, Qt::AlignLeading);
        label->makePressable();
        connect(label, &BasicLabel::pressed, this, &LibraryContentMatchItem::firstHitWanted);
    };
    const LXCollectionDataSourceItem title(book);
    // Together with the stretch at the end this centres the texts vertically, also when there is
    // no author and the title stands alone.
    texts->addStretch();
    add(title.fullTitle(), tr("Book Title: %1"), Fonts::semibold(18), Colors::PaletteBrighterText);
    if (!title.author().isEmpty())
        add(title.author(), tr("Author: %1"), Fonts::system(14), Colors::PaletteNormalText);
    texts->addStretch();
    return texts;
}

BasicButton* LibraryContentMatchItem::makeResultsButton(qsizetype hitCount)
{
    auto* button = new ButtonWithTwoImages(this);
    button->setTitle(resultCountText(hitCount));
    button->setFont(Fonts::system(16));
    button->setImage("checkmark_circle_fill");
    // Points onwards in the reading direction, which is to the left in a right-to-left layout. It
    // is chosen once, when the row is made.
    button->setSecondImage(isRightToLeft() ? "chevron_left_large" : "chevron_right_list");
    button->setTextColor(Colors::PaletteLinkText);
    button->setMouseOverTextColor(Colors::PaletteBrighterText);
    button->setToolTip(toolTip());
    // This name takes the place of the visible title for a screen reader, so the count is given as
    // the description.
    button->setAccessibleName(tr("View all search results"));
    button->setAccessibleDescription(button->title());
    connect(button, &BasicButton::pressed, this, [this, button] { emit allHitsWanted(button); });
    return button;
}

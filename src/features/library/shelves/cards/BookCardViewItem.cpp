/*
 * Lays out a book card and fills it for whichever title the grid assigns to it. configure() drops
 * the previous title's subscriptions, stores the new item and fills cover, kinds and texts; later
 * download changes refresh just the names. prepareForReuse() empties the card again, so the focus
 * and action handlers check for an item. The card also publishes its title as the library's
 * selected one, both on a focus change and when a selected card is given another item.
 */
#include "features/library/shelves/cards/BookCardViewItem.h"

#include "clients/DateClient.h"
#include "features/covers/ExpiryText.h"
#include "features/covers/ResourceKindViewController.h"
#include "features/library/model/LibraryActions.h"
#include "features/library/shelves/cards/CardCoverView.h"
#include "features/library/shelves/cards/CardParts.h"
#include "ui/buttons/BasicButton.h"
#include "ui/lists/LXCollectionView.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/KeyboardAccess.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>

namespace {

// With the insets of CardCoverView this fills the card's width: 9 + 220 + 9 = 238. In height it
// takes 8 + 292 + 12 = 312 of the 456, which leaves 144 for the texts.
constexpr CoverShape coverShape{.size = {220, 292}, .fills = true};
// Shared by two opposite sides, so 5 on each, less than the smallest inset of 8.
constexpr int hoverGrowth = 10;
constexpr int focusBorderWidth = 3;
constexpr int cornerRadius = 14;
constexpr int titleLines = 3;
constexpr int lineGap = 2; // leaves room for three lines of a tall script
constexpr int daysOfWarning = 7;

} // namespace

BookCardViewItem::BookCardViewItem(LibraryActions& library, BookOptionsMenuCoordinator& optionsMenu,
                                   const LXCollectionView& collectionView)
    : m_library(library), m_optionsMenu(optionsMenu), m_collectionView(collectionView),
      m_cover(new CardCoverView(library, coverShape, hoverGrowth)), m_kinds(new ResourceKindViewController),
      m_menuButton(makeOptionsButton()),
      m_title(makeCardLabel(Fonts::medium(16), Colors::PaletteBrighterText, titleLines)),
      m_edition(makeCardLabel(Fonts::system(13), Colors::PaletteNormalText)),
      m_remark(makeCardLabel(Fonts::system(13), Colors::PaletteNormalText))
{
    m_title->setMaximumWidth(coverShape.size.width()); // so that it is laid out for this width alone
    setupViews();
    m_cover->includeName(m_title);
    connect(m_menuButton, &BasicButton::pressed, this, &BookCardViewItem::performAction);
}

void BookCardViewItem::setupViews()
{
    setFixedSize(cardSize);
    setCornerRadius(cornerRadius);
    setUseBasicFocusMe(false);

    auto* kindRow = new QHBoxLayout;
    kindRow->setSpacing(0);
    kindRow->addWidget(m_kinds);
    kindRow->addStretch();
    kindRow->addWidget(m_menuButton);

    auto* texts = new QVBoxLayout;
    // The same side margins as the cover's, so that the texts line up with its resting edges.
    texts->setContentsMargins(CardCoverView::inset.left(), 0, CardCoverView::inset.right(), 0);
    texts->setSpacing(lineGap);
    texts->addLayout(kindRow);
    texts->addWidget(m_title);
    texts->addWidget(m_edition);
    texts->addWidget(m_remark);
    texts->addStretch();

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(m_cover);
    column->addLayout(texts);
}

void BookCardViewItem::configure(const LXCollectionDataSourceItem& item, Remark remark)
{
    // Cleared before the item changes, so that no callback made for the previous title is left to
    // act on the new one.
    m_subscriptions.clear();
    m_item = item;
    item.activate();

    m_cover->configure(item);
    m_kinds->configure(item.resourceKinds());
    showCardText(m_title, item.displayTitle(), tr("Book Title: %1"));
    showCardText(m_edition, item.editionText().value_or(QString()), tr("Edition: %1"));
    showRemark(remark);
    m_subscriptions.add(item.downloadStatePublisher().subscribe(this, [this] { updateNames(); }));

    // A selected card can be given another title without a change of focus, and setFocused() would
    // not publish it then.
    if (isSelected())
        m_library.selectedBookViewModel.set(item.bookViewModel());
}

void BookCardViewItem::showRemark(Remark remark)
{
    // A reused card may still have the red that showExpiry() gave an earlier title.
    m_remark->setTextColor(Colors::PaletteNormalText);
    // For Expiry the line is first emptied, and thereby hidden; it stays so if showExpiry() finds
    // nothing to say.
    showCardText(m_remark, remark == Remark::Author ? m_item->author() : QString(), tr("Author: %1"));
    if (remark == Remark::Expiry && m_item->bookViewModel())
        showExpiry(*m_item->bookViewModel());
    setAccessibleDescription(m_remark->text()); // the name is that of the cover
}

void BookCardViewItem::showExpiry(const BookViewModel& book)
{
    const MetadataPtr metadata = book.book->metadata();
    if (!metadata || !metadata->shouldShowExpirationBadging())
        return;
    const QDateTime now = dependency<DateClient>().now();
    const double secondsLeft = book.secondsUntilExpiration();
    showCardText(m_remark, expiryText(secondsLeft, now).value_or(QString()));
    // Seven days are normally 604800 seconds: exactly that many turns the text red, one more does
    // not. There is no lower limit, so a title with zero or negative time left is red too.
    if (secondsLeft <= double(now.secsTo(now.addDays(daysOfWarning))))
        m_remark->setTextColor(Colors::PaletteRedError);
}

void BookCardViewItem::updateNames()
{
    // A download change that leaves the name as it was writes nothing.
    if (const QString name = m_item->cardName(m_item->displayTitle()); name != accessibleName()) {
        setAccessibleName(name);
        setToolTip(name);
    }
    nameOptionsButton(m_menuButton, m_item->optionsName());
}

void BookCardViewItem::setFocused(bool focused)
{
    const bool showsBorder = focused && isFullKeyboardAccessEnabled();
    // A width of 0 takes the border away again when the focus leaves.
    setBorder(Colors::PaletteLinkText, showsBorder ? focusBorderWidth : 0);
    setAccessibleSelected(this, isSelected());

    // The selection outlasts the focus, which the menu bar takes in order to act on it.
    m_library.selectedBookViewModel.set(isSelected() && m_item ? m_item->bookViewModel() : nullptr);
}

bool BookCardViewItem::performAction()
{
    // The menu button is passed along with the coordinator, whether the mouse or the keyboard
    // asked for the menu.
    if (m_item)
        m_item->showOptionsMenu(m_optionsMenu, m_menuButton);
    return true;
}

void BookCardViewItem::prepareForReuse()
{
    m_subscriptions.clear();
    m_cover->reset();
    m_item.reset();
}

bool BookCardViewItem::isSelected() const
{
    // Asked of the grid afresh instead of being stored, so a reused card cannot carry over an old
    // selection.
    return m_collectionView.selectedIndexPath() == indexPath();
}

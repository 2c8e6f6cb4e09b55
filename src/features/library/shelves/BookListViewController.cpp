/*
 * Lays out a shelf's page as one scrolling column: the introduction banner, the header with the
 * count and store buttons, then the grid and the empty page, of which one shows at a time.
 * Everything follows the shelf's list of books: each new list reaches showBooks(), which reloads
 * the grid and switches the parts when the shelf becomes empty or stops being so. Button presses
 * go the other way, to the shelf's model or to the library's actions. resizeEvent() sets the
 * column's margins, so the width of the cards' area is decided there and not by the grid.
 */
#include "features/library/shelves/BookListViewController.h"

#include "features/library/bookoptions/BookOptionsMenuCoordinator.h"
#include "features/library/shelves/AppkitLibraryViewController.h"
#include "features/library/shelves/NullLibraryViewController.h"
#include "features/library/shelves/OnBoardingViewController.h"
#include "features/library/shelves/PageHeading.h"
#include "features/library/shelves/cards/CardCoverView.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Animate.h"
#include "ui/support/DelayedFocus.h"
#include "ui/support/Fonts.h"
#include "ui/support/KeyboardAccess.h"
#include "ui/support/MirroredMargins.h"
#include "ui/support/Spacing.h"
#include "ui/text/HeaderTextField.h"
#include "ui/views/Divider.h"

#include <QBoxLayout>
#include <QScrollBar>

namespace {

constexpr auto initialFocusWait = 500ms;
constexpr auto emptyPageFocusWait = 1s;
constexpr auto onboardingCollapse = 500ms;
constexpr int wheelStep = 40;

/// What is above the grid lines up with the covers, not with the cards around them.
constexpr int coverInset = CardCoverView::inset.left();

BasicButton* headerButton(const QString& title, const QString& imageName, const QString& toolTip)
{
    auto* button = new BasicButton(title, BasicButton::Look::Plain);
    button->setFont(Fonts::system(14));
    button->setImage(imageName);
    button->setToolTip(toolTip);
    button->setTextColor(Colors::PaletteBrightText);
    button->setMouseOverTextColor(Colors::PaletteAllOnes);
    button->setMouseOverBackgroundColor(Colors::PaletteBrandSecondary);
    return button;
}

} // namespace

BookListViewController::BookListViewController(ShelfType type, LibraryActions& library,
                                               BookOptionsMenuCoordinator& optionsMenu, UserState& userState,
                                               QWidget* parent)
    : BasicScrollView(parent), m_shelf(type, library, userState), m_library(library)
{
    setAcceptsFirst(false);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    verticalScrollBar()->setSingleStep(wheelStep);
    connect(verticalScrollBar(), &QScrollBar::valueChanged, &optionsMenu,
            &BookOptionsMenuCoordinator::closeMenu);

    auto* page = new BasicView;
    // The opaque attribute below promises Qt that the page paints its whole area, and this
    // background keeps that promise. Without it, old pixels could remain on screen.
    page->setBackgroundColor(Colors::PaletteTOCBackground);
    page->setAttribute(Qt::WA_OpaquePaintEvent); // so that scrolling paints only what comes into sight
    setAccessibleRole(page, QAccessible::Pane, tr("%1 Page").arg(m_shelf.config.title));
    setDocumentView(page);

    auto* column = new QVBoxLayout(page);
    column->setSpacing(0);
    column->addWidget(m_onboarding = makeOnboarding());
    column->addLayout(makeHeader());
    m_grid = new AppkitLibraryViewController(m_shelf.config.gridName, library, optionsMenu);
    column->addWidget(m_grid, 1);
    m_emptyPage = new NullLibraryViewController(m_shelf.config, library.switches.shopNowEnabled);
    column->addWidget(m_emptyPage, 1);

    connect(m_emptyPage, &NullLibraryViewController::topPressed, this, [this] { m_shelf.openSupportPage(); });
    connect(m_emptyPage, &NullLibraryViewController::bottomPressed, this,
            [this] { m_library.openStoreInBrowser(true); });
    // Subscribing comes last because showBooks() uses the count, the banner, the grid and the
    // empty page, which must all exist by then. A shelf without a list is treated as an empty one.
    m_shelf.books.subscribe(
        this, [this](const std::optional<BookList>& books) { showBooks(books.value_or(BookList())); });
}

QWidget* BookListViewController::makeOnboarding()
{
    const ShelfViewModel::Config& config = m_shelf.config;
    auto* banner = new OnBoardingViewController({.icon = config.onboardingImage,
                                                 .welcome = config.introductionTitle,
                                                 .details = config.introductionParagraphs.join(' '),
                                                 .buttonTitle = config.helpTitle,
                                                 .buttonHelp = config.helpDescription});
    connect(banner, &OnBoardingViewController::buttonPressed, this, [this] { m_shelf.openSupportPage(); });
    connect(banner, &OnBoardingViewController::closePressed, this, [this, banner] {
        m_shelf.dismissOnboarding();
        // The host's height is fixed before the banner hides. Otherwise its layout would shrink to
        // the margins at once, and hideOnboarding(), which starts from the current height, would
        // have nothing left to animate.
        m_onboarding->setFixedHeight(m_onboarding->height());
        banner->hide();
        hideOnboarding();
    });

    // The host carries the margins around the banner, so they vanish along with it when the host
    // is hidden.
    auto* host = new QWidget;
    auto* margins = new QVBoxLayout(host);
    margins->setContentsMargins(coverInset, Spacing::small, coverInset, Spacing::large);
    margins->addWidget(banner);
    return host;
}

Job<> BookListViewController::hideOnboarding()
{
    // The starting height is captured by value, since the host's own height changes with every
    // step. From 120, a progress of 0.25 gives 90 and a progress of 1 gives 0.
    co_await animate(this, onboardingCollapse, QEasingCurve::InOutQuad,
                     [host = m_onboarding, height = m_onboarding->height()](double progress) {
                         host->setFixedHeight(qRound(height * (1 - progress)));
                     });
    m_onboarding->hide();
}

/// The buttons are level with the count, which keeps them clear of a notice in the window's corner.
QLayout* BookListViewController::makeHeader()
{
    m_count = new BasicLabel({}, Fonts::system(14), Colors::PaletteNormalText);
    // The label is at least as high as a control, so its text is level with the buttons, which are
    // aligned to the bottom of the header.
    m_count->setMinimumHeight(Metrics::controlHeight);

    auto* texts = new QVBoxLayout;
    texts->setSpacing(Spacing::small);
    texts->addWidget(makePageHeading(m_shelf.config.title));
    texts->addWidget(m_count, 0, Qt::AlignLeading);

    auto* header = new QHBoxLayout;
    // The last button's text ends where the covers do, not its own edge.
    header->setContentsMargins(mirroredMargins(coverInset, 0, coverInset - Spacing::small, Spacing::small));
    header->addLayout(texts, 1);
    header->addWidget(makeStoreButtons(), 0, Qt::AlignBottom);
    return header;
}

QWidget* BookListViewController::makeStoreButtons()
{
    auto* buttons = new QWidget;
    auto* row = new QHBoxLayout(buttons);
    row->setContentsMargins({});
    row->setSpacing(Spacing::small);

    const LibraryActions::Switches& switches = m_library.switches;
    if (switches.redeemEnabled) {
        m_redeem = headerButton(tr("Redeem Code"), "redeem_icon",
                                tr("Redeem book codes to instantly add books to your library."));
        connect(m_redeem, &BasicButton::pressed, &m_library, &LibraryActions::showRedeem);
        row->addWidget(m_redeem);
    }
    // The divider is needed only between two buttons; with one of them switched off it would stand
    // alone at the edge.
    if (switches.redeemEnabled && switches.shopNowEnabled)
        row->addWidget(new Divider(Qt::Vertical));
    if (switches.shopNowEnabled) {
        BasicButton* store = headerButton(tr("Store"), "IconsMiscellaneoustag", tr("Visit our online store"));
        connect(store, &BasicButton::pressed, this, [this] {
            m_library.closeBookInfoPanel(true, true);
            m_library.openStoreInBrowser(false);
        });
        row->addWidget(store);
    }
    return buttons;
}

void BookListViewController::takeFocusSoon()
{
    // Until a first list has arrived, the page counts as filled. The target is then the redeem
    // button, which is null when codes are switched off, and in that case the focus stays where it
    // is.
    QWidget* start = m_isEmpty.value_or(false) ? m_emptyPage->topButton() : m_redeem;
    if (start && isFullKeyboardAccessEnabled())
        focusAfter(initialFocusWait, start);
}

void BookListViewController::showBooks(const BookList& books)
{
    // The L in the placeholder groups digits by locale, so 1234 reads "1,234 Titles" in English.
    m_count->setText(books.size() == 1 ? tr("1 Title") : tr("%L1 Titles").arg(books.size()));
    // The count and the grid are updated for every list; what follows the early return is only for
    // a change between empty and filled.
    m_grid->reloadGrid(books);

    const bool isEmpty = books.isEmpty();
    // m_isEmpty starts without a value, which equals neither true nor false, so the first list
    // always gets past this check. After that, going from 5 books to 4 stops here, while going
    // from 1 to 0 continues.
    if (std::exchange(m_isEmpty, isEmpty) == isEmpty)
        return;
    m_onboarding->setVisible(!isEmpty && m_shelf.shouldShowOnboarding());
    m_count->setHidden(isEmpty);
    m_emptyPage->setVisible(isEmpty);
    m_grid->setHidden(isEmpty);
    // The content is swapped for another of a different height, so the page starts again from the
    // top.
    verticalScrollBar()->setValue(0);
    // Unlike takeFocusSoon(), this does not ask for full keyboard access.
    if (isEmpty)
        focusAfter(emptyPageFocusWait, m_emptyPage->topButton());
}

void BookListViewController::resizeEvent(QResizeEvent* event)
{
    // The scroll bar lies in the margin, so that the columns stay where they are when it comes and goes.
    constexpr int leading = Spacing::huge - coverInset;
    // The room is taken from width(), which includes the scroll bar, and not from the viewport.
    // With a width of 1000 and a leading margin of 30, the room is 940 whether or not the bar
    // shows.
    const int filled = AppkitLibraryViewController::widthFilledIn(width() - 2 * leading);
    // The trailing margin absorbs the difference. If all 940 are filled, it is 1000 - 30 - 940 =
    // 30 without a bar, and 985 - 30 - 940 = 15 beside a bar of 15. The grid is 940 wide both
    // times, and its columns do not move.
    widget()->layout()->setContentsMargins(
        mirroredMargins(leading, Spacing::large, viewport()->width() - leading - filled, Spacing::large));
    BasicScrollView::resizeEvent(event);
}

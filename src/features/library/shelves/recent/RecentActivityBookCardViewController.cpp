/*
 * Builds one card of the recent activity block and fills it with one book after another.
 * `configure` replaces the item, fills the cover and texts, and subscribes to the download state;
 * each new state then passes through `showState`, which renames the controls and the action
 * button. The button has no action of its own but hands its presses to the cover. While a control
 * of the card has the focus, the card's book is the library's selected one, which is how menus
 * know what to act on.
 */
#include "features/library/shelves/recent/RecentActivityBookCardViewController.h"

#include "core/Colors.h"
#include "features/covers/ResourceKindViewController.h"
#include "features/library/model/LibraryActions.h"
#include "features/library/shelves/cards/CardCoverView.h"
#include "features/library/shelves/cards/CardParts.h"
#include "ui/buttons/NewBigButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/CountedClick.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QApplication>
#include <QBoxLayout>
#include <QMenuBar>

namespace {

constexpr CoverShape coverShape{.size = {110, 146}};
constexpr int hoverGrowth = 6;
constexpr int actionWidth = 185;

} // namespace

RecentActivityBookCardViewController::RecentActivityBookCardViewController(
    LibraryActions& library, BookOptionsMenuCoordinator& optionsMenu, QWidget* parent)
    : BasicView(parent), m_library(library), m_cover(new CardCoverView(library, coverShape, hoverGrowth)),
      m_kinds(new ResourceKindViewController), m_menuButton(makeOptionsButton()),
      m_title(makeCardLabel(Fonts::medium(16), Colors::PaletteBrightText, 2)),
      m_edition(makeCardLabel(Fonts::system(14), Colors::PaletteNormalText)), m_actionButton(new NewBigButton)
{
    setupViews();
    bindControls(optionsMenu);
}

void RecentActivityBookCardViewController::setupViews()
{
    setSurface({Colors::PaletteAllOnes, Colors::separator, 1, Metrics::panelRadius});
    // The width hint is ignored, so a long title can't widen the card; its width comes from the
    // layout around it.
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    setAccessibleRole(this, QAccessible::Grouping);
    setAccessibleRole(m_cover, QAccessible::Button);

    m_actionButton->setMaximumWidth(actionWidth);

    auto* kindRow = new QHBoxLayout;
    kindRow->addWidget(m_kinds);
    kindRow->addStretch();
    kindRow->addWidget(m_menuButton);

    auto* texts = new QVBoxLayout;
    texts->setContentsMargins(Spacing::small, Spacing::tiny, Spacing::small, CardCoverView::inset.bottom());
    texts->setSpacing(Spacing::tiny);
    texts->addLayout(kindRow);
    texts->addWidget(m_title);
    texts->addWidget(m_edition);
    // Takes up the spare height, which keeps the action button at the bottom however many lines
    // the title has.
    texts->addStretch();
    texts->addSpacing(Spacing::tiny);
    texts->addWidget(m_actionButton);

    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(Spacing::small, Spacing::small, Spacing::small, Spacing::tiny);
    row->setSpacing(0);
    row->addWidget(m_cover, 0, Qt::AlignTop);
    row->addLayout(texts, 1);
}

void RecentActivityBookCardViewController::bindControls(BookOptionsMenuCoordinator& optionsMenu)
{
    // The coordinator is captured by reference and has to outlive the card. `m_item` is empty
    // while the card has no title.
    connect(m_menuButton, &BasicButton::pressed, this, [this, &optionsMenu] {
        if (m_item)
            m_item->showOptionsMenu(optionsMenu, m_menuButton);
    });
    connect(&m_actionButton->countedClick(), &CountedClick::downChanged, m_cover,
            &CardCoverView::noteMouseDown);
    // Both ways of acting on the title, by cover and by button, thus run through the same code.
    connect(m_actionButton, &BasicButton::pressed, m_cover, &CardCoverView::takeAction);
    m_cover->includeName(m_title);

    for (BasicButton* button : QList<BasicButton*>{m_menuButton, m_actionButton}) {
        connect(button, &BasicButton::focusChange, this, [this](bool focused) {
            // A menu takes the focus in order to act on the selected title.
            if (!focused
                && (QApplication::activePopupWidget() || qobject_cast<QMenuBar*>(window()->focusWidget())))
                return;
            // Losing the focus clears the selection, except in the case above; gaining it on a
            // card without a title sets null too.
            m_library.selectedBookViewModel.set(focused && m_item ? m_item->bookViewModel() : nullptr);
        });
    }
}

void RecentActivityBookCardViewController::configure(const BookViewModelPtr& book)
{
    // Must come first: `showState` dereferences `m_item`, so the old subscription has to be gone
    // before the item is replaced or emptied.
    m_subscriptions.clear();
    setVisible(book != nullptr);
    if (!book) {
        m_item.reset();
        m_cover->reset();
        return;
    }
    // The item is stored before anything else uses it, since `showState` and `actionTitle` read
    // the member. `activate` comes ahead of the subscription below, so that a stale download state
    // is already corrected when the card starts listening.
    const LXCollectionDataSourceItem& item = m_item.emplace(book);
    item.activate();

    setAccessibleName(item.fullTitle());
    m_cover->configure(item);
    m_kinds->configure(item.resourceKinds());
    showCardText(m_title, item.displayTitle());
    showCardText(m_edition, item.editionText().value_or(QString()));
    m_subscriptions.add(item.downloadStatePublisher().subscribe(
        this, [this](const std::optional<DownloadState>& state) { showState(state); }));

    // When the focus is already inside the card, no focus change will report the new book, so the
    // selection is updated here.
    if (isAncestorOf(QApplication::focusWidget()))
        m_library.selectedBookViewModel.set(book);
}

void RecentActivityBookCardViewController::showState(const std::optional<DownloadState>& state)
{
    // The names depend on whether the book is downloaded, so they are renewed with each state and
    // not just in `configure`.
    m_cover->setAccessibleName(m_item->cardName(m_item->fullTitle()));
    nameOptionsButton(m_menuButton, m_item->optionsName());
    m_actionButton->applyTitle(actionTitle(state));
}

QString RecentActivityBookCardViewController::actionTitle(const std::optional<DownloadState>& state) const
{
    if (!m_item->isEBook())
        return tr("Access Code Instructions");
    // Arrival is tested before downloading, so a state that has arrived offers reading even if it
    // isn't `bookOnDevice`. An unset state falls through to "Download Book".
    if (state == DownloadState::bookOnDevice || (state && state->hasArrived()))
        return tr("Continue Reading");
    return state && state->isDownloading() ? tr("Cancel Download") : tr("Download Book");
}

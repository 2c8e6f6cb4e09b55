/*
 * Lays out the flashcards tab as a header, a stack of three pages and a footer, and keeps them in
 * step with the coordinator. Buttons call the coordinator, its published state changes, and
 * showPage() then picks the page, moves the focus if its holder is about to vanish, and refreshes
 * the header. The order of construction matters: the header's buttons come before the
 * subscriptions, and pages and footer before the first showPage().
 */
#include "features/study/flashcards/WorkbookFlashcardsViewController.h"

#include "core/Colors.h"
#include "features/study/common/TabHeader.h"
#include "features/study/flashcards/FlashcardCardsViewController.h"
#include "features/study/flashcards/FlashcardDecksViewController.h"
#include "features/study/flashcards/FlashcardPanelCoordinator.h"
#include "features/study/flashcards/FlashcardsNullViewController.h"
#include "ui/buttons/BasicButton.h"
#include "ui/containers/ProgressIndicatorViewController.h"
#include "ui/support/FocusRing.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/HeaderTextField.h"
#include "ui/views/Divider.h"

#include <QBoxLayout>
#include <QStackedLayout>

namespace {

// At a height of 249 the footer is hidden, and at 250 it shows.
constexpr int leastHeightForFooter = 250;

} // namespace

WorkbookFlashcardsViewController::WorkbookFlashcardsViewController(FlashcardPanelCoordinator& coordinator)
    : m_coordinator(coordinator), m_header(new TabHeader(tr("My Decks")))
{
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(m_header);
    // Nothing below is built in this case, which is why resizeEvent() tests for the footer.
    if (!coordinator.flashcardDeckListViewModel.isAvailable()) {
        column->addWidget(
            EmptyPage::notice(tr("Flashcards are unavailable for this book."), "iconflashcards"));
        return;
    }

    configureHeader();
    m_pages = new QStackedLayout;
    column->addLayout(m_pages, 1);
    // Before the lists subscribe, so that a page is showing by the time its editor asks for the focus.
    followCoordinator();
    // The pages are added in the order of the Page values, since showPage() uses these as indexes
    // into the stack.
    m_pages->addWidget(new FlashcardsNullViewController);
    m_pages->addWidget(m_decks = new FlashcardDecksViewController(coordinator));
    m_pages->addWidget(new FlashcardCardsViewController(coordinator));
    column->addWidget(new Divider);
    column->addWidget(m_footer = makeFooter());
    // This shows the first page and header, so it needs the deck list and the footer's progress
    // indicator to exist.
    followOpenedDeck();

    // Comes last because it sets all four buttons at once when it subscribes, and the footer makes
    // one of them.
    coordinator.inEditMode.subscribe(this, [this](bool isEditing) {
        for (QWidget* button : {m_backButton, m_studyButton, m_addButton, m_lastSyncButton})
            button->setEnabled(!isEditing);
    });
}

/// In a low window a card could not be seen whole while it is written.
void WorkbookFlashcardsViewController::resizeEvent(QResizeEvent*)
{
    if (m_footer)
        m_footer->setVisible(height() >= leastHeightForFooter);
}

void WorkbookFlashcardsViewController::configureHeader()
{
    m_backButton = BasicButton::withImage(isRightToLeft() ? "chevron_right_list" : "chevron_left_large",
                                          tr("Back to decks"));
    m_backButton->setImageColor(Colors::ThemeColor6A);
    m_studyButton = new BasicButton(tr("Study"), BasicButton::Look::Primary);
    m_studyButton->setToolTip(tr("Study Deck in Full Screen"));
    m_studyButton->setCornerRadius(FocusRingShape::round);
    // It has no name yet, because showPage() names it after what it would add.
    m_addButton = BasicButton::withImage("add", {});
    m_header->addLeading(m_backButton);
    m_header->addTrailing(m_studyButton);
    m_header->addTrailing(m_addButton);
    m_header->heading()->makePressable();

    connect(m_backButton, &BasicButton::pressed, &m_coordinator, &FlashcardPanelCoordinator::showDeckList);
    connect(m_addButton, &BasicButton::pressed, &m_coordinator, &FlashcardPanelCoordinator::addNewItem);
    connect(m_studyButton, &BasicButton::pressed, this, [this] {
        m_studyButton->setFocus(); // a row would not be there to come back to, once its card is marked
        if (const auto deck = m_coordinator.openedDeck.value())
            m_coordinator.studyDeck(deck);
    });
    // The heading can be pressed on every page, but it leads back only from an open deck.
    connect(m_header->heading(), &BasicLabel::pressed, this, [this] {
        if (m_coordinator.openedDeck.value())
            m_coordinator.showDeckList();
    });
}

QWidget* WorkbookFlashcardsViewController::makeFooter()
{
    m_lastSyncButton = new BasicButton;
    m_lastSyncButton->setFont(Fonts::system(12));
    m_lastSyncButton->setTextColor(Colors::PaletteUnselectedButton);
    connect(m_lastSyncButton, &BasicButton::pressed, &m_coordinator,
            &FlashcardPanelCoordinator::refreshDeckList);
    // The decks are on this device alone, so it must not read as if they had been backed up.
    m_coordinator.flashcardDeckListViewModel.lastSynced.subscribe(this, [this](const QString& time) {
        m_lastSyncButton->setTitle(time.isEmpty() ? tr("Refresh") : tr("Last updated %1").arg(time));
    });
    m_progress = new ProgressIndicatorViewController;

    auto* footer = new QWidget;
    auto* row = new QHBoxLayout(footer);
    row->setContentsMargins(QMargins() + Spacing::tiny);
    row->addWidget(m_lastSyncButton, 0, Qt::AlignCenter);
    row->addWidget(m_progress);
    return footer;
}

void WorkbookFlashcardsViewController::followCoordinator()
{
    const FlashcardDeckListViewModel& list = m_coordinator.flashcardDeckListViewModel;
    // These skip the present values, as the stack has no pages yet. The constructor calls
    // followOpenedDeck() itself once they are there.
    m_coordinator.openedDeck.dropFirst().subscribe(this, [this] { followOpenedDeck(); });
    m_coordinator.deckEdit.dropFirst().subscribe(this, [this] { showPage(); });
    list.decks.dropFirst().subscribe(this, [this] { showPage(); });
    list.isLoading.dropFirst().subscribe(this, [this] { updateHeader(); });
}

void WorkbookFlashcardsViewController::followOpenedDeck()
{
    // Only the open deck's loading may drive the header, so the former deck is let go first.
    m_deckSubscriptions.clear();
    if (const auto deck = m_coordinator.openedDeck.value()) {
        // Remembered because openedDeck is already null when showPage() looks for the row to
        // return to.
        m_visitedDeck = deck->uuid;
        m_deckSubscriptions.add(deck->isLoading.subscribe(this, [this] { updateHeader(); }));
    }
    showPage();
}

void WorkbookFlashcardsViewController::showPage()
{
    const auto& decks = m_coordinator.flashcardDeckListViewModel.decks.value();
    // Naming the very first deck needs the list page for its editor, although there are no decks.
    // Without an edit, decks that are not loaded count as none.
    const bool hasDeckRows = m_coordinator.deckEdit.value() || (decks && !decks->isEmpty());
    const Page page = m_coordinator.openedDeck.value() ? Cards : hasDeckRows ? Decks : NoDecks;

    // What had the focus is about to be hidden. The button gets its new name first, for a screen reader.
    m_addButton->setToolTip(page == Cards ? tr("Add New Card") : tr("Add New Deck"));
    m_addButton->setAccessibleName(m_addButton->toolTip());
    // Worked out before the switch, as hiding a page takes the focus from whatever is in it.
    const bool losesFocus = page != m_pages->currentIndex() && isAncestorOf(window()->focusWidget());
    const bool leavesDeck = m_pages->currentIndex() == Cards && page == Decks;
    // On the way back from a deck the focus belongs in its row, which can take it only after the
    // list is showing. In other cases the button takes it beforehand.
    if (losesFocus && !leavesDeck)
        m_addButton->setFocus();
    m_pages->setCurrentIndex(page);
    // The deck may have been deleted meanwhile. Its row is then not found, and the button takes
    // the focus after all.
    if (losesFocus && leavesDeck && !m_decks->focusDeck(m_visitedDeck))
        m_addButton->setFocus();
    updateHeader();
}

void WorkbookFlashcardsViewController::updateHeader()
{
    const FlashcardDeckViewModelPtr deck = m_coordinator.openedDeck.value();
    m_header->setTitle(deck ? deck->deck.title : tr("My Decks"));
    m_backButton->setVisible(deck != nullptr);
    m_studyButton->setVisible(deck && deck->cards());
    // The indicator stands for the open deck's cards, or for the list when no deck is open. That
    // is why both loading states lead here.
    m_progress->showProgress(deck ? deck->isLoading.value()
                                  : m_coordinator.flashcardDeckListViewModel.isLoading.value());
}

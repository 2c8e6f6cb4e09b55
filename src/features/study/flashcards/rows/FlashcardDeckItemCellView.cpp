/*
 * Shows one deck with its title, its card count and buttons to delete, rename and study it.
 * Pressing the title, the count or the panel around them leads to `open()`, which hands the deck
 * to the coordinator. The coordinator carries out the other actions as well, deletion only after a
 * question. Title and count are read when the row is built, and nothing here updates them later.
 */
#include "features/study/flashcards/rows/FlashcardDeckItemCellView.h"

#include "core/Colors.h"
#include "features/study/flashcards/FlashcardPanelCoordinator.h"
#include "ui/buttons/BasicButton.h"
#include "ui/sheets/Question.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>

FlashcardDeckItemCellView::FlashcardDeckItemCellView(FlashcardPanelCoordinator& coordinator,
                                                     FlashcardDeckViewModelPtr deck)
    : FlashcardRow(coordinator), m_deck(std::move(deck))
{
    auto* column = new QVBoxLayout(panel());
    column->setContentsMargins(Spacing::tiny, Spacing::tiny, Spacing::tiny, Spacing::large);
    column->setSpacing(0);

    // The name and the count are added to the panel before the actions, although these stand above
    // them. Screen readers go by stacking order and so meet the deck's name before its buttons.
    QWidget* name = makeName();
    BasicButton* count = makeCardCount();
    column->addWidget(name);
    column->addWidget(count, 0, Qt::AlignHCenter);

    auto* actions = new QHBoxLayout;
    // Inserted at index 0 to put the bar on top. It must be in the column before `addAction()`
    // fills it, so that its buttons join the panel at once.
    column->insertLayout(0, actions);
    actions->addStretch();
    // The order of this list is the order of the controls: name and count first, so that the
    // delete button is not the first one reached.
    setItemsResponders({
        name,
        count,
        addAction(actions, "delete_card", tr("Delete deck"), [this] { confirmDeleteDeck(); }),
        addAction(actions, "edit", tr("Edit deck name"),
                  [this] { this->coordinator().editDeckName(*m_deck); }),
        addAction(actions, "play_card", tr("Study deck"), [this] { this->coordinator().studyDeck(m_deck); }),
    });

    panel()->setCursor(Qt::PointingHandCursor);
    connect(panel(), &BasicView::pressed, this, &FlashcardDeckItemCellView::open);
}

QWidget* FlashcardDeckItemCellView::makeName()
{
    const QString& title = m_deck->deck.title;
    auto* label = new BasicLabel(title, Fonts::system(17), Colors::PaletteNavbarAndButtonsForeground);
    // A title of more than three lines is cut off here; the tooltip set below still has all of it.
    label->setMaxLines(3);
    label->setAlignment(Qt::AlignCenter);
    // The view around the label speaks the title, so the label itself is kept from screen readers.
    setAccessibilityHidden(label);

    auto* name = new BasicView;
    name->setAcceptsFirst(true);
    name->setCornerRadius(Metrics::controlRadius);
    name->setToolTip(title);
    setAccessibleRole(name, QAccessible::Button, tr("Deck title %1").arg(title));
    name->setAccessibleDescription(tr("Deck %1, click to open").arg(title));
    connect(name, &BasicView::pressed, this, &FlashcardDeckItemCellView::open);

    auto* layout = new QVBoxLayout(name);
    layout->setContentsMargins(Spacing::medium, Spacing::tiny, Spacing::medium, Spacing::tiny);
    layout->addWidget(label);
    return name;
}

BasicButton* FlashcardDeckItemCellView::makeCardCount()
{
    const int count = m_deck->deck.cardCount;
    // With 0 cards the button invites in the brand colour, "Add cards"; 1 gives "1 card" and 7
    // gives "7 cards". All of them open the deck.
    const QString title = count == 0   ? tr("Add cards")
                          : count == 1 ? tr("1 card")
                                       : tr("%1 cards").arg(count);
    auto* button = new BasicButton(title, BasicButton::Look::Plain);
    button->setFont(Fonts::system(13));
    button->setTextColor(count == 0 ? Colors::PaletteBrandPrimary : Colors::PaletteLightText);
    button->setToolTip(count == 0 ? tr("Add cards") : tr("Show cards"));
    disableDuringEdits(button);
    connect(button, &BasicButton::pressed, this, &FlashcardDeckItemCellView::open);
    return button;
}

void FlashcardDeckItemCellView::open()
{
    coordinator().selectDeck(m_deck);
}

// The answer's action holds the coordinator and its own pointer to the deck, and nothing of this
// row. Cancel has the focus at first, so that a hasty Enter does not delete.
void FlashcardDeckItemCellView::confirmDeleteDeck()
{
    // Asked for the list, since this row may be made anew while the question is up.
    askQuestion(
        parentWidget(),
        {.title = tr("Are you sure you want to delete this deck?"),
         .question = tr("If you select Delete, all of your flashcards in \"%1\" will be permanently deleted.")
                         .arg(m_deck->deck.title),
         .trueChoice = tr("Delete"),
         .trueTooltip = tr("Yes, delete this deck"),
         .falseChoice = tr("Cancel"),
         .falseToolTip = tr("Cancel and do not delete deck"),
         .focusesFalseChoice = true,
         .owner = &coordinator(),
         .okMethod = [&panel = coordinator(), deck = m_deck] { panel.deleteDeck(deck); }});
}

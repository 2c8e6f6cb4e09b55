/*
 * Shows one card of a deck and turns it over when pressed. Both sides share one face and one
 * label, while a side that is an image has a picture widget of its own. `showSide()` refreshes all
 * of this from the side that `m_frontShowing` selects; flipping and the more button change the
 * state first and then call it. The label's resizes feed back into the more button, because the
 * number of lines depends on the width.
 */
#include "features/study/flashcards/rows/FlashcardCardItemCellView.h"

#include "core/Colors.h"
#include "features/study/flashcards/FlashcardPanelCoordinator.h"
#include "features/study/flashcards/model/BookImageModel.h"
#include "features/study/flashcards/model/CardAlignment.h"
#include "features/study/flashcards/rows/FlashcardPictureView.h"
#include "platform/Announcements.h"
#include "ui/buttons/LinkButton.h"
#include "ui/sheets/Question.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/TextBlock.h"
#include "ui/support/ViewAnimations.h"
#include "ui/support/WritingRelay.h"
#include "ui/text/BasicLabel.h"

#include <QGridLayout>

namespace {

constexpr auto flipDuration = 300ms;
constexpr int faceHeight = 160;
constexpr int collapsedLines = 5;
/// Unlike no limit, this still breaks a word that is wider than the card.
constexpr int expandedLines = 10'000;

} // namespace

// The front must be at index 0 and the back at index 1, as `shownSide()` expects.
FlashcardCardItemCellView::FlashcardCardItemCellView(FlashcardPanelCoordinator& coordinator,
                                                     const FlashcardCardViewModel& card, bool showsMark)
    : FlashcardRow(coordinator), m_sides{{{card.card.front}, {card.card.back}}},
      m_row(new QHBoxLayout(panel())), m_face(new BasicView), m_text(new BasicLabel),
      m_moreButton(new LinkButton)
{
    makeFace();
    m_moreButton->setFont(Fonts::system(14));
    m_moreButton->setHorizontalPadding(Spacing::small);
    m_moreButton->hide();
    connect(m_moreButton, &BasicButton::pressed, this, &FlashcardCardItemCellView::toggleMore);

    // The buttons lie over the face's margins.
    auto* layers = new QGridLayout;
    m_row->setContentsMargins(QMargins() + Spacing::tiny);
    m_row->setSpacing(0);
    m_row->addLayout(layers, 1);
    // The face, the more button and the actions share one grid cell. What is added later is
    // stacked higher, so the face goes in first and does not cover the buttons.
    layers->addWidget(m_face, 0, 0);
    layers->addWidget(m_moreButton, 0, 0, Qt::AlignBottom | Qt::AlignTrailing);
    auto* actions = new QHBoxLayout;
    layers->addLayout(actions, 0, 0, Qt::AlignTop | Qt::AlignTrailing);
    // The mark is the first item of the row, and making it also sets `m_markText`, so this must
    // precede `showSide()`, which puts that text in the face's description.
    if (showsMark)
        m_row->insertWidget(0, makeMark(card.currentProficiency()));

    // The face comes first, so that stepping through the rows never rests on a button that deletes.
    const QList<QWidget*> controls{
        m_face,
        m_moreButton,
        addAction(actions, "delete_card", tr("Delete card"),
                  [this, card] {
                      // Asked for the list, since this row may be made anew while the question is up.
                      askToDelete(
                          parentWidget(), tr("Delete this card?"), spokenText(card.card.front),
                          &this->coordinator(),
                          [&panel = this->coordinator(), uuid = card.card.uuid] { panel.deleteCard(uuid); });
                  }),
        addAction(actions, "edit", tr("Edit card"),
                  [&coordinator, card] { coordinator.editCard(card.card); }),
    };
    setItemsResponders(controls);
    // Who has just saved a card may go on writing the next.
    new WritingRelay(this, controls, [&coordinator] { coordinator.addNewItem(); });
    // Comes last, since it reads the pictures, the mark's text and the layouts made above.
    showSide(true);
}

void FlashcardCardItemCellView::makeFace()
{
    m_face->setAcceptsFirst(true);
    m_face->setCornerRadius(Metrics::controlRadius);
    m_face->setMinimumHeight(faceHeight);
    setAccessibleRole(m_face, QAccessible::Button);
    connect(m_face, &BasicView::pressed, this, &FlashcardCardItemCellView::flipCard);

    m_text->setTextColor(Colors::PaletteBrighterText);
    // The label gets its real width from the layout, after `showSide()` has run, so the lines are
    // counted again on each resize.
    m_text->installEventFilter(this);
    // The face carries the same text in its accessible description; a reader would otherwise meet
    // it twice.
    setAccessibilityHidden(m_text);

    auto* layout = new QVBoxLayout(m_face);
    layout->addWidget(m_text);
    // Taken by reference, so that the picture is stored in `m_sides`. It stays null for a text
    // side, which `showSide()` checks.
    for (Side& side : m_sides) {
        if (!side.content.isImage())
            continue;
        auto* picture = new FlashcardPictureView;
        picture->load(BookImageModel{coordinator().book, side.content.value}.loadThumbnail());
        setAccessibilityHidden(picture);
        layout->addWidget(side.picture = picture);
    }
}

QWidget* FlashcardCardItemCellView::makeMark(ProficiencyType mark)
{
    auto* bar = new BasicImageView;
    const auto style = [&](const QString& image, DynamicColor color, const QString& text) {
        bar->setImage(image);
        bar->setImageColor(color);
        bar->setSurface({.background = color.withAlpha(0.16), .cornerRadius = Spacing::tiny});
        m_markText = text;
    };
    if (mark == ProficiencyType::iKnowIt)
        style("card_known", Colors::success, tr("Card marked as: I Know it"));
    else if (mark == ProficiencyType::iDontKnowIt)
        style("card_not_known", Colors::PaletteRedError, tr("Card marked as: I Don't Know it"));
    else
        style("card_unmarked", Colors::cloud6, tr("Card not marked as I know or Don't know"));
    bar->setContentsMargins(QMargins() + Spacing::tiny);
    bar->setToolTip(m_markText);
    bar->setAccessibleName(m_markText);
    return bar;
}

/// The side changes while the card stands on its edge.
void FlashcardCardItemCellView::flipCard()
{
    // A press is ignored until the side has changed; a second start would otherwise disturb the
    // turn under way.
    if (m_turn.isActive())
        return;
    animateFlip(panel(), flipDuration);
    // Half of 300 ms: the side changes after 150 ms. The announcement follows `showSide()`, so it
    // speaks the new side.
    m_turn.start(flipDuration / 2, [this] {
        showSide(!m_frontShowing);
        announceForAccessibility(spokenText(shownSide().content));
    });
}

void FlashcardCardItemCellView::showSide(bool front)
{
    // Set first, because `shownSide()` chooses by it.
    m_frontShowing = front;
    const Side& shown = shownSide();
    const bool isImage = shown.content.isImage();
    for (const Side& side : m_sides) {
        // Compared by address and not by content, so a card with the same picture on both sides
        // still shows one of them at a time.
        if (side.picture)
            side.picture->setVisible(&side == &shown);
    }
    m_text->setHidden(isImage);
    m_text->setFont(front ? Fonts::system(17) : Fonts::light(17));
    m_text->setMaxLines(shown.isExpanded ? expandedLines : collapsedLines);
    m_text->setAlignment(cardAlignment(shown.content.value));
    // An image's value identifies the picture and is no text to show. Emptying the label also
    // leaves `updateMoreButton()` nothing to count.
    m_text->setText(isImage ? QString() : shown.content.value);

    // Text keeps clear of the buttons above and below it; a picture uses nearly the full height
    // and leaves that room at its sides.
    const int top = isImage ? Spacing::small : Metrics::controlHeight;
    const int sides = isImage ? 2 * Metrics::controlHeight : Spacing::medium;
    m_face->layout()->setContentsMargins(sides, top, sides, top);
    m_face->setAccessibleName(front ? tr("Show back of card") : tr("Show front of card"));
    // Without a mark the text would end in a bare line break, which `trimmed()` removes.
    m_face->setAccessibleDescription((spokenText(shown.content) + '\n' + m_markText).trimmed());
    m_face->setToolTip(shown.content.metadata.value(LXFlashcardContentRecord::CaptionTitle));
    // Reversing the row moves the mark to the opposite edge, as if it had turned with the card.
    m_row->setDirection(front ? QBoxLayout::LeftToRight : QBoxLayout::RightToLeft);
    updateMoreButton();
}

void FlashcardCardItemCellView::toggleMore()
{
    // Kept for each side, so a front that was expanded is still so after two flips.
    shownSide().isExpanded = !shownSide().isExpanded;
    showSide(m_frontShowing);
}

void FlashcardCardItemCellView::updateMoreButton()
{
    // One line beyond the limit is enough to tell whether text is cut off: a sixth line shows the
    // button, five lines hide it. Measuring the whole text apart from the label's own limit keeps
    // "less" in view once it is expanded.
    const TextBlock text(m_text->text(), m_text->font(), m_text->width(), collapsedLines + 1);
    m_moreButton->setTitle(shownSide().isExpanded ? tr("less") : tr("more"));
    m_moreButton->setVisible(text.lineCount() > collapsedLines);
}

bool FlashcardCardItemCellView::eventFilter(QObject* watched, QEvent* event)
{
    if (watched == m_text && event->type() == QEvent::Resize)
        updateMoreButton();
    return FlashcardRow::eventFilter(watched, event);
}

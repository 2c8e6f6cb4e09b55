/*
 * Edits one card in a row of two side editors with a swap button between them. Both sides work on
 * inputs that belong to the shared edit, so a swap or a refused blank card is made known through
 * the edit's streams and not by one widget calling another. Saving, logging and starting the next
 * card go to the coordinator. Where the keyboard goes is decided by calling `focusText()` on a
 * side and, when it returns false, trying the next place.
 */
#include "features/study/flashcards/rows/FlashcardCardEditorCellView.h"

#include "features/study/flashcards/FlashcardPanelCoordinator.h"
#include "features/study/flashcards/picker/FlashcardFigurePickerViewController.h"
#include "features/study/flashcards/rows/FlashcardSideEditor.h"
#include "platform/Announcements.h"
#include "ui/buttons/BasicButton.h"
#include "ui/sheets/SheetTitlebarViewController.h"
#include "ui/text/TextViewWithPlaceholder.h"
#include "ui/views/Divider.h"

#include <QBoxLayout>

// The base is built first, so it reads `edit->error` before `edit` is moved from. The side editors
// must then use `m_edit`, which works because it is declared ahead of them.
FlashcardCardEditorCellView::FlashcardCardEditorCellView(FlashcardPanelCoordinator& coordinator,
                                                         FlashcardCardEdit edit)
    : FlashcardEditorRow(coordinator, edit->error), m_edit(std::move(edit)),
      m_front(new FlashcardSideEditor(
          {.caption = tr("Front"),
           .placeholder = tr("Front of card"),
           .figure = tr("Front card figure"),
           .insertFigure = tr("Select a Figure for card front"),
           .insertFigureTip =
               tr("Show the figure picker dialog and choose a figure for the front of the card"),
           .deleteFigureTip = tr("Delete the front card's figure")},
          m_edit->frontInput, coordinator.book)),
      m_back(new FlashcardSideEditor(
          {.caption = tr("Back"),
           .placeholder = tr("Back of card"),
           .figure = tr("Back card figure"),
           .insertFigure = tr("Select a Figure for card back"),
           .insertFigureTip =
               tr("Show the figure picker dialog and choose a figure for the back of the card"),
           .deleteFigureTip = tr("Delete the back card's figure")},
          m_edit->backInput, coordinator.book))
{
    fields()->addWidget(m_front);
    // Called between the two sides because it appends its error view to the fields: the message
    // lands right below the front.
    followBlankError();
    m_swapButton = addSwapButton();
    fields()->addWidget(m_back);
    setFieldControls(m_front->controls() + QList<QWidget*>{m_swapButton} + m_back->controls());

    for (FlashcardSideEditor* side : {m_front, m_back}) {
        connect(side, &FlashcardSideEditor::figureWanted, this, [this, side] { showFigurePicker(side); });
        coordinator.figureListViewModel.figuresByChapter.subscribe(
            side,
            [side](const QList<FiguresInTOCItem>& figures) { side->setOffersFigures(!figures.isEmpty()); });
    }
    // Return leads from the front to the back, or to Save if the back has no text to focus.
    connect(m_front, &FlashcardSideEditor::returnPressed, this, [this] {
        if (!m_back->focusText())
            saveButton()->setFocus();
    });
    connect(m_back, &FlashcardSideEditor::returnPressed, &coordinator, &FlashcardPanelCoordinator::saveEdit);
}

BasicButton* FlashcardCardEditorCellView::addSwapButton()
{
    BasicButton* button = BasicButton::withImage("swap", tr("Swap the front and back cards"));
    button->setAccessibleName(tr("Swap"));
    connect(button, &BasicButton::pressed, this, [this] {
        coordinator().log(AnalyticsEvent::flashcards_frontback_toggle);
        // Just the edit is changed here; the widgets keep their places.
        m_edit->swapSides();
    });

    auto* row = new QHBoxLayout;
    fields()->addLayout(row);
    row->addWidget(new Divider, 1);
    row->addWidget(button);
    row->addWidget(new Divider, 1);
    return button;
}

void FlashcardCardEditorCellView::followBlankError()
{
    auto* errorView = new InlineErrorView;
    fields()->addWidget(errorView);

    // As the field's description, it is spoken again whenever the field is focused.
    m_edit->wasRefusedAsBlank.subscribe(this, [this, errorView](bool wasRefused) {
        const QString spoken =
            wasRefused ? tr("Front of card is invalid, Text field can't be blank") : QString();
        errorView->setText(wasRefused ? tr("Text field can't be blank") : QString());
        // Set before the focus moves, so that the description is in place when the front is
        // focused.
        m_front->textView()->setAccessibleDescription(spoken);
        if (wasRefused) {
            m_front->focusText();
            announceForAccessibility(spoken);
        }
    });
    // The first value of each input is dropped, so that subscribing does not by itself clear a
    // refusal; a later change on either side does.
    merge(m_edit->frontInput.dropFirst(), m_edit->backInput.dropFirst()).subscribe(this, [this] {
        // Spares the subscribers a needless `false` at each keystroke.
        if (m_edit->wasRefusedAsBlank.value())
            m_edit->wasRefusedAsBlank.set(false);
    });
}

// Tries the back first if the front is filled, then the front, then Save. With "A" on the front
// and an empty back, typing goes on at the back.
void FlashcardCardEditorCellView::focusField()
{
    const bool isFrontFilled = !m_edit->frontInput.value().value.isEmpty();
    if (!(isFrontFilled && m_back->focusText()) && !m_front->focusText())
        saveButton()->setFocus();
}

/// Behind a card with two sides, the next text is the next card's.
void FlashcardCardEditorCellView::focusTextForTyping()
{
    // Must be read before the `focusText()` calls below, since these move the focus. Example: with
    // both sides filled, writing on the swap button goes to the back, but writing on Save saves
    // this card and starts another. With just the front filled, either goes to the back.
    const bool isBeforeBack = m_swapButton->hasFocus() || m_front->isAncestorOf(focusWidget());
    const bool isUnfinished = m_front->isEmpty() || m_back->isEmpty();
    const bool belongsOnFront = m_front->isEmpty() && !m_back->isEmpty();
    const bool hasText = (!belongsOnFront && m_back->focusText()) || m_front->focusText();
    if (hasText && (isBeforeBack || isUnfinished))
        return;
    coordinator().saveEdit();
    coordinator().addNewItem(); // does nothing if the card could not be saved
}

void FlashcardCardEditorCellView::insertFigureForFocusedSide()
{
    // Qt's `focusWidget()` remembers the row's last focused child, so this still holds when the
    // focus has gone to a control outside the row.
    const bool isOnBack = m_back->isAncestorOf(focusWidget());
    // The focused side has precedence; if neither takes a figure, no picker opens.
    for (FlashcardSideEditor* side : {isOnBack ? m_back : m_front, isOnBack ? m_front : m_back}) {
        if (side->takesFigure())
            return showFigurePicker(side);
    }
}

void FlashcardCardEditorCellView::showFigurePicker(FlashcardSideEditor* side)
{
    auto* picker = new FlashcardFigurePickerViewController(
        coordinator().figureListViewModel.figuresByChapter.value(), coordinator().lastLocation());
    // With this row as the context, the connection ends with the row, and so `side` is not used
    // after it.
    connect(picker, &FlashcardFigurePickerViewController::figureChosen, this,
            [this, side](const FigureViewModel& figure) {
                coordinator().log(AnalyticsEvent::flashcards_image_reader);
                side->setFigure(LXFlashcardContentRecord::image(figure.imageDataPath(), figure.altText(),
                                                                figure.captionTitle(), figure.captionBody()));
                focusField();
            });
    SheetTitlebarViewController::show(this, picker, tr("Select a Figure"));
}

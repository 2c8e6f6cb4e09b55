#pragma once

#include "features/study/flashcards/FlashcardEdits.h"
#include "features/study/flashcards/rows/FlashcardEditorRow.h"

class FlashcardSideEditor;

/// The row in which a card is made or changed: its two sides, with a button between them that swaps them.
class FlashcardCardEditorCellView : public FlashcardEditorRow
{
    Q_OBJECT

public:
    FlashcardCardEditorCellView(FlashcardPanelCoordinator& coordinator, FlashcardCardEdit edit);

    void focusField() override;

    /// Opens the figure picker for the side that was last typed in or, if that is not empty, for the other.
    void insertFigureForFocusedSide();

protected:
    void focusTextForTyping() override;

private:
    BasicButton* addSwapButton();
    void followBlankError();
    void showFigurePicker(FlashcardSideEditor* side);

    FlashcardCardEdit m_edit;
    FlashcardSideEditor* m_front;
    FlashcardSideEditor* m_back;
    BasicButton* m_swapButton;
};

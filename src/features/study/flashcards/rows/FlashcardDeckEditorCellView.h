/*
 * Declares the editor row for a deck's name, which keeps the edit up to date as the student types
 * and leaves saving to the coordinator.
 */
#pragma once

#include "features/study/flashcards/FlashcardEdits.h"
#include "features/study/flashcards/rows/FlashcardEditorRow.h"

class BasicTextField;

/// The row in which a deck is named or renamed.
class FlashcardDeckEditorCellView : public FlashcardEditorRow
{
    Q_OBJECT

public:
    FlashcardDeckEditorCellView(FlashcardPanelCoordinator& coordinator, FlashcardDeckEdit edit);

    void focusField() override;

protected:
    void focusTextForTyping() override;

private:
    void takeName(const QString& name);

    FlashcardDeckEdit m_edit;
    BasicTextField* m_field;
};

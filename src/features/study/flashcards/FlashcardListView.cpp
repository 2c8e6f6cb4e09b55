#include "features/study/flashcards/FlashcardListView.h"

#include "features/study/flashcards/rows/FlashcardEditorRow.h"

FlashcardListView::FlashcardListView(const QString& name)
{
    setAccessibleName(name);
}

void FlashcardListView::keepingFocus(const std::optional<QString>& editedUuid,
                                     const std::function<void()>& updateRows)
{
    const bool hadFocus = isVisible() && isAncestorOf(window()->focusWidget());
    const int formerRow = selectedRow();
    const std::optional<QString> formerEdit = std::exchange(m_editedUuid, editedUuid);
    updateRows();

    if (editedUuid && !formerEdit) {
        if (auto* editor = qobject_cast<FlashcardEditorRow*>(selectRow(indexOfKey(editorKey))))
            editor->focusField();
    } else if (hadFocus && formerEdit && !editedUuid) {
        selectRow(std::max(0, indexOfKey(*formerEdit)));
    } else if (hadFocus && formerRow >= 0 && selectedRow() < 0) {
        selectRow(std::min(formerRow, rowCount() - 1));
    }
}

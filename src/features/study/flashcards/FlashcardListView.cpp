#include "features/study/flashcards/FlashcardListView.h"

#include "features/study/flashcards/rows/FlashcardEditorRow.h"
#include "ui/support/Spacing.h"

#include <QApplication>
#include <QScrollBar>

FlashcardListView::FlashcardListView(const QString& name)
{
    setAccessibleName(name);
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) { revealInEditor(now); });
}

/// An editor may be taller than the list.
void FlashcardListView::revealInEditor(const QWidget* control)
{
    const QWidget* editor = m_editedUuid ? viewAtRow(indexOfKey(editorKey)) : nullptr;
    if (!editor || !editor->isAncestorOf(control))
        return;
    const int top = control->mapTo(viewport(), QPoint()).y();
    const int overhang = top + control->height() - viewport()->height();
    if (top < 0 || overhang > 0) {
        QScrollBar* bar = verticalScrollBar();
        bar->setValue(bar->value() + (top < 0 ? top - Spacing::large : overhang + Spacing::large));
    }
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

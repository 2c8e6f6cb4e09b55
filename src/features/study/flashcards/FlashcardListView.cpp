/*
 * Keeps the keyboard focus in a sensible place while rows are replaced, and scrolls so that the
 * focused control of an editor stays in view. keepingFocus() wraps each update: it notes the focus
 * and selection, lets the rows change, then picks a row by how the edit has changed. The
 * remembered uuid tells whether an editor is open.
 */
#include "features/study/flashcards/FlashcardListView.h"

#include "features/study/flashcards/FlashcardPanelCoordinator.h"
#include "features/study/flashcards/rows/FlashcardEditorRow.h"
#include "ui/support/Spacing.h"

#include <QApplication>
#include <QScrollBar>

FlashcardListView::FlashcardListView(FlashcardPanelCoordinator& coordinator, const QString& name)
{
    setAccessibleName(name);
    connect(&coordinator, &FlashcardPanelCoordinator::editorWanted, this, &FlashcardListView::enterEditor);
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) { revealInEditor(now); });
}

QWidget* FlashcardListView::editor() const
{
    return m_editedUuid ? viewAtRow(indexOfKey(editorKey)) : nullptr;
}

void FlashcardListView::enterEditor()
{
    const QWidget* shown = editor();
    // A field in the editor that already has the focus keeps it.
    if (!m_editedUuid || (shown && shown->isAncestorOf(window()->focusWidget())))
        return;
    if (auto* row = qobject_cast<FlashcardEditorRow*>(selectRow(indexOfKey(editorKey))))
        row->focusField();
}

/// An editor may be taller than the list.
void FlashcardListView::revealInEditor(const QWidget* control)
{
    const QWidget* shown = editor();
    if (!shown || !shown->isAncestorOf(control))
        return;
    const int top = control->mapTo(viewport(), QPoint()).y();
    // In a viewport 400 high, a control 40 high at 380 overhangs by 20, so the list scrolls down
    // by 20 and a margin.
    const int overhang = top + control->height() - viewport()->height();
    if (top < 0 || overhang > 0) {
        QScrollBar* bar = verticalScrollBar();
        bar->setValue(bar->value() + (top < 0 ? top - Spacing::large : overhang + Spacing::large));
    }
}

void FlashcardListView::keepingFocus(const std::optional<QString>& editedUuid,
                                     const std::function<void()>& updateRows)
{
    // Read before the update, which may remove the very row that has the focus.
    const bool hadFocus = isVisible() && isAncestorOf(window()->focusWidget());
    const int formerRow = selectedRow();
    const std::optional<QString> formerEdit = std::exchange(m_editedUuid, editedUuid);
    updateRows();

    if (editedUuid && !formerEdit) {
        enterEditor();
    } else if (hadFocus && formerEdit && !editedUuid) {
        // A new item was edited under an empty uuid, which no row has, so the first row is
        // selected instead.
        selectRow(std::max(0, indexOfKey(*formerEdit)));
    } else if (hadFocus && formerRow >= 0 && selectedRow() < 0) {
        // If the last of five rows was selected and is gone, row 4 becomes row 3.
        selectRow(std::min(formerRow, rowCount() - 1));
    }
}

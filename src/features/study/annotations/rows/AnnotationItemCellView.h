#pragma once

#include "features/study/annotations/rows/HighlightRow.h"

class AnnotationMenuCoordinator;
class BasicButton;
class NoteEditor;

/// A highlight in the workbook: its row, with a menu of actions and an editor for the note.
class AnnotationItemCellView : public HighlightRow
{
    Q_OBJECT

public:
    explicit AnnotationItemCellView(HighlightItem item);

    /// Does nothing for someone else's highlight.
    void editNote();

    /// Closes the editor if it is open. False if the note could not be stored, and the editor stays.
    bool saveNote();

    bool isEditing() const override;
    void finishEditing() override;

signals:
    void deleteWanted();
    void editingBegan();

    /// The editor has grown or shrunk with its text.
    void noteEdited();
    void editingEnded();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void makeEditor();
    void writeOn();
    void closeEditor();

    BasicButton* m_optionsButton;
    AnnotationMenuCoordinator* m_menu;
    NoteEditor* m_editor = nullptr; ///< Made on first use, so that rows are quick to make.
};

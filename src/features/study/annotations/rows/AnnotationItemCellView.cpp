/*
 * Adds a menu and an in-place note editor to a highlight's row. The menu, a press on the note and
 * typing on the row all lead to editNote, which makes the editor on first use and puts it in place
 * of the note label. Saving, cancelling or discarding is left to the editor, whose finished signal
 * brings closeEditor and with it the label back. m_editor stays null until a note is first edited,
 * so code that can run earlier tests it.
 */
#include "features/study/annotations/rows/AnnotationItemCellView.h"

#include "features/study/annotations/rows/AnnotationMenuCoordinator.h"
#include "features/study/common/NoteEditor.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/TabOrder.h"
#include "ui/support/WritingRelay.h"
#include "ui/text/BasicLabel.h"

#include <QKeyEvent>

AnnotationItemCellView::AnnotationItemCellView(HighlightItem item)
    : HighlightRow(std::move(item)),
      m_optionsButton(BasicButton::withImage("3-dot_menu", tr("More Options"), this)),
      m_menu(new AnnotationMenuCoordinator(this))
{
    addToFooter(m_optionsButton);
    setRevealedControl(m_optionsButton);
    setItemsResponders({this, m_optionsButton});

    connect(m_optionsButton, &BasicButton::pressed, this, [this] {
        // Ownership and note are looked up at each press, so the menu offers "Edit Note" once a
        // note has been added.
        m_menu->showMenu(m_optionsButton, highlightItem.isMine(), highlightItem.hasNoteText());
    });
    using Menu = AnnotationMenuCoordinator;
    // Keeps the options button in view while its menu is open, even if the mouse leaves the row.
    connect(m_menu, &Menu::popupShowingChanged, this, &AnnotationItemCellView::setKeepsRevealed);
    connect(m_menu, &Menu::viewChosen, this, &BasicView::pressed);
    connect(m_menu, &Menu::deleteChosen, this, &AnnotationItemCellView::deleteWanted);
    connect(m_menu, &Menu::noteChosen, this, &AnnotationItemCellView::editNote);

    // Someone else's note gets neither the text cursor nor the press, so it does not look
    // editable.
    if (highlightItem.isMine()) {
        noteLabel()->makePressable();
        noteLabel()->setCursor(Qt::IBeamCursor);
        connect(noteLabel(), &BasicLabel::pressed, this, &AnnotationItemCellView::editNote);
        new WritingRelay(this, {this, m_optionsButton}, [this] { writeOn(); });
    }
}

void AnnotationItemCellView::editNote()
{
    // The guard is here as well as at the callers, because editNote is public.
    if (!highlightItem.isMine())
        return;
    if (!m_editor)
        makeEditor();
    setShowsNote(false);
    m_editor->begin(highlightItem.noteText());
    emit editingBegan();
}

void AnnotationItemCellView::writeOn()
{
    // Typing on the row continues an existing note on a new line. It does not start a first note,
    // and does nothing while the editor is open.
    if (isEditing() || !highlightItem.hasNoteText())
        return;
    editNote();
    m_editor->beginLine();
}

bool AnnotationItemCellView::saveNote()
{
    // A row whose editor was never made has nothing to store, which counts as success.
    return !m_editor || m_editor->save();
}

bool AnnotationItemCellView::isEditing() const
{
    return m_editor && m_editor->isEditing();
}

void AnnotationItemCellView::finishEditing()
{
    // A note cannot be saved to a highlight that has been deleted, so its text is dropped.
    if (m_editor && highlightItem.isDeleted())
        m_editor->discard();
    else
        saveNote();
}

void AnnotationItemCellView::makeEditor()
{
    // The callbacks hold their own copy of the item and so do not reach back into the row.
    m_editor =
        new NoteEditor([item = highlightItem](const QString& note) { return item.saveNote(note); }, this);
    m_editor->setKeepDraft([item = highlightItem](const QString& typed) { return item.keepDraft(typed); });
    addEditor(m_editor);
    // The editor's controls are reached through the row's responders, set next, and not as
    // separate tab stops.
    leaveTabOrder(m_editor);
    setItemsResponders(QWidgetList{this, m_optionsButton} + m_editor->controls());
    connect(m_editor, &NoteEditor::finished, this, &AnnotationItemCellView::closeEditor);
    connect(m_editor, &NoteEditor::contentChanged, this, &AnnotationItemCellView::noteEdited);
}

void AnnotationItemCellView::closeEditor()
{
    // The focus returns to the row only if it was inside the editor. If the student has already
    // clicked elsewhere, it is not pulled back.
    if (m_editor->isAncestorOf(window()->focusWidget()))
        setFocus();
    setShowsNote(true);
    emit editingEnded();
}

/// Return on a row goes to its place in the title, but not while a note is being written.
bool AnnotationItemCellView::eventFilter(QObject* watched, QEvent* event)
{
    // The tests go from cheap to specific: the event type is checked before the cast to QKeyEvent,
    // and m_editor before it is asked about the key. What does not match goes on to HighlightRow.
    if (watched != this || event->type() != QEvent::KeyPress || !m_editor || !highlightItem.hasNoteText()
        || !m_editor->isForNewParagraph(*static_cast<QKeyEvent*>(event)))
        return HighlightRow::eventFilter(watched, event);
    editNote();
    // True stops the event here, so the same key does not also open the highlight's place.
    return true;
}

void AnnotationItemCellView::keyPressEvent(QKeyEvent* event)
{
    // The arrows follow the layout: left to right, Right goes from the row to its options button
    // and Left comes back; right to left, they swap.
    const Qt::Key inwards = isRightToLeft() ? Qt::Key_Left : Qt::Key_Right;
    const Qt::Key outwards = isRightToLeft() ? Qt::Key_Right : Qt::Key_Left;
    if (event->key() == inwards && hasFocus())
        m_optionsButton->setFocus();
    else if (event->key() == outwards && m_optionsButton->hasFocus())
        setFocus();
    else if (event->key() == Qt::Key_Escape && isEditing())
        m_editor->cancel();
    else
        HighlightRow::keyPressEvent(event);
}

/*
 * Edits a deck's name in a single field. Each change goes through `takeName()` into the shared
 * edit, which decides whether the name is valid; that in turn sets the Save button and the error
 * that the base row shows.
 */
#include "features/study/flashcards/rows/FlashcardDeckEditorCellView.h"

#include "core/Colors.h"
#include "features/study/flashcards/FlashcardPanelCoordinator.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/Fonts.h"
#include "ui/text/BasicLabel.h"
#include "ui/text/TextFieldWithPlaceholder.h"

#include <QBoxLayout>

FlashcardDeckEditorCellView::FlashcardDeckEditorCellView(FlashcardPanelCoordinator& coordinator,
                                                         FlashcardDeckEdit edit)
    : FlashcardEditorRow(coordinator, edit->error), m_edit(std::move(edit))
{
    const QString hint = tr("Type a deck name");
    auto* field = new TextFieldWithPlaceholder;
    field->setFont(Fonts::system(17));
    field->setAlignment(Qt::AlignCenter);
    field->setCustomPlaceholder({hint, {.color = Colors::PaletteUnselectedButton}});
    field->setAccessibleName(tr("Deck Name"));
    field->setToolTip(hint);
    // Filled before `textChanged` is connected, so an empty name at the start disables Save
    // without showing an error. Selecting it all lets typing replace the old name.
    field->setText(m_edit->name);
    field->selectAll();
    field->setOverrideEnterHandling(true);
    m_field = field;

    fields()->addWidget(new BasicLabel(tr("Deck Name"), Fonts::bold(14), Colors::PaletteLightText));
    fields()->addWidget(field);
    setFieldControls({field});
    saveButton()->setEnabled(m_edit->isValid());

    connect(field, &QLineEdit::textChanged, this, [this, field] { takeName(field->text()); });
    connect(field, &BasicTextField::textEnterPressed, &coordinator, &FlashcardPanelCoordinator::saveEdit);
}

void FlashcardDeckEditorCellView::focusField()
{
    m_field->setFocus();
}

void FlashcardDeckEditorCellView::focusTextForTyping()
{
    focusField();
}

void FlashcardDeckEditorCellView::takeName(const QString& name)
{
    m_edit->name = name;
    saveButton()->setEnabled(m_edit->isValid());
    const QString error = m_edit->isValid() ? QString() : FlashcardEditDeckViewModel::invalidNameText();
    // Set only on a change, because the base row announces each error it receives and would
    // otherwise repeat it at every keystroke.
    if (error != m_edit->error.value())
        m_edit->error.set(error);
}

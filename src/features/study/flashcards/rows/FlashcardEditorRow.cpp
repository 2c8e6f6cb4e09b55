/*
 * Lays out what the editor rows have in common: fields from the derived class, an error line, then
 * Cancel and Save. A derived constructor fills `fields()` and then hands its controls to
 * `setFieldControls()`. Save goes straight to the coordinator, whose errors come back through the
 * stream given to the constructor; Cancel and Escape both end in `cancel()`.
 */
#include "features/study/flashcards/rows/FlashcardEditorRow.h"

#include "core/Colors.h"
#include "features/study/flashcards/FlashcardPanelCoordinator.h"
#include "platform/Announcements.h"
#include "ui/buttons/BasicButton.h"
#include "ui/images/TintedImageView.h"
#include "ui/sheets/Question.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/KeyClaim.h"
#include "ui/support/WritingRelay.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>

InlineErrorView::InlineErrorView(QWidget* parent)
    : QWidget(parent), m_label(new BasicLabel({}, Fonts::system(13), Colors::PaletteRedError))
{
    auto* icon = new TintedImageView("red-error", Metrics::iconSize, Colors::PaletteRedError);
    setAccessibilityHidden(icon);
    m_label->setWordWrap(true);

    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(Spacing::small);
    row->addWidget(icon, 0, Qt::AlignTop);
    row->addWidget(m_label, 1);
    // There is no text yet; `setText()` shows the view when some arrives.
    hide();
}

void InlineErrorView::setText(const QString& text)
{
    m_label->setText(text);
    setHidden(text.isEmpty());
}

FlashcardEditorRow::FlashcardEditorRow(FlashcardPanelCoordinator& coordinator, const Stream<QString>& error)
    : FlashcardRow(coordinator), m_fields(new QVBoxLayout),
      m_cancelButton(new BasicButton(tr("Cancel"), BasicButton::Look::Bordered)),
      m_saveButton(new BasicButton(tr("Save"), BasicButton::Look::Primary))
{
    auto* errorView = new InlineErrorView(panel());
    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    buttons->addWidget(m_cancelButton);
    buttons->addWidget(m_saveButton);

    auto* column = new QVBoxLayout(panel());
    column->setContentsMargins(QMargins() + Spacing::medium);
    column->setSpacing(Spacing::small);
    // Still empty here. Its place in the column is what keeps fields that are added later above
    // the error.
    column->addLayout(m_fields);
    column->addWidget(errorView);
    column->addSpacing(Spacing::small);
    column->addLayout(buttons);

    connect(m_cancelButton, &BasicButton::pressed, this, &FlashcardEditorRow::cancel);
    connect(m_saveButton, &BasicButton::pressed, &coordinator, &FlashcardPanelCoordinator::saveEdit);
    error.subscribe(this, [errorView](const QString& text) {
        errorView->setText(text);
        if (!text.isEmpty())
            announceForAccessibility(text);
    });
}

/// Screen readers take widgets in stacking order, and the fields were added last.
void FlashcardEditorRow::setFieldControls(const QList<QWidget*>& controls)
{
    // Cancel is raised before Save, so Save ends up topmost and is read last. Call this once,
    // after all fields are in the panel: a field added later would be stacked above both, and a
    // second call would make a second relay.
    m_cancelButton->raise();
    m_saveButton->raise();
    const QList<QWidget*> all = controls + QList<QWidget*>{m_cancelButton, m_saveButton};
    setItemsResponders(all);
    new WritingRelay(this, all, [this] { focusTextForTyping(); });
}

bool FlashcardEditorRow::event(QEvent* event)
{
    // A claimed Escape stops here and does not reach the base class.
    return claimKey(event, Qt::Key_Escape, [this] { cancel(); }) || FlashcardRow::event(event);
}

void FlashcardEditorRow::cancel()
{
    // With nothing unsaved there is nothing to lose, so the edit ends without a question.
    if (!coordinator().hasUnsavedText())
        return coordinator().cancelEdit();
    // Asked for the list, since this row may be made anew while the question is up.
    askToDiscard(parentWidget(), &coordinator(), [&panel = coordinator()] { panel.cancelEdit(); });
}

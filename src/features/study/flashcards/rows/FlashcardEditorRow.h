#pragma once

#include "features/study/flashcards/rows/FlashcardRow.h"

class BasicLabel;
class QVBoxLayout;

/// An error's icon and text, hidden while there is none.
class InlineErrorView : public QWidget
{
public:
    explicit InlineErrorView(QWidget* parent = nullptr);

    void setText(const QString& text);

private:
    BasicLabel* m_label;
};

/// The base of the rows in which a deck's name or a card is typed: its fields, then why it was not saved,
/// then Cancel and Save. Escape cancels, too; whoever has written something is asked first.
class FlashcardEditorRow : public FlashcardRow
{
    Q_OBJECT

public:
    /// Puts the keyboard where the student will want to type.
    virtual void focusField() = 0;

protected:
    FlashcardEditorRow(FlashcardPanelCoordinator& coordinator, const Stream<QString>& error);

    QVBoxLayout* fields() const { return m_fields; }
    BasicButton* saveButton() const { return m_saveButton; }

    /// In focus order; the two buttons follow them.
    void setFieldControls(const QList<QWidget*>& controls);

    /// Someone writes on a button of this row, as a student does who writes on after Tab: moves the focus to
    /// the text that this belongs in.
    virtual void focusTextForTyping() = 0;

    bool event(QEvent* event) override;

private:
    void cancel();

    QVBoxLayout* m_fields;
    BasicButton* m_cancelButton;
    BasicButton* m_saveButton;
};

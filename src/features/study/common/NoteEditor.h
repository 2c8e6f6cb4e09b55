#pragma once

#include "features/study/common/DraftTimer.h"

#include <QWidget>

#include <optional>

class BasicButton;
class BasicLabel;

/// Edits a highlight's note in place: a text box that grows with its text, Save and Cancel. It is hidden
/// except while it edits.
///
/// Return saves, Shift+Return breaks the line and Escape cancels; whoever has written something is asked
/// first. A click elsewhere saves too, and so does losing the focus without full keyboard access. A note that
/// cannot be stored stays in the box, with the reason under it.
class NoteEditor : public QWidget
{
    Q_OBJECT

public:
    enum class Outcome {
        saved,
        unchanged,
        cancelled, ///< Also when nothing was typed where there was no note.
    };

    /// Stores the note, or says why it could not. An empty one removes the note.
    using Store = std::function<std::optional<QString>(const QString& note)>;

    /// Keeps what has been typed so far, in case the program is killed. It is empty once the editor closes.
    /// False if it could not be kept.
    using KeepDraft = std::function<bool(const QString& typed)>;

    explicit NoteEditor(Store store, QWidget* parent = nullptr);

    void setKeepDraft(KeepDraft keep) { m_keepDraft = std::move(keep); }

    /// A longer text scrolls. 0, the default, for no limit.
    void setMaxLines(int lines);

    /// Shows the editor and focuses it. If it is editing already, what was typed stays. Right after the
    /// Return that saved the note, another one begins a new paragraph, and a space a new line.
    void begin(const QString& savedNote);
    /// True for that other Return.
    bool isForNewParagraph(const QKeyEvent& key) const;

    /// Begins a new line for what is typed next, unless the note has been changed already. Many press Return
    /// for that, which has just saved the note.
    void beginLine();
    /// As `beginLine`, but begins a new word.
    void beginWord();
    bool isEditing() const { return m_isEditing; }

    /// False if the editor stays open. Whatever is about to take it away calls this first.
    bool save();
    void cancel();
    /// As `cancel`, but asks nothing.
    void discard();

    QString text() const;

    /// The text box, Save and Cancel.
    QWidgetList controls() const;

signals:
    /// Sent while the editor still has the focus, so that its owner can pass that on.
    void finished(NoteEditor::Outcome outcome);

    /// The text was edited, or a reason has appeared: the height may have changed.
    void contentChanged();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;

private:
    class TextBox;

    void separate(const QString& separator);
    void saveByReturn();
    void saveOnLeaving();
    void finish(Outcome outcome);

    Store m_store;
    KeepDraft m_keepDraft = [](const QString&) { return true; };
    DraftTimer m_drafting;
    TextBox* m_box;
    BasicLabel* m_reason;
    BasicButton* m_saveButton;
    BasicButton* m_cancelButton;
    QString m_savedNote;
    bool m_isEditing = false;
    bool m_isStoring = false;
    /// What the next key that opens the editor adds to the note, right after the Return that saved it.
    QString m_lineBreak;
};

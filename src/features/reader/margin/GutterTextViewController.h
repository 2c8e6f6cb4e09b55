#pragma once

#include "features/reader/panels/MarginCard.h"
#include "features/study/annotations/rows/HighlightItem.h"
#include "features/study/common/NoteEditor.h"

class BasicButton;

/// The card of one note in the margin, which owns it: its date, who shared it, and its first lines. The
/// student's own note turns into an editor. A margin holds hundreds, so it paints its texts itself.
class GutterTextViewController : public MarginCard
{
    Q_OBJECT

public:
    static constexpr int collapsedLines = 5;

    explicit GutterTextViewController(HighlightItem item, QWidget* parent = nullptr);

    const HighlightItem highlightItem;

    /// Shows what is stored now. An open editor keeps its text.
    void refreshNote();

    void beginEditing();
    /// In the note that is being edited.
    void beginLine() { m_editor->beginLine(); }
    bool inEditMode() const { return m_editor && m_editor->isEditing(); }

    /// False if the editor stays open.
    bool saveNote();

    int heightForWidth(int width) const override;

signals:
    /// The student changed its height, and should have it in sight.
    void resized();
    void editingEnded(NoteEditor::Outcome outcome);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    /// The note's text at one width of the card.
    struct Fit
    {
        int width = -1;
        int height = 0;
        bool isLong = false;
    };

    const Fit& fitTo(int width) const;
    int textWidth(int width) const;
    int noteTop() const;
    int shownLines() const;
    void describe(bool isEditing);
    void makeEditor();
    void writeOn();
    void closeEditor(NoteEditor::Outcome outcome);
    void toggleMore();
    void placeControls();

    QString m_note;
    QString m_date;
    QString m_sharedBy;
    mutable Fit m_fit;
    bool m_moreShowing = false;
    BasicButton* m_moreToggleButton = nullptr;
    NoteEditor* m_editor = nullptr;
};

#pragma once

#include "features/study/annotations/rows/HighlightItem.h"
#include "features/study/common/PlaceRow.h"

class BasicLabel;
class QHBoxLayout;
class QVBoxLayout;

/// A highlight in a list: its colour, who shared it, the passage, the note, the date and the page. It follows
/// the highlight's changes by itself. A subclass adds controls, or emphasises words in the two texts.
class HighlightRow : public PlaceRow
{
    Q_OBJECT

public:
    static constexpr int passageLines = 6;

    explicit HighlightRow(HighlightItem item);

    const HighlightItem highlightItem;

protected:
    BasicLabel* passageLabel() const { return m_passage; }
    BasicLabel* noteLabel() const { return m_note; }

    /// Shows `editor` under the passage. While that is shown, hide the note with `setShowsNote`.
    void addEditor(QWidget* editor);
    void setShowsNote(bool shows);

    /// At the trailing end of the line with the date and the page.
    void addToFooter(QWidget* control);

private:
    void layOut();
    void showHighlight();
    void showHighlighter();
    void describe(const QString& page);

    BasicView* m_colorLine;
    BasicLabel* m_initials;
    BasicLabel* m_passage;
    QWidget* m_noteBox;
    BasicLabel* m_note;
    BasicLabel* m_date;
    BasicLabel* m_page;
    QVBoxLayout* m_texts;
    QHBoxLayout* m_footer;
    bool m_showsNote = true;
};

/// "Maria da Silva" gives "MS".
QString initialsOf(const QString& name);

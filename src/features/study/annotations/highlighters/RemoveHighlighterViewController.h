#pragma once

#include "features/study/annotations/highlighters/HighlighterSheet.h"

class LXHighlighter;

/// The content of the sheet that asks before a highlighter goes with all its highlights and notes.
class RemoveHighlighterViewController : public HighlighterSheet
{
    Q_OBJECT

public:
    /// Opened in the title with that id.
    RemoveHighlighterViewController(const LXHighlighter& highlighter, const QString& bookId);

protected:
    void showEvent(QShowEvent* event) override;

private:
    /// Empty if nothing does.
    static QString whatGoesWith(const LXHighlighter& highlighter, const QString& bookId);

    BasicButton* m_cancelButton;
};

#pragma once

#include "features/study/annotations/highlighters/HighlighterSheet.h"

class LXHighlighter;

/// The content of the sheet that asks before a highlighter goes with all its highlights and notes.
class RemoveHighlighterViewController : public HighlighterSheet
{
    Q_OBJECT

public:
    explicit RemoveHighlighterViewController(const LXHighlighter& highlighter);

protected:
    void showEvent(QShowEvent* event) override;

private:
    BasicButton* m_cancelButton;
};

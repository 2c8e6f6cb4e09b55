#pragma once

#include "features/study/annotations/highlighters/HighlighterButton.h"
#include "features/study/annotations/highlighters/HighlighterColors.h"

/// A round button in a highlighter's colour, with a ring while it is on. Its owner names it.
class SwatchButton : public HighlighterButton
{
    Q_OBJECT

public:
    explicit SwatchButton(int side, QWidget* parent = nullptr);

    void setHighlighter(const LXHighlighter& shown);

    /// For a colour that stands for no highlighter.
    void setColor(LXHighlighterColorEnum color);

protected:
    void paintContent(QPainter& painter) override;

private:
    Swatch m_swatch;
};

#pragma once

// What the highlighter colours are called, and how they are shown.

#include "praxion/LXHighlighter.h"

#include <QPixmap>

class QPainter;

/// The colour of a highlight, and the darker one of the same hue that outlines it.
QColor lightColor(LXHighlighterColorEnum color);
QColor darkColor(LXHighlighterColorEnum color);

QString colorName(LXHighlighterColorEnum color);

/// For what `getHexColor` gives; "Yellow" for anything else.
QString colorName(const QString& hex);

/// What a new highlighter of this colour is called until the student names it.
QString defaultHighlighterName(LXHighlighterColorEnum color);

/// "Red Public Highlighter Exam": colour, visibility and name, for tooltips and screen readers.
QString describeHighlighter(LXHighlighterColorEnum color, bool isShared, const QString& label);
QString describeHighlighter(const LXHighlighter& highlighter);

/// A disc in a highlighter's colour, with a thin dark rim.
struct Swatch
{
    LXHighlighterColorEnum color = LXHighlighterColorEnum::Yellow;
    bool isShared = false;   ///< Shows the sharing icon.
    bool isSelected = false; ///< Shows a ring, for which the disc always leaves room.

    /// Shared if it is public or someone else's.
    static Swatch of(const LXHighlighter& highlighter);

    void paint(QPainter& painter, const QRect& box) const;
};

QPixmap highlighterSwatchImage(const LXHighlighter& highlighter, int side);

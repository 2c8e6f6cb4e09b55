#pragma once

#include "features/study/annotations/rows/HighlightItem.h"

#include <QRect>

/// What the selection menu is about: the selected text, or a highlight.
struct MenuSubject
{
    std::optional<HighlightItem> highlight;
    QString text; ///< Empty for a selection in a PDF that allows no copying.
    std::optional<LXBookLocation> start;
    QRect targetRect; ///< In the reader view.

    bool isOneWord() const
    {
        const QString words = text.simplified();
        return !words.isEmpty() && !words.contains(' ');
    }
};

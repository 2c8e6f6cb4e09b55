/*
 * Makes a wrapping label without passing a parent, so the caller has to give it an owner.
 */
#pragma once

#include "core/Colors.h"
#include "ui/text/BasicLabel.h"

/// A label that wraps.
inline BasicLabel* paragraph(const QString& text, const QFont& font,
                             DynamicColor color = Colors::PaletteBrightText)
{
    auto* label = new BasicLabel(text, font, color);
    label->setWordWrap(true);
    return label;
}

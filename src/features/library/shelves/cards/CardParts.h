#pragma once

// What the shelf's cards and the home page's have in common.

#include "core/DynamicColor.h"

#include <QFont>

class BasicButton;
class BasicLabel;

/// The three-dot button, which its card names.
BasicButton* makeOptionsButton();
void nameOptionsButton(BasicButton* button, const QString& name);

/// A text that gives way to the card's width, and ends in an ellipsis after `maxLines`.
BasicLabel* makeCardLabel(const QFont& font, DynamicColor color, int maxLines = 1);

/// Hides the label when there is no text. `toolTip` has "%1" for the text.
void showCardText(BasicLabel* label, const QString& text, const QString& toolTip = "%1");

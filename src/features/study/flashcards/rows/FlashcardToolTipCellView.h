#pragma once

#include "ui/lists/BasicTableCellView.h"

/// The "Study Tip" under a deck's first card while it is being made. Pressing the tip sends `tipPressed`.
class FlashcardToolTipCellView : public BasicTableCellView
{
    Q_OBJECT

public:
    explicit FlashcardToolTipCellView(bool titleHasFigures);

signals:
    void tipPressed();
};

#pragma once

#include "features/study/common/EmptyPage.h"

/// What the flashcards tab shows while the title has no deck: the ways to make a card.
class FlashcardsNullViewController : public EmptyPage
{
    Q_OBJECT

public:
    FlashcardsNullViewController();
};

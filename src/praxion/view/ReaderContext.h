#pragma once

#include "praxion/Book.h"
#include "praxion/LXBookReaderDelegate.h"
#include "praxion/view/Renderer.h"

/// What the parts of one reader view have in common. Owned by the view.
struct ReaderContext
{
    /// One that does nothing, when none is set.
    LXBookReaderDelegate& delegate() { return chosenDelegate ? *chosenDelegate : silentDelegate; }

    LXBookLocation location(const formats::Cfi& place) const { return {book->id(), place}; }

    const BookPtr book;
    Renderer* const renderer;
    Published<ReaderSettings> settings;
    QPointer<LXBookReaderDelegate> chosenDelegate;
    LXBookReaderDelegate silentDelegate;
};

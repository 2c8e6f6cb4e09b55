#pragma once

#include "platform/Job.h"

/// For a widget that has a long text a part at a time, as a book's by the page.
class TextInParts
{
public:
    virtual ~TextInParts() = default;

    /// Puts the next part in the place of this one if a screen reader has just read all of it by itself.
    /// False if none has, or this is the last.
    virtual Job<bool> readOn() = 0;
};

#pragma once

#include "praxion/LXPageLabelCollection.h"

/// The pages from `first` to `last`, both included.
struct PrintRange
{
    int pageCount() const { return last.id - first.id + 1; }

    LXPageLabelToken first;
    LXPageLabelToken last;
};

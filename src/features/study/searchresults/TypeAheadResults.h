#pragma once

#include "praxion/LXBookLocation.h"
#include "state/BookViewModel.h"
#include "ui/support/AttributedText.h"

#include <variant>

/// One suggestion under a search box.
struct TypeAheadResults
{
    AttributedText topLine;
    AttributedText bottomLine;

    /// What choosing it leads to: a place in the open title, or a title of the library.
    std::variant<LXBookLocation, BookViewModelPtr> resultType;
};

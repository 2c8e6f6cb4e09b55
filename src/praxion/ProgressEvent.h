#pragma once

#include <functional>

/// A report from long work. Reports arrive on the main thread, and never after the work has ended.
struct ProgressEvent
{
    enum class Kind {
        Stopped,   ///< cancelled or failed
        Completed, ///< all of it is done
        Fraction,  ///< under way; `fraction` runs from 0 to 1
    };

    Kind kind = Kind::Fraction;
    double fraction = 0;

    bool operator==(const ProgressEvent&) const = default;
};

/// May be empty.
using ProgressHandler = std::function<void(const ProgressEvent&)>;

#pragma once

#include <mutex>

namespace formats {

/// Held over every use of a `QPdfDocument`, its making and destruction included. All documents share the
/// state of one library, which Qt's own lock leaves unguarded in places.
[[nodiscard]] inline std::unique_lock<std::recursive_mutex> lockPdfLibrary()
{
    static auto* const mutex = new std::recursive_mutex; // a worker may still want it at exit
    return std::unique_lock(*mutex);
}

} // namespace formats

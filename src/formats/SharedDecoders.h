#pragma once

#include "formats/Decoder.h"

#include <functional>
#include <future>

namespace formats {

/// Has them ready by the time that a page's pictures come. Returns at once.
void startSharedDecoders();

/// Gives `work` one of the few decoders that all pictures and formulas share, once it is free.
void startWithSharedDecoder(std::function<void(Decoder&)> work);

/// The same for work that has a result, or throws.
template <typename F>
auto withSharedDecoder(F work)
{
    // Not a QFuture, whose waiter may run the work itself.
    const auto task =
        std::make_shared<std::packaged_task<std::invoke_result_t<F, Decoder&>(Decoder&)>>(std::move(work));
    auto result = task->get_future();
    startWithSharedDecoder([task](Decoder& decoder) { (*task)(decoder); });
    return result;
}

} // namespace formats

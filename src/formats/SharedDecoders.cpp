#include "formats/SharedDecoders.h"

#include <QThreadPool>

namespace formats {
namespace {

constexpr int mostDecoders = 3;
constexpr int idleMilliseconds = 10'000;

/// Each of these threads has a decoder, which ends with it when there has been nothing to do.
QThreadPool& decodingThreads()
{
    static QThreadPool* const pool = [] {
        auto* made = new QThreadPool;
        made->setMaxThreadCount(mostDecoders);
        made->setExpiryTimeout(idleMilliseconds);
        return made;
    }();
    return *pool;
}

} // namespace

void startSharedDecoders()
{
    for (int count = 0; count < mostDecoders; ++count)
        withSharedDecoder([](Decoder& decoder) { decoder.summary(); });
}

void startWithSharedDecoder(std::function<void(Decoder&)> work)
{
    decodingThreads().start([work = std::move(work)] {
        thread_local Decoder decoder;
        work(decoder);
    });
}

} // namespace formats

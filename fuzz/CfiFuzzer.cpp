#include "formats/Cfi.h"

// Whatever parses must come back unchanged from its canonical text.
extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size)
{
    using namespace formats;
    const auto range = CfiRange::parse(QString::fromUtf8(data, qsizetype(size)));
    if (range
        && (CfiRange::parse(range->toString()) != range || Cfi::parse(range->end.toString()) != range->end))
        std::abort();
    return 0;
}

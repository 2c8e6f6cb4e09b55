/*
 * Feeds arbitrary bytes to the package parser, which must throw FormatError or return a spine with
 * entries.
 */
#include "formats/FormatError.h"
#include "formats/Package.h"

extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size)
try {
    if (formats::Package::parse(QByteArray(data, qsizetype(size)), "book/package.opf").spine.empty())
        std::abort();
    return 0;
} catch (const formats::FormatError&) {
    return 0;
}

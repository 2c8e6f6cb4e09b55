/*
 * Feeds arbitrary bytes to the navigation parser and aborts if a target in the contents starts
 * with a slash or with ../.
 */
#include "formats/epub/NavigationDocument.h"

// No link may lead out of the archive.
extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size)
{
    const auto lists =
        formats::NavigationDocument::parse(QByteArray(data, qsizetype(size)), "book/nav.xhtml");
    for (const auto& link : lists.contents) {
        if (link.target && (link.target->path.startsWith('/') || link.target->path.startsWith("../")))
            std::abort();
    }
    return 0;
}

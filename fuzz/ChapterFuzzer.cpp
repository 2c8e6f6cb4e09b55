#include "formats/Chapter.h"
#include "formats/support/StrictDom.h"

// Any bytes must give a document that a strict parser accepts, with the text where we say it is.
extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size)
{
    formats::Chapter chapter(QByteArray(data, qsizetype(size)), size % 4 ? "c.xhtml" : "c.svg");
    chapter.anchors();
    chapter.viewport();
    chapter.text();
    const StrictDom dom(chapter.toXml());
    if (!dom.isWellFormed() || !dom.agreesWith(chapter.content().passages))
        std::abort();
    chapter.foldFormulas();
    if (!StrictDom(chapter.toXml()).isWellFormed())
        std::abort();
    return 0;
}

/*
 * Gives titles their fixed, untranslated names for the log.
 */
#include "features/common/ContentKindLabel.h"

#include "praxion/Book.h"

QString contentKindLabel(const Book& book)
{
    switch (book.contentKind()) {
    case LXContentKindEnum::Pdf:
        return "PDF";
    case LXContentKindEnum::Epub:
        return book.isSideLoaded() ? "Sideloaded EPUB" : "EPUB";
    case LXContentKindEnum::Other:
        return "Other";
    case LXContentKindEnum::Deprecated:
        return "Deprecated";
    case LXContentKindEnum::Undetermined:
        return "Undetermined";
    }
    return {};
}

QString logNameOf(const Book& book)
{
    // A single arg() call fills the three places in one pass, so a title that itself contains "%1"
    // is left as it is.
    return QString("%1 %2 '%3'").arg(contentKindLabel(book), book.id(), book.title());
}

/*
 * Picks out PDFs that hold no text and words the notice for them; content of other kinds is
 * answered without waiting for the text check.
 */
#include "features/reader/model/ScanNotice.h"

#include <QCoreApplication>

Task<QString> noticeForScan(BookPtr book)
{
    if (book->contentKind() != LXContentKindEnum::Pdf || co_await book->hasText())
        co_return QString();
    co_return QCoreApplication::translate(
        "ScanNotice", "The pages of this title are pictures without text, so they can’t be searched, "
                      "highlighted or read aloud.");
}

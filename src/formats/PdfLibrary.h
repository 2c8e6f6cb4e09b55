#pragma once

#include <memory>
#include <mutex>

class QImage;
class QPdfDocument;
class QSize;

namespace formats {

/// Held over every use of a `QPdfDocument`. All documents share the state of one library, which Qt's own
/// lock leaves unguarded in places. A page can take long to draw, so this is not for the main thread.
[[nodiscard]] std::unique_lock<std::recursive_mutex> lockPdfLibrary();

/// Never waits for the lock: while the library is busy, a worker does the deleting.
struct PdfDocumentDeleter
{
    void operator()(QPdfDocument* document) const;
};

using PdfDocumentPtr = std::unique_ptr<QPdfDocument, PdfDocumentDeleter>;

/// An empty document that any thread may use, and be the last to let go of.
PdfDocumentPtr makePdfDocument();

/// A page as it looks on white paper, with its annotations. Null if it cannot be drawn.
QImage drawPdfPage(QPdfDocument& document, int page, QSize pixels);

} // namespace formats

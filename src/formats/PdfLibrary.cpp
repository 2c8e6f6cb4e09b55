#include "formats/PdfLibrary.h"

#include <QPainter>
#include <QPdfDocument>
#include <QThreadPool>

namespace formats {
namespace {

std::recursive_mutex& libraryMutex()
{
    static auto* const mutex = new std::recursive_mutex; // a worker may still want it at exit
    return *mutex;
}

// Not the global pool, which Qt needs in order to finish the drawing that holds the lock.
Q_GLOBAL_STATIC(QThreadPool, deleters)

} // namespace

std::unique_lock<std::recursive_mutex> lockPdfLibrary()
{
    return std::unique_lock(libraryMutex());
}

void PdfDocumentDeleter::operator()(QPdfDocument* document) const
{
    const auto destroy = [document] {
        const auto lock = lockPdfLibrary();
        delete document;
    };
    const std::unique_lock attempt(libraryMutex(), std::try_to_lock);
    QThreadPool* pool = attempt ? nullptr : deleters(); // also null at exit
    pool ? pool->start(destroy) : destroy();
}

PdfDocumentPtr makePdfDocument()
{
    const auto lock = lockPdfLibrary();
    PdfDocumentPtr document(new QPdfDocument);
    document->moveToThread(nullptr); // it handles no events
    return document;
}

QImage drawPdfPage(QPdfDocument& document, int page, QSize pixels)
{
    QPdfDocumentRenderOptions options;
    options.setRenderFlags(QPdfDocumentRenderOptions::RenderFlag::Annotations);
    const auto lock = lockPdfLibrary();
    const QImage drawing = document.render(page, pixels, options);
    if (drawing.isNull())
        return {};
    QImage paper(drawing.size(), QImage::Format_RGB32);
    paper.fill(Qt::white);
    QPainter(&paper).drawImage(0, 0, drawing);
    return paper;
}

} // namespace formats

/*
 * Gives each form widget without an appearance one, then flattens the annotations into the pages
 * and writes the PDF to memory. The order matters, since flattening can only draw appearances that
 * are already there.
 */
#include "formats/decoder/FormFields.h"

#include <qpdf/QPDF.hh>
#include <qpdf/QPDFAcroFormDocumentHelper.hh>
#include <qpdf/QPDFPageDocumentHelper.hh>
#include <qpdf/QPDFWriter.hh>

namespace formats {
namespace {

/// What is filled in may be stored without its look.
void drawText(QPDF& pdf)
{
    QPDFAcroFormDocumentHelper form(pdf);
    form.generateAppearancesIfNeeded();
    for (QPDFPageObjectHelper& page : QPDFPageDocumentHelper(pdf).getAllPages()) {
        // Generated even where the form doesn't ask for it: the call above acts only on the form's
        // own flag.
        for (QPDFAnnotationObjectHelper& widget : form.getWidgetAnnotationsForPage(page)) {
            if (widget.getAppearanceDictionary().isNull())
                form.getFieldForAnnotation(widget).generateAppearance(widget);
        }
    }
}

} // namespace

QByteArray withFieldsDrawn(QByteArrayView file)
try {
    QPDF pdf;
    pdf.setSuppressWarnings(true);
    pdf.processMemoryFile("title", file.data(), size_t(file.size()));
    drawText(pdf);
    QPDFPageDocumentHelper(pdf).flattenAnnotations();

    QPDFWriter writer(pdf);
    writer.setOutputMemory();
    writer.write();
    const auto written = writer.getBufferSharedPointer();
    // Copies the bytes, as the writer's buffer is gone after the return.
    return {reinterpret_cast<const char*>(written->getBuffer()), qsizetype(written->getSize())};
} catch (const std::exception&) {
    return {};
}

} // namespace formats

/*
 * Produces a PDF in two passes. Qt first draws the cover and one page for each chapter into
 * memory; qpdf then opens those bytes, adds page labels, outline, language and document
 * information, and writes the result. The labels and the outline find a chapter by counting pages
 * after the cover, so they depend on no chapter taking more than one page.
 */
#include "Manuscript.h"

#include <QBuffer>
#include <QPainter>
#include <QPdfWriter>
#include <QRegularExpression>
#include <QSvgRenderer>
#include <QTextDocument>

// Has to come before the qpdf headers, which read it; 4 leaves only std::shared_ptr in their
// interface.
#define POINTERHOLDER_TRANSITION 4
#include <qpdf/QPDF.hh>
#include <qpdf/QPDFWriter.hh>

namespace {

using Object = QPDFObjectHandle;

// Pages are laid out in the cover's units, a hundred to the inch.
constexpr int resolution = 100;
constexpr int pointsPerInch = 72;
constexpr QRectF pageRect(0, 0, 678, 900);
// Leaves 89 units on either side, since 89 + 500 + 89 is 678. The text ends at 824, and the footer
// takes 848 to 864.
constexpr QRectF textRect(89, 72, 500, 752);

void drawPage(QPainter& painter, const Manuscript& manuscript, const Manuscript::Chapter& chapter)
{
    static const QRegularExpression image(R"re(<img src="(.*?)"/>)re");
    QTextDocument text;
    text.setDocumentMargin(0);
    text.setUseDesignMetrics(true);
    // Set before the HTML, because a default style sheet does not affect content that is already
    // there.
    text.setDefaultStyleSheet(manuscript.read("print.css"));
    // Page marks are not HTML, and the image is drawn separately below, so both are taken out of
    // the text.
    text.setHtml(QString(chapter.markup).remove(Manuscript::pageMark).remove(image));
    text.setTextWidth(textRect.width());
    painter.translate(textRect.topLeft());
    text.drawContents(&painter);
    // Back to page coordinates, which the figure and the footer are given in.
    painter.resetTransform();

    qreal bottom = textRect.top() + text.size().height();
    // Only the first image of a chapter is drawn.
    if (const auto figure = image.match(chapter.markup); figure.hasMatch()) {
        QSvgRenderer drawing(manuscript.read(figure.captured(1)));
        // Fits the drawing to the text width or height, whichever is reached first: a view box of
        // 400 by 200 becomes 500 by 250.
        const QRectF place(QPointF(textRect.left(), bottom + 24),
                           drawing.viewBoxF().size().scaled(textRect.size(), Qt::KeepAspectRatio));
        drawing.render(&painter, place);
        bottom = place.bottom();
    }
    // Throws instead of going on to another page, which would put the labels and the outline out
    // of step.
    if (bottom > textRect.bottom())
        throw std::runtime_error("The page " + chapter.id.toStdString() + " overflows");

    QFont footerFont("Liberation Sans");
    footerFont.setPixelSize(11);
    painter.setFont(footerFont);
    painter.setPen(QColor(0x59636a));
    const QRectF footer(textRect.left(), textRect.bottom() + 24, textRect.width(), 16);
    painter.drawText(footer, Qt::AlignLeft, manuscript.field("title"));
    // Shows the first page mark, or nothing if the chapter has none.
    painter.drawText(footer, Qt::AlignRight, chapter.pages.value(0));
}

QByteArray drawPages(const Manuscript& manuscript)
{
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    QPdfWriter writer(&buffer);
    // Makes one painter unit a hundredth of an inch, so the 678 by 900 units of a page are 6.78 by
    // 9 inches.
    writer.setResolution(resolution);
    writer.setPageLayout(
        {QPageSize(pageRect.size() / resolution, QPageSize::Inch), QPageLayout::Portrait, {}});
    QPainter painter(&writer);
    // The writer starts with a page of its own, so the cover needs no newPage().
    QSvgRenderer(manuscript.read("cover.svg")).render(&painter, pageRect);
    for (const auto& chapter : manuscript.chapters()) {
        writer.newPage();
        drawPage(painter, manuscript, chapter);
    }
    // Finishes the PDF; before this the buffer does not hold the whole of it.
    painter.end();
    return buffer.data();
}

Object pdfText(const QString& text)
{
    return Object::newUnicodeString(text.toStdString());
}

Object pageLabels(const Manuscript& manuscript)
{
    // Labels are matched to pages by position, with the cover as page 0, so each chapter needs
    // exactly one page mark.
    QStringList labels{"Cover"};
    for (const auto& chapter : manuscript.chapters())
        labels += chapter.pages;
    Object ranges = Object::newArray();
    for (qsizetype page = 0; page < labels.size(); ++page) {
        ranges.appendItem(Object::newInteger(page));
        // A range of its own for each page, with a prefix and no numbering style, so that the
        // label is shown just as written.
        ranges.appendItem(Object::newDictionary({{"/P", pdfText(labels[page])}}));
    }
    return Object::newDictionary({{"/Nums", ranges}});
}

// Links the item in as the last child. The handles refer to shared objects, so changes made
// through these copies reach the document. The old last item gets its /Next before /Last moves on.
void appendOutlineItem(Object parent, Object item)
{
    item.replaceKey("/Parent", parent);
    if (parent.hasKey("/Last")) {
        item.replaceKey("/Prev", parent.getKey("/Last"));
        parent.getKey("/Last").replaceKey("/Next", item);
    } else {
        parent.replaceKey("/First", item);
    }
    parent.replaceKey("/Last", item);
    parent.replaceKey("/Count", Object::newInteger(
                                    parent.hasKey("/Count") ? parent.getKey("/Count").getIntValue() + 1 : 1));
}

Object outline(QPDF& pdf, const Manuscript& manuscript)
{
    Object root = pdf.makeIndirectObject(Object::newDictionary());
    const Object zero = Object::newInteger(0);
    // PDF measures from the bottom of the page in points, so the top is at 900 * 72 / 100 = 648.
    const Object top = Object::newReal(pageRect.height() * pointsPerInch / resolution);
    auto page = pdf.getAllPages().begin();
    for (const auto& chapter : manuscript.chapters()) {
        // Starts from the cover, so the first step leads to the page of the first chapter.
        ++page;
        for (const auto& heading : chapter.headings) {
            // Each heading leads to the top of its chapter's page; the zero at the end keeps the
            // reader's zoom.
            const Object destination = Object::newArray({*page, Object::newName("/XYZ"), zero, top, zero});
            // A heading of level 2 goes under the latest one of level 1, so a level 1 heading has
            // to come before it. Items are indirect objects because they refer to one another.
            appendOutlineItem(heading.level == 1 ? root : root.getKey("/Last"),
                              pdf.makeIndirectObject(Object::newDictionary(
                                  {{"/Title", pdfText(heading.text)}, {"/Dest", destination}})));
        }
    }
    return root;
}

} // namespace

// Qt draws the pages, but writes no outline, page labels or author.
void writePdf(const Manuscript& manuscript, const QString& path)
{
    // Must outlive the QPDF object, which reads from these bytes without copying them.
    const QByteArray pages = drawPages(manuscript);
    QPDF pdf;
    pdf.processMemoryFile("pages", pages.constData(), pages.size());
    pdf.getRoot().replaceKey("/PageLabels", pageLabels(manuscript));
    pdf.getRoot().replaceKey("/Outlines", outline(pdf, manuscript));
    pdf.getRoot().replaceKey("/Lang", pdfText("en"));
    pdf.getTrailer().removeKey("/ID");
    // Replaces the whole dictionary that Qt wrote, and with it the creation date, which would
    // differ from build to build.
    pdf.getTrailer().replaceKey("/Info", pdf.makeIndirectObject(Object::newDictionary(
                                             {{"/Title", pdfText(manuscript.field("title"))},
                                              {"/Author", pdfText(manuscript.authors().join("; "))},
                                              {"/Subject", pdfText(manuscript.field("description"))}})));

    const QByteArray fileName = QFile::encodeName(path);
    QPDFWriter writer(pdf, fileName.constData());
    // Derives the new ID from the contents, so equal pages give an equal one.
    writer.setDeterministicID(true);
    writer.write();
}

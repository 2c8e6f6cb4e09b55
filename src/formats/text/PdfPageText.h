#pragma once

#include "formats/SectionText.h"
#include "formats/decoder/Protocol.h"

#include <QRegularExpression>

namespace formats {

bool isPartOfWord(QChar character);

/// Puts back the hyphens that belong to their words, as in "self-contained". `elsewhere` shows how the title
/// spells them.
QString withOwnHyphens(QString characters, const QString& elsewhere);

/// Without the dots that lead from an entry of printed contents to its page: blanks take their place.
QString withoutLeaders(QString characters);

/// The lines as they are printed, with their blanks.
QList<QStringView> printedLines(QStringView characters);

/// Whether a line, which isn't empty, reads as code or as figures rather than as words.
bool isListing(QStringView line);

/// Finds the heading that the contents name `title`, as its first capture. They may leave out its number, and
/// have other quotes and blanks. Nothing else stands on its lines, unless the text runs on after it.
QRegularExpression headingPattern(const QString& title, bool isRunIn = false);

/// What helps to read a PDF's page.
struct PdfPageContext
{
    QString language;
    QString elsewhere;               ///< as for `withOwnHyphens`
    TextExtent body;                 ///< what is not running head or foot; empty if that is not known
    std::vector<TextBlock> headings; ///< their extents, and the next ones, are among the page's characters
    std::vector<TextSpan> spans;     ///< each within one line, and in order
};

/// Makes paragraphs of a PDF page's characters, which say nothing of structure. Lines of code, rows of a
/// table, and the entries of printed contents stay apart, and so do a running head and foot.
SectionText textOfPdfPage(const QString& characters, int pageIndex, const PdfPageContext& context = {});

} // namespace formats

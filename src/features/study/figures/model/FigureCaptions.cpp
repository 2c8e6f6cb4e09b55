/*
 * Chooses the name and the two caption lines from whatever texts a figure has, with the book's
 * title as the last resort.
 */
#include "features/study/figures/model/FigureCaptions.h"

#include <QRegularExpression>

FigureCaptions FigureCaptions::of(const QString& captionTitle, const QString& captionBody,
                                  const QString& altText, const QString& bookTitle)
{
    const QString body =
        captionBody.isEmpty() && !altText.isEmpty() ? tr("Alt Text: [%1]").arg(altText) : captionBody;
    if (!body.isEmpty())
        return {captionTitle.isEmpty() ? body : captionTitle, captionTitle, body};

    if (captionTitle.isEmpty()) {
        const QString name = tr("Figure in book: %1").arg(bookTitle);
        return {name, name, {}};
    }

    // Splits a title after its first line: "Figure 1" with "A cell" on the next line becomes title
    // and description. A single line does not match.
    static const QRegularExpression twoPieces(R"(\A\R*(\V+)\R(.+))",
                                              QRegularExpression::DotMatchesEverythingOption);
    if (const auto pieces = twoPieces.match(captionTitle); pieces.hasMatch())
        return {captionTitle, pieces.captured(1), pieces.captured(2)};
    return {captionTitle, captionTitle, {}};
}

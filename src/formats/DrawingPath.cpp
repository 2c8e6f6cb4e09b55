/*
 * Writes and reads the names of drawings that stand inside documents, the two functions being
 * inverses.
 */
#include "formats/DrawingPath.h"

#include <QRegularExpression>

namespace formats {

QString drawingPath(const QString& documentPath, const QList<int>& steps)
{
    QStringList numbers;
    for (const int step : steps)
        numbers << QString::number(step);
    return documentPath + u'#' + numbers.join(u'/');
}

std::optional<DrawingPlace> drawingPlaceOf(const QString& path)
{
    // The first group is greedy, so a "#" within the document's own path stays there and the last
    // one divides.
    static const QRegularExpression drawing(R"(^(.+)#(\d+(/\d+)*)$)");
    const auto match = drawing.match(path);
    if (!match.hasMatch())
        return std::nullopt;
    DrawingPlace place{match.captured(1)};
    for (const QString& step : match.captured(2).split(u'/'))
        place.steps << step.toInt();
    return place;
}

} // namespace formats

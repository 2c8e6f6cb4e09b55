#pragma once

#include <QList>
#include <QString>

#include <optional>

namespace formats {

/// A name for a drawing that stands in a document itself, as if it were a file: "text/one.xhtml#4/2/6".
/// `steps` lead to it as in a CFI.
QString drawingPath(const QString& documentPath, const QList<int>& steps);

struct DrawingPlace
{
    QString documentPath;
    QList<int> steps;
};

/// None for the path of a file.
std::optional<DrawingPlace> drawingPlaceOf(const QString& path);

} // namespace formats

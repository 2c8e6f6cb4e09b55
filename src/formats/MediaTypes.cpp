/*
 * Brings declared media types to one spelling, so that the checks below can compare them exactly.
 */
#include "formats/MediaTypes.h"

#include <QMimeDatabase>

namespace formats::MediaTypes {

QString of(const QString& path, const QString& declared)
{
    // Without a ";" the index is -1, for which `left` gives the whole text. "Image/JPG; q=1" ends
    // up as "image/jpeg".
    QString type = declared.left(declared.indexOf(u';')).trimmed().toLower();
    if (type.isEmpty() || type == u"application/octet-stream")
        type = QMimeDatabase().mimeTypeForFile(path, QMimeDatabase::MatchExtension).name();
    if (type == u"text/html" || type == u"text/x-oeb1-document")
        return xhtml;
    return type == u"image/jpg" ? QStringLiteral("image/jpeg") : type;
}

bool isMarkup(const QString& type)
{
    return type == xhtml || type == svg;
}

bool isBitmap(const QString& type)
{
    return type == u"image/png" || type == u"image/jpeg" || type == u"image/gif" || type == u"image/webp"
           || type == u"image/bmp";
}

} // namespace formats::MediaTypes

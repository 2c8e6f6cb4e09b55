#include "formats/Images.h"

#include <QBuffer>

namespace formats {

QByteArray encodePng(const QImage& image)
{
    QBuffer buffer;
    image.save(&buffer, "PNG");
    return buffer.data();
}

} // namespace formats

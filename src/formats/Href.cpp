/*
 * Resolves a reference against the file that holds it: fragment and query are cut off first, and
 * only then is the path decoded, joined to the base's folder and rid of its dot segments.
 */
#include "formats/Href.h"

#include <QStringList>
#include <QUrl>

namespace formats {
namespace {

QString decoded(QStringView text)
{
    return text.contains(u'%') ? QUrl::fromPercentEncoding(text.toUtf8()) : text.toString();
}

QStringView upTo(QStringView text, char16_t mark)
{
    const qsizetype index = text.indexOf(mark);
    return index < 0 ? text : text.first(index);
}

// A ".." with nothing left to remove is dropped: "a/../../b" becomes "b".
QString withoutDotSegments(const QString& path)
{
    if (!path.startsWith(u'/') && !path.contains(u"./") && !path.contains(u"//") && !path.endsWith(u'.'))
        return path;
    QStringList kept;
    for (const QString& segment : path.split(u'/', Qt::SkipEmptyParts)) {
        if (segment == u".." && !kept.isEmpty())
            kept.removeLast();
        else if (segment != u".." && segment != u".")
            kept << segment;
    }
    return kept.join(u'/');
}

} // namespace

std::optional<Href> Href::resolve(const QString& basePath, const QString& reference)
{
    const QStringView whole = QStringView(reference).trimmed();
    const QStringView address = upTo(whole, u'#');
    if (upTo(address, u'/').contains(u':') || address.startsWith(u"//"))
        return {};

    // Decoding comes after the cuts, so that an encoded "%23" or "%3F" stays part of the file's
    // name.
    QString path = decoded(upTo(address, u'?')).replace(u'\\', u'/');
    // A bare "#note" means the base file itself.
    if (path.isEmpty())
        path = basePath;
    else if (!path.startsWith(u'/'))
        path.prepend(QStringView(basePath).first(basePath.lastIndexOf(u'/') + 1));
    return Href{withoutDotSegments(path), decoded(whole.mid(address.size() + 1))};
}

} // namespace formats

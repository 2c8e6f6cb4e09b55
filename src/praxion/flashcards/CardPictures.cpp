/*
 * Finds, for each card picture path, where the same picture lies in another edition of an EPUB.
 * `findMovedPictures` casts both editions to `Epub` and asks `findPicture` for each path; a path
 * that stays as it was is left out of the result. If either edition is not an EPUB, the result is
 * empty.
 */
#include "praxion/flashcards/CardPictures.h"

#include "formats/Epub.h"

using formats::Epub;

namespace {

QByteArray pictureAt(const Epub& title, const QString& path)
{
    const auto picture = title.image(path);
    return picture ? picture->data : QByteArray();
}

/// The same picture under another name, or else another version of it in another folder.
QString findPicture(const QString& path, const Epub& former, const Epub& updated)
{
    const QByteArray wanted = pictureAt(former, path);
    const QByteArray present = pictureAt(updated, path);
    if (wanted.isEmpty() || wanted == present)
        return path;
    QString namesake = path;
    for (const auto& [other, item] : updated.package().manifest.asKeyValueRange()) {
        if (!item.mediaType.startsWith(u"image/"))
            continue;
        // Sizes are compared first, so that only pictures of equal length are read in full.
        if (updated.sizeOf(other) == former.sizeOf(path) && pictureAt(updated, other) == wanted)
            return other;
        // A shared file name counts only if the old path is now empty, and an identical picture
        // found later in the manifest still wins.
        if (present.isEmpty() && other.section('/', -1) == path.section('/', -1))
            namesake = other;
    }
    return namesake;
}

} // namespace

QHash<QString, QString> findMovedPictures(const QStringList& paths, const formats::Publication& former,
                                          const formats::Publication& updated)
{
    const auto* from = dynamic_cast<const Epub*>(&former);
    const auto* to = dynamic_cast<const Epub*>(&updated);
    QHash<QString, QString> moved;
    for (const QString& path : paths) {
        if (const QString found = from && to ? findPicture(path, *from, *to) : path; found != path)
            moved.insert(path, found);
    }
    return moved;
}

/*
 * Picks the reader for a title by the first bytes of its file, and makes a title out of a file
 * name.
 */
#include "formats/Publication.h"

#include "formats/Epub.h"
#include "formats/Pdf.h"

#include <QFile>
#include <QFileInfo>

namespace formats {

std::shared_ptr<Publication> Publication::open(const QString& filePath, const QString& cachePath)
{
    QFile file(filePath);
    if (!file.open(QIODevice::ReadOnly))
        throw FormatError(QCoreApplication::translate("Publication", "The title's file can't be opened."));
    const QByteArray head = file.read(1024);
    if (head.isEmpty())
        throw FormatError(QCoreApplication::translate("Publication", "The file is empty."));
    // An archive may hold a PDF near its start, so PK is ruled out first. Whatever matches neither
    // goes to Epub.
    if (!head.startsWith("PK") && head.contains("%PDF-"))
        return std::make_shared<Pdf>(filePath, cachePath);
    return std::make_shared<Epub>(filePath);
}

QString titleFromFileName(const QFileInfo& file)
{
    // Only the last suffix goes: my_book_v1.2.pdf becomes "my book v1.2".
    return file.completeBaseName().replace(u'_', u' ').simplified();
}

} // namespace formats

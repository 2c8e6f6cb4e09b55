/*
 * Indexes the entries of a zip file once, when it is opened, and then reads them by path. The
 * constructor fills two hashes that never change afterwards, so looking up a path takes no lock;
 * only reading through the libzip handle does. Deflated entries are fetched packed under that lock
 * and unpacked after it is released, so threads can unpack side by side. A file that can't be used
 * throws from the constructor, while a failed read just returns nothing.
 */
#include "formats/epub/Archive.h"

#include "formats/FormatError.h"

#include <QFile>

#include <libdeflate.h>
#include <zip.h>

namespace formats {
namespace {

constexpr zip_int64_t mostEntries = 200'000;

QString looseSpelling(const QString& path)
{
    // An accented letter may be stored as one character or as a letter and a mark. Composing first
    // makes both spellings equal, as folding makes "Images" and "images".
    return path.normalized(QString::NormalizationForm_C).toCaseFolded();
}

std::optional<QByteArray> inflated(const QByteArray& packed, quint64 size, quint64 limit, quint32 checksum)
{
    // Some programs give a text's size in characters.
    constexpr quint64 mostBytesInACharacter = 3;
    const std::unique_ptr<libdeflate_decompressor, decltype(&libdeflate_free_decompressor)> inflater(
        libdeflate_alloc_decompressor(), libdeflate_free_decompressor);
    QByteArray data(qsizetype(size), Qt::Uninitialized);
    size_t actualSize = 0;
    const auto inflate = [&] {
        return libdeflate_deflate_decompress(inflater.get(), packed.constData(), packed.size(), data.data(),
                                             data.size(), &actualSize);
    };
    auto result = inflate();
    if (result == LIBDEFLATE_INSUFFICIENT_SPACE) {
        // The second try starts over with a larger buffer: a stated size of 1000 gives 3000 bytes,
        // or 2500 if that is the limit.
        data.resize(qsizetype(std::min(mostBytesInACharacter * size, limit)));
        result = inflate();
    }
    data.truncate(qsizetype(actualSize));
    // The stated size need not be right, as long as the data fits and its checksum matches.
    const bool isSound =
        result == LIBDEFLATE_SUCCESS && libdeflate_crc32(0, data.constData(), data.size()) == checksum;
    return isSound ? std::optional(data) : std::nullopt;
}

} // namespace

Archive::Archive(const QString& filePath)
    : m_zip(zip_open(QFile::encodeName(filePath).constData(), ZIP_RDONLY, nullptr), zip_discard)
{
    // A file that can't be opened counts as having no entries, and an empty zip is refused alike.
    const zip_int64_t count = m_zip ? zip_get_num_entries(m_zip.get(), 0) : 0;
    if (count <= 0)
        throw FormatError(tr("The file is damaged, or is neither an EPUB nor a PDF."));
    if (count > mostEntries)
        throw FormatError(tr("The title holds too many files."));

    for (zip_uint64_t index = 0; index < zip_uint64_t(count); ++index) {
        zip_stat_t status;
        // An entry that libzip can't describe is left out, and the others stay readable.
        if (zip_stat_index(m_zip.get(), index, 0, &status) != 0)
            continue;
        const QString path = QString::fromUtf8(status.name).replace(u'\\', u'/');
        // Of several entries with the same path, the last one replaces those before.
        m_entries.insert(
            path, {index, status.size, status.comp_size, status.crc, status.comp_method == ZIP_CM_DEFLATE});
        // Where paths differ only in case, the last one answers for other spellings, but each is
        // still found by its exact path.
        m_spellings.insert(looseSpelling(path), path);
    }
}

QStringList Archive::paths() const
{
    QStringList paths = m_entries.keys();
    paths.sort();
    return paths;
}

QString Archive::find(const QString& path) const
{
    return m_entries.contains(path) ? path : m_spellings.value(looseSpelling(path));
}

quint64 Archive::sizeOf(const QString& path) const
{
    return m_entries.value(find(path)).size;
}

std::optional<QByteArray> Archive::read(const QString& path, quint64 limit) const
{
    const QString spelling = find(path);
    const Entry entry = m_entries.value(spelling);
    // Both sizes count, as the packed bytes are held in memory too. This comes before any buffer
    // is allocated.
    if (spelling.isEmpty() || std::max(entry.size, entry.packedSize) > limit)
        return {};
    // Whatever is not deflated, stored entries among them, is left to libzip.
    if (!entry.isDeflated)
        return readBytes(entry.index, entry.size, 0);

    // Unpacked here, since libzip would do it while the file is locked, and take longer.
    const auto packed = readBytes(entry.index, entry.packedSize, ZIP_FL_COMPRESSED);
    return packed ? inflated(*packed, entry.size, limit, entry.checksum) : std::nullopt;
}

std::optional<QByteArray> Archive::readBytes(quint64 index, quint64 size, quint32 flags) const
{
    // Asking for one byte more makes libzip verify the checksum, and shows up a size that was a lie.
    QByteArray data(qsizetype(size) + 1, Qt::Uninitialized);
    // The handle must not be used by two threads at once. The lock is declared before `file`, so
    // that the entry is also closed while it is held.
    const std::scoped_lock lock(m_mutex);
    const std::unique_ptr<zip_file_t, decltype(&zip_fclose)> file(zip_fopen_index(m_zip.get(), index, flags),
                                                                  zip_fclose);
    // For a size of 10, the first read asks for 11 bytes and must get 10, and the second must find
    // the end. A longer, shorter or damaged entry fails one of the two.
    if (!file || zip_fread(file.get(), data.data(), size + 1) != zip_int64_t(size)
        || zip_fread(file.get(), data.data() + size, 1) != 0)
        return {};
    data.chop(1);
    return data;
}

} // namespace formats

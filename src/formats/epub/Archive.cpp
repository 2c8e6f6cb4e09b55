#include "formats/epub/Archive.h"

#include "formats/FormatError.h"

#include <QFile>

#include <zip.h>

namespace formats {
namespace {

constexpr zip_int64_t mostEntries = 200'000;

QString looseSpelling(const QString& path)
{
    return path.normalized(QString::NormalizationForm_C).toCaseFolded();
}

} // namespace

Archive::Archive(const QString& filePath)
    : m_zip(zip_open(QFile::encodeName(filePath).constData(), ZIP_RDONLY, nullptr), zip_discard)
{
    const zip_int64_t count = m_zip ? zip_get_num_entries(m_zip.get(), 0) : 0;
    if (count <= 0)
        throw FormatError(tr("The file is damaged, or is not an EPUB."));
    if (count > mostEntries)
        throw FormatError(tr("The title holds too many files."));

    for (zip_uint64_t index = 0; index < zip_uint64_t(count); ++index) {
        zip_stat_t status;
        if (zip_stat_index(m_zip.get(), index, 0, &status) != 0)
            continue;
        const QString path = QString::fromUtf8(status.name).replace(u'\\', u'/');
        m_entries.insert(path, {index, status.size});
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
    if (spelling.isEmpty() || entry.size > limit)
        return {};

    // Asking for one byte more makes libzip verify the checksum, and shows up a size that was a lie.
    QByteArray data(qsizetype(entry.size) + 1, Qt::Uninitialized);
    const std::scoped_lock lock(m_mutex);
    const std::unique_ptr<zip_file_t, decltype(&zip_fclose)> file(
        zip_fopen_index(m_zip.get(), entry.index, 0), zip_fclose);
    if (!file || zip_fread(file.get(), data.data(), entry.size + 1) != zip_int64_t(entry.size)
        || zip_fread(file.get(), data.data() + entry.size, 1) != 0)
        return {};
    data.chop(1);
    return data;
}

} // namespace formats

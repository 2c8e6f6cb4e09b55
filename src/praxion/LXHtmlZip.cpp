/*
 * Reads entries from a ZIP archive, turning a `FormatError` on opening into an empty result.
 */
#include "praxion/LXHtmlZip.h"

#include "formats/FormatError.h"
#include "formats/epub/Archive.h"

std::optional<LXHtmlZip> LXHtmlZip::open(const QString& archivePath)
{
    try {
        return LXHtmlZip(std::make_shared<formats::Archive>(archivePath));
    } catch (const formats::FormatError&) {
        return std::nullopt;
    }
}

std::optional<QByteArray> LXHtmlZip::getData(const QString& entryPath) const
{
    // The size limit passed to `read`: 64 × 1,048,576 = 67,108,864 bytes.
    constexpr quint64 largestEntry = 64 << 20;
    return m_archive->read(entryPath, largestEntry);
}

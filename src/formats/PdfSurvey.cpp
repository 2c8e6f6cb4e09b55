#include "formats/PdfSurvey.h"

#include "formats/PdfFile.h"
#include "platform/SaveFile.h"

#include <QDateTime>
#include <QFileInfo>

namespace formats {
namespace {

/// Raise it whenever the fields, or the way they are found, change.
constexpr int version = 1;

QByteArray fingerprintOf(const QFileInfo& pdf)
{
    return pack(version, pdf.size(), pdf.metadataChangeTime().toMSecsSinceEpoch());
}

std::vector<PdfOutlineEntry> outlineOf(PdfFile& file)
{
    std::vector<PdfOutlineEntry> entries;
    for (const PdfOutlineEntry& entry : file.outline()) {
        const int deepest = entries.empty() ? 0 : entries.back().depth + 1;
        const bool isInDocument = entry.page >= 0 && entry.page < file.summary().pageCount;
        entries.push_back(
            {entry.title.simplified(), std::clamp(entry.depth, 0, deepest), isInDocument ? entry.page : -1});
    }
    return entries;
}

/// Tells apart the entries that share a page: each after the first is put where its title stands.
void placeWithinPages(PdfFile& file, std::vector<PdfOutlineEntry>& entries)
{
    const QDeadlineTimer deadline(Decoder::timeLimit.load());
    int pageAtHand = -1;
    QString text;
    for (size_t index = 1; index < entries.size() && !deadline.hasExpired(); ++index) {
        PdfOutlineEntry& entry = entries[index];
        const PdfOutlineEntry& previous = entries[index - 1];
        if (entry.page < 0 || entry.page != previous.page)
            continue;
        if (std::exchange(pageAtHand, entry.page) != entry.page)
            text = file.text(entry.page);
        entry.offset =
            std::max(previous.offset, int(text.indexOf(entry.title, previous.offset, Qt::CaseInsensitive)));
    }
}

} // namespace

PdfSurvey PdfSurvey::take(PdfFile& file)
{
    PdfSurvey survey{.outline = outlineOf(file)};
    placeWithinPages(file, survey.outline);
    survey.pageLabels = file.pageLabels();
    survey.pageSizes = file.pageSizes(file.summary().pageCount);
    return survey;
}

std::optional<PdfSurvey> PdfSurvey::load(const QString& cachePath, const QString& pdfPath)
{
    QFile file(cachePath);
    if (cachePath.isEmpty() || !file.open(QFile::ReadOnly))
        return {};
    QByteArray fingerprint;
    PdfSurvey survey;
    QDataStream stream(&file);
    stream >> fingerprint >> survey;
    const bool isCurrent =
        stream.status() == QDataStream::Ok && fingerprint == fingerprintOf(QFileInfo(pdfPath));
    return isCurrent ? std::optional(survey) : std::nullopt;
}

void PdfSurvey::save(const QString& cachePath, const QString& pdfPath) const
{
    // A title that was removed meanwhile must leave nothing behind.
    if (SaveFile file(cachePath);
        !cachePath.isEmpty() && QFile::exists(pdfPath) && file.open(QFile::WriteOnly)) {
        file.write(pack(fingerprintOf(QFileInfo(pdfPath)), *this));
        file.commit();
    }
}

} // namespace formats

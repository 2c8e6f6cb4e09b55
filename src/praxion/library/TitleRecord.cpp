/*
 * Reads titles' JSON descriptions into records and turns away those whose id or checksum fails the
 * check for file names. `from` does the reading; `require` and `listFrom` rest on it and differ in
 * what they do with a refusal: one throws, the other logs it and goes on. The JSON itself stays in
 * the record beside the fields read from it. A missing member doesn't fail by itself but takes a
 * default.
 */
#include "praxion/library/TitleRecord.h"

#include "praxion/EngineLog.h"
#include "praxion/service/ServiceClient.h"
#include "praxion/store/Files.h"

#include <QJsonArray>

using namespace Qt::StringLiterals;

namespace {

// The comparison is exact, so "EPUB" or a missing format gives `Other`.
LXContentKindEnum contentKindOf(const QString& format)
{
    if (format == "epub"_L1)
        return LXContentKindEnum::Epub;
    return format == "pdf"_L1 ? LXContentKindEnum::Pdf : LXContentKindEnum::Other;
}

LXBookMetadata::Fields fieldsOf(const QJsonObject& json)
{
    // A missing or malformed date is invalid here and becomes no expiration below.
    const QDateTime expires = QDateTime::fromString(json["expires"_L1].toString(), Qt::ISODate);
    QStringList authors;
    for (const QJsonValue author : json["authors"_L1].toArray())
        authors.append(author.toString());
    return {.id = json["id"_L1].toString(),
            .title = json["title"_L1].toString(),
            .authors = authors,
            .publisher = json["publisher"_L1].toString(),
            .publicationDate = json["publicationDate"_L1].toString(),
            .isbn = json["isbn"_L1].toString(),
            .editionNumber = json["edition"_L1].toInt(),
            .kind = json["kind"_L1].toString(),
            .codeType = json["codeType"_L1].toString(),
            .expiration = expires.isValid() ? std::optional(expires.toLocalTime()) : std::nullopt,
            .copyLimit = json["copyLimit"_L1].toInt(),
            .printLimit = json["printLimit"_L1].toInt()};
}

} // namespace

std::optional<TitleRecord> TitleRecord::from(const QJsonObject& json)
{
    // Only a path from the root is kept: "/covers/7.png" stays, while "covers/7.png" becomes empty
    // and the title is still accepted.
    const QString cover = json["cover"_L1].toString();
    // Service voices are allowed unless the description says otherwise. The size is read in 64
    // bits, as an `int` ends at 2 GB.
    TitleRecord record{.json = json,
                       .alias = json["alias"_L1].toString(),
                       .fields = fieldsOf(json),
                       .contentKind = contentKindOf(json["format"_L1].toString()),
                       .hasPageLabels = json["hasPageLabels"_L1].toBool(),
                       .language = json["language"_L1].toString(),
                       .allowsServiceVoices = json["serviceVoices"_L1].toBool(true),
                       .version = json["version"_L1].toInt(),
                       .size = json["size"_L1].toInteger(),
                       .sha256 = json["sha256"_L1].toString(),
                       .coverPath = cover.startsWith('/') ? cover : QString()};
    // An empty checksum is let through, since a title may have nothing to download. The id has no
    // such exception.
    if (!isSafeName(record.id()) || !(record.sha256.isEmpty() || isSafeName(record.sha256)))
        return std::nullopt;
    return record;
}

TitleRecord TitleRecord::require(const QJsonObject& json)
{
    if (auto record = from(json))
        return *record;
    throw ServiceClient::badAnswer();
}

QList<TitleRecord> TitleRecord::listFrom(const QJsonValue& json)
{
    // An empty list is a valid answer; an object or null is not.
    if (!json.isArray())
        throw ServiceClient::badAnswer();
    QList<TitleRecord> records;
    for (const QJsonValue entry : json.toArray()) {
        if (auto record = from(entry.toObject()))
            records.append(std::move(*record));
        else
            qCWarning(engineLog) << "Skipped an unusable title from the service:" << entry["id"].toString();
    }
    return records;
}

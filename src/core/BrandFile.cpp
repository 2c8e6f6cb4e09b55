/*
 * Reads a brand's JSON file and hands out its values by key. read turns the file into a BrandFile
 * or throws an Error with a message, and section and list wrap nested objects in the same type, so
 * that their values are read under the same rules.
 */
#include "core/BrandFile.h"

#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>

BrandFile BrandFile::read(const QString& path)
{
    const QString name = QFileInfo(path).completeBaseName();
    QFile file(path);
    if (!file.exists())
        throw Error{QObject::tr("BrandedAppConfiguration json is missing")};
    if (!file.open(QFile::ReadOnly))
        throw Error{QObject::tr("Unable to load %1.json").arg(name)};
    const auto document = QJsonDocument::fromJson(file.readAll());
    // fromJson gives a null document when the text is not valid JSON. Valid JSON with an array at
    // the top passes this test and is caught by the next one.
    if (document.isNull())
        throw Error{QObject::tr("Unable to parse %1.json").arg(name)};
    if (!document.isObject())
        throw Error{QObject::tr("Failed to parse property list")};
    return BrandFile(document.object());
}

BrandFile BrandFile::section(const QString& key) const
{
    return BrandFile(required(key, QJsonValue::Object).toObject());
}

std::optional<BrandFile> BrandFile::optionalSection(const QString& key) const
{
    // A value of another type counts as absent here, where section would throw.
    return m_object[key].isObject() ? std::optional(section(key)) : std::nullopt;
}

QList<BrandFile> BrandFile::list(const QString& key) const
{
    QList<BrandFile> entries;
    // An entry that is not an object becomes an empty one, so the error comes only when a required
    // key is read from it. An empty array gives an empty list.
    for (const auto entry : required(key, QJsonValue::Array).toArray())
        entries.emplaceBack(entry.toObject());
    return entries;
}

QJsonValue BrandFile::required(const QString& key, QJsonValue::Type type) const
{
    const QJsonValue value = m_object[key];
    // A missing key has the type Undefined and so fails here too. Types are not converted: the
    // number 1 is no valid flag.
    if (value.type() != type)
        throw Error{QObject::tr("The brand configuration has no valid value for “%1”").arg(key)};
    return value;
}

/*
 * Keeps preferences in a JSON file by way of a `QSettings` format of its own. Each call opens a
 * short-lived `QSettings`, which reads and writes through the two functions here. JSON has no
 * bytes, so they are wrapped in an object with a single key.
 */
#include "platform/UserDefaults.h"

#include "platform/AppFolders.h"

#include <QJsonDocument>
#include <QJsonObject>
#include <QSettings>

namespace {

constexpr QLatin1String bytesKey("base64");

bool readJson(QIODevice& file, QSettings::SettingsMap& values)
{
    // Text that is not a JSON object gives an empty one, and so no values rather than an error.
    const QJsonObject object = QJsonDocument::fromJson(file.readAll()).object();
    for (auto entry = object.begin(); entry != object.end(); ++entry) {
        const QJsonValue value = entry.value();
        const QJsonValue bytes = value[bytesKey];
        // {"base64": "AQI="} becomes the bytes 1 and 2. On a value that is no object, the lookup
        // finds nothing.
        values[entry.key()] =
            bytes.isString() ? QByteArray::fromBase64(bytes.toString().toLatin1()) : value.toVariant();
    }
    return true;
}

bool writeJson(QIODevice& file, const QSettings::SettingsMap& values)
{
    QJsonObject object;
    for (const auto& [key, value] : values.asKeyValueRange()) {
        if (value.typeId() == QMetaType::QByteArray)
            object[key] = QJsonObject{{bytesKey, QString::fromLatin1(value.toByteArray().toBase64())}};
        else
            object[key] = QJsonValue::fromVariant(value);
    }
    // Without the flush, Qt would not hear that the disk is full; see SaveFile.h.
    return file.write(QJsonDocument(object).toJson()) >= 0 && static_cast<QFileDevice&>(file).flush();
}

QSettings store()
{
    static const QSettings::Format json = QSettings::registerFormat("json", readJson, writeJson);
    return QSettings(AppFolders::config() + "/defaults.json", json);
}

} // namespace

QVariant UserDefaults::value(const QString& key)
{
    return store().value(key);
}

void UserDefaults::set(const QString& key, const QVariant& value)
{
    QSettings settings = store();
    if (value.isValid())
        settings.setValue(key, value);
    else
        settings.remove(key);
    // Written now rather than later, so that the status tells whether it worked.
    settings.sync();
    if (settings.status() != QSettings::NoError)
        qWarning() << "Could not save the preference" << key;
}

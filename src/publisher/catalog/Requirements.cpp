#include "publisher/catalog/Requirements.h"

#include "publisher/catalog/Title.h"

namespace publisher {

void require(bool condition, const QString& complaint)
{
    if (!condition)
        throw std::runtime_error(complaint.toStdString());
}

QJsonObject requireObject(const QJsonValue& value, const QStringList& keys)
{
    require(value.isObject(), "it must be a {...} with settings");
    const QJsonObject object = value.toObject();
    for (const QString& key : object.keys())
        require(keys.contains(key), "there is no setting \"" + key + '"');
    return object;
}

void read(const QJsonObject& entry, const QString& key, QString& value)
{
    require(!entry.contains(key) || entry[key].isString(), key + " must be a text");
    value = entry[key].toString(value);
}

void read(const QJsonObject& entry, const QString& key, int& value)
{
    value = entry.contains(key) ? entry[key].toInt(noLimit - 1) : value;
    require(value >= noLimit, key + " must be a whole number");
}

void read(const QJsonObject& entry, const QString& key, bool& value)
{
    require(!entry.contains(key) || entry[key].isBool(), key + " must be true or false");
    value = entry[key].toBool(value);
}

void read(const QJsonObject& entry, const QString& key, QStringList& value)
{
    if (!entry.contains(key))
        return;
    value = entry[key].toVariant().toStringList();
    require(entry[key].isArray() && !value.contains(QString()), key + " must be a list of texts");
}

} // namespace publisher

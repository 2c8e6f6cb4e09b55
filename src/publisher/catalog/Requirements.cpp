/*
 * Reads single settings from JSON objects and judges whether an unknown key resembles a
 * restricting one. Failed checks throw through require, so a caller can read several settings
 * under one handler. Numbers and lists are assigned before they are checked, so `value` means
 * nothing after a throw.
 */
#include "publisher/catalog/Requirements.h"

#include "publisher/catalog/Title.h"

namespace publisher {
namespace {

const QStringList restrictions{"access", "borrowLimit", "codes",      "copies",    "copyLimit",
                               "days",   "expires",     "printLimit", "questions", "serviceVoices"};

/// Whether one holds the other, or they differ by a slip or two. Both are in lower case.
bool isAlike(const QString& key, const QString& name)
{
    constexpr qsizetype shortestPart = 4;
    if (key.contains(name) || (key.size() >= shortestPart && name.contains(key)))
        return true;
    // What the common beginning and end leave of the longer word is the slip. "expirse" and
    // "expires" share five letters at the start and none at the end: 7 - 5 - 0 = 2, which is
    // within 7 / 3 = 2.
    const auto start = std::mismatch(key.begin(), key.end(), name.begin(), name.end()).first - key.begin();
    const auto end = std::mismatch(key.rbegin(), key.rend(), name.rbegin(), name.rend()).first - key.rbegin();
    const qsizetype length = std::max(key.size(), name.size());
    return length - start - end <= length / 3;
}

} // namespace

void require(bool condition, const QString& complaint)
{
    if (!condition)
        throw std::runtime_error(complaint.toStdString());
}

bool mayRestrict(const QString& key)
{
    const QString plainKey = key.toLower().remove('_').remove('-');
    return std::ranges::any_of(restrictions,
                               [&](const QString& name) { return isAlike(plainKey, name.toLower()); });
}

void read(const QJsonObject& entry, const QString& key, QString& value)
{
    require(!entry.contains(key) || entry[key].isString(), key + " must be a text");
    value = entry[key].toString(value);
}

void read(const QJsonObject& entry, const QString& key, int& value)
{
    // Text or a fraction yields -2, one below noLimit, and so fails the check; -1 itself passes.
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
    // A nested object turns into an empty string here and is refused by the next check, as is an
    // empty text.
    value = entry[key].toVariant().toStringList();
    require(entry[key].isArray() && !value.contains(QString()), key + " must be a list of texts");
}

} // namespace publisher

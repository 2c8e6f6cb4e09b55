#pragma once

#include <QJsonObject>

// For reading the catalogue's JSON files. Each throws std::runtime_error with a complaint for the log.

namespace publisher {

void require(bool condition, const QString& complaint);

/// Whether a key that is no setting may be the misspelt name of one that keeps something from somebody.
bool mayRestrict(const QString& key);

// Each of these leaves `value` alone when the key is absent.
void read(const QJsonObject& entry, const QString& key, QString& value);
void read(const QJsonObject& entry, const QString& key, int& value);
void read(const QJsonObject& entry, const QString& key, bool& value);
void read(const QJsonObject& entry, const QString& key, QStringList& value);

} // namespace publisher

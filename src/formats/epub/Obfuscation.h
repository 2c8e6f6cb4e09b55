#pragma once

#include <QHash>

namespace formats {

/// The algorithm that an archive's encryption.xml names for each path.
QHash<QString, QString> parseEncryptionMethods(const QByteArray& xml);

/// Undoes either kind of font obfuscation. None for real encryption.
std::optional<QByteArray> deobfuscate(QByteArray data, const QString& method, const QString& identifier);

} // namespace formats

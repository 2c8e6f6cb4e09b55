#pragma once

#include <QString>
#include <QVariant>

/// Preferences of this device, in `defaults.json` of the configuration folder. A value keeps its
/// kind, so the text "1", the number 1 and true stay three different things.
namespace UserDefaults {

/// Invalid when the key is absent.
QVariant value(const QString& key);

/// Takes Booleans, numbers, texts and bytes. An invalid value removes the key.
void set(const QString& key, const QVariant& value);

} // namespace UserDefaults

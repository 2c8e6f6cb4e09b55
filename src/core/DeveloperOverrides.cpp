/*
 * Reads and writes developer settings as text in the user defaults.
 */
#include "core/DeveloperOverrides.h"

#include "platform/UserDefaults.h"

namespace {

QString text(const QString& key)
{
    const QVariant value = UserDefaults::value(key);
    // Checks the stored type instead of converting, since `toString` would also turn a stored
    // number into text.
    return value.typeId() == QMetaType::QString ? value.toString() : QString();
}

} // namespace

bool DeveloperOverrides::isOn(const QString& key)
{
    return text(key) == "1";
}

LXPortvaneMethodEnum DeveloperOverrides::portvaneMethod()
{
    using enum LXPortvaneMethodEnum;
    if (isOn(portvane))
        return Enabled;
    // Only "1" and "0" decide; an absent or different value gives `Default`.
    return text(portvane) == "0" ? Disabled : Default;
}

void DeveloperOverrides::set(const QString& key, int value)
{
    UserDefaults::set(key, QString::number(value));
}

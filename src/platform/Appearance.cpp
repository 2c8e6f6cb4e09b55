/*
 * Brings the desktop's settings and the user's preference together into published values. The
 * first reading and the later change signals both pass through `applySetting`, so a key is
 * interpreted in one place. Darkness alone also depends on the preference, and is worked out again
 * when either side changes.
 */
#include "platform/Appearance.h"

#include "platform/SessionBus.h"

#include <QDBusArgument>
#include <QDBusConnection>

namespace {

constexpr QLatin1String portalService("org.freedesktop.portal.Desktop");
constexpr QLatin1String portalPath("/org/freedesktop/portal/desktop");
constexpr QLatin1String settingsInterface("org.freedesktop.portal.Settings");
constexpr QLatin1String appearanceGroup("org.freedesktop.appearance");
constexpr QLatin1String gnomeGroup("org.gnome.desktop.interface");

// Components outside 0 to 1 are the portal's way of saying that no accent is set.
std::optional<QColor> accentFrom(const QVariant& value)
{
    // A variant of some other type gives an empty argument, whose signature does not match, so
    // nothing is extracted from it.
    const auto argument = value.value<QDBusArgument>();
    if (argument.currentSignature() != "(ddd)")
        return std::nullopt;
    double red = 0, green = 0, blue = 0;
    argument.beginStructure();
    argument >> red >> green >> blue;
    argument.endStructure();
    if (std::min({red, green, blue}) < 0 || std::max({red, green, blue}) > 1)
        return std::nullopt;
    return QColor::fromRgbF(red, green, blue);
}

} // namespace

Appearance& Appearance::shared()
{
    static Appearance appearance;
    return appearance;
}

Job<> Appearance::followDesktop()
{
    qRegisterMetaType<QDBusVariant>(); // the slot is matched by the names of its types
    // Subscribing comes before reading, so that a change made while the reply is awaited is not
    // missed.
    QDBusConnection::sessionBus().connect(portalService, portalPath, settingsInterface, "SettingChanged",
                                          this, SLOT(applySetting(QString, QString, QDBusVariant)));

    auto request = QDBusMessage::createMethodCall(portalService, portalPath, settingsInterface, "ReadAll");
    request << QStringList{appearanceGroup, gnomeGroup};
    const auto reply = co_await callSessionBus(request);
    if (!reply)
        co_return;
    // The map is walked in key order, so GNOME's group comes second: where both are present,
    // `enable-animations` has the last word on reduced motion.
    auto groups = qdbus_cast<QMap<QString, QVariantMap>>(reply->value(0));
    for (const auto& [group, settings] : groups.asKeyValueRange()) {
        for (const auto& [key, value] : settings.asKeyValueRange())
            applySetting(group, key, QDBusVariant(value));
    }
}

void Appearance::setPreference(Preference preference)
{
    m_preference = preference;
    updateDark();
}

void Appearance::applySetting(const QString& group, const QString& key, const QDBusVariant& setting)
{
    const QVariant value = setting.variant();
    if (group == appearanceGroup && key == "color-scheme") {
        // Any value but 1 counts as light, even one that is no number, which converts to 0.
        m_desktopIsDark = value.toUInt() == 1;
        updateDark();
    } else if (group == appearanceGroup && key == "accent-color") {
        accent.set(accentFrom(value));
    } else if (group == appearanceGroup && key == "reduced-motion") {
        reducedMotion.set(value.toUInt() == 1);
    } else if (group == gnomeGroup && key == "enable-animations") {
        reducedMotion.set(!value.toBool());
    }
}

void Appearance::updateDark()
{
    // With `Dark` chosen, a desktop that turns light leaves this true, but its choice is kept for
    // a return to `System`.
    const bool isDark =
        m_preference == Preference::System ? m_desktopIsDark : m_preference == Preference::Dark;
    if (isDark != dark.value())
        dark.set(isDark);
}

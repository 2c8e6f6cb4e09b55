/*
 * Converts between the members of the two catalogues and their names through Qt's meta-object
 * data, so that there is no separate table of strings to keep in step with the enums.
 */
#include "core/AnalyticsEvent.h"

#include <QMetaEnum>

namespace {

template <class Enum>
QString nameOf(Enum member)
{
    // valueToKey gives a null pointer for a number that is no member, and the result is then a
    // null string.
    return QString::fromLatin1(QMetaEnum::fromType<Enum>().valueToKey(int(member)));
}

template <class Enum>
std::optional<Enum> memberNamed(const QString& name)
{
    bool found = false;
    // An unknown name leaves found false, and the number is then not used. For "Event::tts_play"
    // found is true, but nameOf gives "tts_play", which differs, so the result is nullopt.
    const int value = QMetaEnum::fromType<Enum>().keyToValue(name.toUtf8().constData(), &found);
    // Qt also accepts a name with its scope in front.
    return found && nameOf(Enum(value)) == name ? std::optional(Enum(value)) : std::nullopt;
}

} // namespace

QString rawValue(AnalyticsEvent event)
{
    return nameOf(event);
}

QString rawValue(CrashLogMessage message)
{
    return nameOf(message);
}

std::optional<AnalyticsEvent> analyticsEventNamed(const QString& name)
{
    return memberNamed<AnalyticsEvent>(name);
}

std::optional<CrashLogMessage> crashLogMessageNamed(const QString& name)
{
    return memberNamed<CrashLogMessage>(name);
}

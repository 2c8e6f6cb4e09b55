#pragma once

#include "praxion/LXSessionConfig.h"
#include "praxion/PraxionEnums.h"

#include <QString>

/// The user defaults by which a developer changes the configuration from the next launch on. Each is
/// text, most of them a number; a value of any other kind counts as absent.
namespace DeveloperOverrides {

inline constexpr QLatin1String loginServer{"LXLoginServer"};
inline constexpr QLatin1String notesServer{"LXNotesServer"};
inline constexpr QLatin1String portvane{"LXPortvaneMethod"};
inline constexpr QLatin1String whichMathJax{"LXWhichMathJax"};
inline constexpr QLatin1String developmentAddress{"LXDevelopmentServerAddress"};

bool isOn(const QString& key);
LXPortvaneMethodEnum portvaneMethod();
void set(const QString& key, int value);

/// The development server is the one at `developmentAddress`, or else an embedded one. Either way its
/// accounts and all that belongs to them are kept in folders of their own.
LXSessionConfig sessionConfigFor(std::shared_ptr<const LXAppConfig> appConfig);

} // namespace DeveloperOverrides

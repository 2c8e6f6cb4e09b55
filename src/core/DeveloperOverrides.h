#pragma once

#include "praxion/PraxionEnums.h"

#include <QString>

/// The user defaults by which a developer changes the configuration from the next launch on. Each is a
/// number written as text; a value of any other kind counts as absent.
namespace DeveloperOverrides {

inline constexpr QLatin1String loginServer{"LXLoginServer"};
inline constexpr QLatin1String notesServer{"LXNotesServer"};
inline constexpr QLatin1String portvane{"LXPortvaneMethod"};
inline constexpr QLatin1String whichMathJax{"LXWhichMathJax"};

/// The one that is no number. Empty for an embedded service.
inline constexpr QLatin1String developmentAddress{"LXDevelopmentServerAddress"};

bool isOn(const QString& key);
LXPortvaneMethodEnum portvaneMethod();
void set(const QString& key, int value);

} // namespace DeveloperOverrides

#pragma once

#include "platform/Task.h"

#include <QString>

/// The program as the desktop knows it, and its standing as the viewer of EPUB files and of its links.
namespace DesktopEntry {

inline constexpr QLatin1String name("pellora");

/// None where the desktop cannot be asked.
Task<std::optional<bool>> isDefaultEPUBViewer();

// For these two, a program that has not been installed first gets an entry among the user's own.

Task<> makeDefaultEPUBViewer();

/// Has the program's own links opened with it, unless the desktop has a handler for them.
Task<> registerLinkScheme();

} // namespace DesktopEntry

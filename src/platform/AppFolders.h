#pragma once

#include <QString>

/// The application's XDG folders. Each is created when asked for, readable by the user alone.
namespace AppFolders {

QString config();
QString data();
QString cache();
QString logs();

/// The student's own titles, besides those that are imported.
QString catalog();

} // namespace AppFolders

/// Creates the folder if need be, and closes it to other users.
bool makePrivateFolder(const QString& path);

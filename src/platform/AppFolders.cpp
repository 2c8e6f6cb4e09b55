/*
 * Places a folder named after the application in the XDG base directories, so the application's
 * name must be set before the first call. Paths are worked out anew on every call.
 */
#include "platform/AppFolders.h"

#include <QCoreApplication>
#include <QDir>
#include <QStandardPaths>

namespace {

QString privateFolderIn(const QString& parent)
{
    const QString path = QDir(parent).filePath(QCoreApplication::applicationName());
    // A folder that is already there keeps the permissions it has.
    if (!QFile::exists(path))
        makePrivateFolder(path);
    return path;
}

} // namespace

bool makePrivateFolder(const QString& path)
{
    return QDir().mkpath(path)
           && QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
}

QString AppFolders::config()
{
    return privateFolderIn(QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation));
}

QString AppFolders::data()
{
    return privateFolderIn(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation));
}

QString AppFolders::catalog()
{
    return data() + "/Catalog";
}

QString AppFolders::cache()
{
    return privateFolderIn(QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation));
}

QString AppFolders::logs()
{
    const QString state = qEnvironmentVariable("XDG_STATE_HOME");
    // An unset or relative value, such as `state`, gives way to `~/.local/state`.
    return privateFolderIn(QDir::isAbsolutePath(state) ? state : QDir::home().filePath(".local/state"));
}

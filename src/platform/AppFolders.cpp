#include "platform/AppFolders.h"

#include <QCoreApplication>
#include <QDir>
#include <QStandardPaths>

namespace {

QString privateFolderIn(const QString& parent)
{
    const QDir base(parent);
    const QString name = QCoreApplication::applicationName();
    if (!base.exists(name) && base.mkpath("."))
        base.mkdir(name, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    return base.filePath(name);
}

} // namespace

QString AppFolders::config()
{
    return privateFolderIn(QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation));
}

QString AppFolders::data()
{
    return privateFolderIn(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation));
}

QString AppFolders::cache()
{
    return privateFolderIn(QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation));
}

QString AppFolders::logs()
{
    const QString state = qEnvironmentVariable("XDG_STATE_HOME");
    return privateFolderIn(QDir::isAbsolutePath(state) ? state : QDir::home().filePath(".local/state"));
}

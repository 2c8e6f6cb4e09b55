#include "publisher/ServerOptions.h"

#include <QCoreApplication>
#include <QDir>

namespace publisher {

QString sampleCatalogFolder()
{
    // Beside the program in a build folder, and beside its bin/ once installed.
    const QDir programFolder(QCoreApplication::applicationDirPath());
    for (const char* place : {"share/pellora/samples", "../share/pellora/samples"}) {
        if (programFolder.exists(place))
            return QDir::cleanPath(programFolder.absoluteFilePath(place));
    }
    return {};
}

} // namespace publisher

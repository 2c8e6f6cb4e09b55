/*
 * Turns the words of a command line into URLs, where an existing file takes precedence over any
 * other reading.
 */
#include "app/LaunchArguments.h"

#include <QFileInfo>

QList<QUrl> urlsOfArguments(const QStringList& arguments)
{
    QList<QUrl> urls;
    for (const QString& argument : arguments) {
        const QFileInfo file(argument);
        if (argument.isEmpty() || (argument.startsWith('-') && !file.exists()))
            continue;
        // A missing `notes.epub` has no scheme, so it becomes a file URL.
        const QUrl address(argument);
        const bool isAddress = !file.exists() && address.isValid() && !address.isRelative();
        urls.append(isAddress ? address : QUrl::fromLocalFile(file.absoluteFilePath()));
    }
    return urls;
}

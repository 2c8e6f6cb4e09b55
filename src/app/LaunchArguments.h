#pragma once

#include <QList>
#include <QUrl>

/// The files and links on a command line. Paths are made absolute, and never read as addresses if the
/// file exists. There are no options: one that names no file is left out.
QList<QUrl> urlsOfArguments(const QStringList& arguments);

#pragma once

#include <QCoreApplication>
#include <QStringList>

/// What became of the files of one import, in words for the student.
struct ImportReport
{
    Q_DECLARE_TR_FUNCTIONS(ImportReport)

public:
    /// Looks the copied files up in the library.
    static ImportReport of(const QStringList& copiedFiles, const QStringList& failedFiles,
                           const QStringList& unreadableFiles);

    QStringList addedIds;
    QStringList addedTitles;
    QStringList pdfFiles;
    QStringList unreadableFiles;
    QStringList failedFiles;

    bool hasFailures() const { return !(pdfFiles + unreadableFiles + failedFiles).isEmpty(); }
    QString heading() const;
    QString text() const;
};

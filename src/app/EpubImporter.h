#pragma once

#include "platform/Job.h"

#include <QDir>
#include <QPointer>
#include <QUrl>

class Book;
class QFileDialog;

/// Copies the user's own EPUB files into the folder of side-loaded titles, one batch after another.
/// Owned by the window manager.
class EpubImporter : public QObject
{
    Q_OBJECT

public:
    /// Questions and errors are shown over `libraryView`.
    EpubImporter(const QString& folder, QWidget* libraryView);

    /// While nobody is signed in, files wait for `openPendingUrls`. Signing out ends a running import.
    void setSignedIn(bool signedIn);

    void handleFileURLs(const QList<QUrl>& urls);
    void openPendingUrls();
    void showOpenPanel();

    /// Tells the user that something could not be imported.
    Job<> reportFailure();

signals:
    void willImport();

    /// The title's file may be about to be replaced.
    void willReplace(const Book& book);

    /// All are file names; `unreadable` holds no EPUB. A file that the user chose to skip is in no list.
    void imported(const QStringList& newFiles, const QStringList& failed, const QStringList& unreadable);

private:
    Job<> importQueued();
    Job<> import(QFileInfoList offered);
    Job<QFileInfoList> chooseFilesToCopy(QFileInfoList files);
    Job<bool> askForOverwrite(QString name);

    const QDir m_folder;
    QWidget* m_libraryView;
    bool m_isSignedIn = false;
    QList<QUrl> m_pending;
    QFileInfoList m_queued;
    LatestJob<> m_import;
    std::unique_ptr<QObject> m_questionOwner;
    QPointer<QFileDialog> m_openPanel;
};

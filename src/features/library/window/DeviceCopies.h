#pragma once

#include "features/library/model/LibraryViewModel_V2.h"

class LibraryActions;
class UserState;
class WindowManaging;

/// Looks after the copies of titles on this device: tells how their downloads go, replaces them with newer
/// versions and removes them. Owned by the library's coordinator.
class DeviceCopies : public QObject
{
    Q_OBJECT

public:
    DeviceCopies(LibraryActions& library, WindowManaging& windows, UserState& userState);

    void checkForBookUpdate(const BookViewModelPtr& book, bool showErrors);
    void confirmRemoveFromDevice(const BookViewModelPtr& book);

private:
    void bindNotificationCenter();
    void didRequestDownload(const Book& book);
    void didFinishDownload(const BookViewModelPtr& book);
    void didFailDownload(const LibraryViewModel_V2::DownloadFailure& failure);
    Job<> reportFailures(ErrorMessage lastError);
    void askToUseMeteredNetwork();

    Job<> checkVersion(BookViewModelPtr book, bool showErrors);
    Job<> offerNewVersion(BookViewModelPtr book);
    Job<> downloadNewVersion(BookViewModelPtr book);
    void closeWindows(const BookViewModel& book);

    LibraryActions& m_library;
    WindowManaging& m_windows;
    UserState& m_userState;

    /// The ids of the titles whose running download is a new version.
    QSet<QString> m_pendingUpdates;

    /// The failed downloads that wait for another sheet to end, and those that ours is showing.
    BookList m_untoldFailures;
    BookList m_shownFailures;
    LatestJob<> m_failureReport;

    /// Those of downloads that were asked for together, which one sheet answers.
    QList<LibraryViewModel_V2::MeteredDownloadQuestion> m_meteredQuestions;
};

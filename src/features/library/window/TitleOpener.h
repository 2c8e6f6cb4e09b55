#pragma once

#include "features/library/model/LibraryViewModel_V2.h"

class LibraryActions;
class WindowManaging;

/// Takes a title from a click, a menu or a link to its reader, by way of a download where need be. Owned by
/// the library's coordinator.
class TitleOpener : public QObject
{
    Q_OBJECT

public:
    TitleOpener(LibraryActions& library, WindowManaging& windows);

    void openOrDownloadBook(const BookViewModelPtr& book);
    void downloadBookIfOnline(const BookViewModelPtr& book);
    void openBook(const BookViewModelPtr& book, bool askToDownload);

private:
    void onBookListUpdate();
    void onOpenBookHandler(const BookViewModelPtr& book, const std::optional<LXLink>& link = {});
    Job<> followLink(BookViewModelPtr book, LXLink link);
    void offerDownload(const BookViewModelPtr& book, std::function<void()> download);
    Job<> downloadAndOpen(BookViewModelPtr book, std::optional<LXLink> link = {});

    LibraryActions& m_library;
    WindowManaging& m_windows;
};

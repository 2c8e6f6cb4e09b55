#pragma once

#include "features/library/model/LibraryActions.h"

/// A library without a window, which notes what it is asked. Over a view model it has the engine's titles,
/// favourites and downloads; without one, its lists are whatever the test assigns.
///
///     TestEngine engine;
///     LibraryViewModel_V2 model;
///     FakeLibrary library{&model};
///     engine.addTitle("tides");
///     const BookViewModelPtr book = library.awaitBook("tides");
class FakeLibrary : public LibraryActions
{
public:
    explicit FakeLibrary(LibraryViewModel_V2* model = nullptr, Switches brandSwitches = {});

    /// Each call as its name, then the title's id and the flags that were set: "openBook tides ask".
    /// A title's own request to be opened is "open tides", and a failure "downloadFailed tides".
    QStringList calls;

    QPointer<QWidget> lastOpener;

    /// Waits until the list holds the title.
    BookViewModelPtr awaitBook(const QString& bookId);

    void openOrDownloadBook(BookViewModelPtr book) override;
    void downloadBookIfOnline(BookViewModelPtr book) override;
    void openBook(BookViewModelPtr book, bool askToDownload) override;

    void bookHasExpired(BookViewModelPtr book) override { note("bookHasExpired", book); }
    void checkForBookUpdate(BookViewModelPtr book, bool showErrors) override;
    void confirmRemoveFromDevice(BookViewModelPtr book) override { note("confirmRemoveFromDevice", book); }
    void copyBookURL(BookViewModelPtr book) override { note("copyBookURL", book); }
    void showAccessCodeInfo(BookViewModelPtr book) override { note("showAccessCodeInfo", book); }
    void presentBookInfoPanel(BookViewModelPtr book, QWidget* opener, bool showsClaims) override;
    void closeBookInfoPanel(bool dropTitle, bool refocusOpener) override;
    void refreshLibrary(QWidget* focusAfterwards) override;
    void showLibrarySearch(const QString& term) override { note("showLibrarySearch", {}, {term}); }
    void showRedeem() override { note("showRedeem"); }
    void openStoreInBrowser(bool mainPage) override;
    void showMyAccount() override { note("showMyAccount"); }

private:
    void note(const QString& call, const BookViewModelPtr& book = {}, QStringList flags = {});
};

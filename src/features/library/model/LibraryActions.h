#pragma once

#include "features/library/model/LibraryViewModel_V2.h"

#include <QPointer>

class AppConfiguration;
class QWidget;

/// What cards, details, menus and the reader ask of the library. The library's coordinator implements it
/// and lasts until sign-out, so whatever lives outside the library window holds it by `QPointer`. Every
/// call returns at once, and a question it raises appears on the window in use.
class LibraryActions : public QObject
{
    Q_OBJECT

public:
    /// What the brand offers.
    struct Switches
    {
        static Switches of(const AppConfiguration& configuration);

        bool showExpirationBadging = true;
        bool shopNowEnabled = true;
        bool redeemEnabled = true;
        bool showAccountEnabled = true;
        bool expirationBookStoreEnabled = true;
        QString brand = "Pellora";
        QString exploreName = "Explore";
    };

    const Switches switches;

    /// The view model's two lists; the first has the title last opened at its head. Absent until loaded.
    Published<std::optional<BookList>> unfilteredBooklist;
    Published<std::optional<BookList>> favoritesBooklist;

    /// The title whose card is selected, which the menu bar acts on. Cards and shelves assign it.
    Published<BookViewModelPtr> selectedBookViewModel;

    Published<bool> infoPanelShowing;

    /// Whether the account has practice questions.
    Published<bool> mentivaEnabled;

    /// Sent by a card as its click begins to wait (`CountedClick::pending`), so that the reader can get
    /// ready.
    EventStream<BookViewModelPtr> titlePressed;

    /// Null once the student has signed out.
    LibraryViewModel_V2* libraryViewModel() const { return m_model; }

    /// Null for a title that the library does not hold.
    BookViewModelPtr findBookViewModel(const QString& bookId) const;

    // Favourites. Without a title, these do nothing.

    void toggleFavorite(const BookViewModelPtr& book);
    void addToFavorites(const BookViewModelPtr& book);
    void removeFromFavorites(const BookViewModelPtr& book);
    static std::optional<QString> favoritesMenuTitle(const BookViewModelPtr& book);

    /// "Download Book", "Cancel Download" or "Open book"; none for a title with nothing to read.
    static std::optional<QString> downloadMenuItemTitle(const BookViewModelPtr& book);

    // One title

    /// Opens a title that is on the device at once, cancels a running download, or else starts one.
    virtual void openOrDownloadBook(BookViewModelPtr book) = 0;

    /// The title's own `openOrDownload`. Where that needs the network and there is none, says so instead.
    virtual void downloadBookIfOnline(BookViewModelPtr book) = 0;

    /// Opens a title that is on the device. Of another, shows its expiry or offers the download.
    virtual void openBook(BookViewModelPtr book, bool askToDownload) = 0;

    /// For a title that turned out to be expired: closes it, refreshes the library and says why.
    virtual void bookHasExpired(BookViewModelPtr book) = 0;

    virtual void checkForBookUpdate(BookViewModelPtr book, bool showErrors) = 0;
    virtual void confirmRemoveFromDevice(BookViewModelPtr book) = 0;
    virtual void copyBookURL(BookViewModelPtr book) = 0;

    /// "Access Code Instructions". The title may be null.
    virtual void showAccessCodeInfo(BookViewModelPtr book) = 0;

    // The details panel

    /// Counts as a look at the details, and presents them. `opener` may be null.
    void showBookInfo(const BookViewModelPtr& book, QWidget* opener);

    virtual void presentBookInfoPanel(BookViewModelPtr book, QWidget* opener, bool showsClaims) = 0;
    virtual void closeBookInfoPanel(bool dropTitle, bool refocusOpener) = 0;

    // The library and the account

    /// Fetches the licences under the "Updating Library" overlay. `focusAfterwards` may be null.
    virtual void refreshLibrary(QWidget* focusAfterwards) = 0;

    /// Brings the library's search to the front and, unless `term` is empty, runs it with the titles first.
    virtual void showLibrarySearch(const QString& term) = 0;

    virtual void showRedeem() = 0;
    virtual void openStoreInBrowser(bool mainPage) = 0;

    /// The account's page in the browser, or the offer to try again while offline.
    virtual void showMyAccount() = 0;

protected:
    LibraryActions(LibraryViewModel_V2* model, Switches brandSwitches, QObject* parent = nullptr);

private:
    QPointer<LibraryViewModel_V2> m_model;
};

/*
 * Opens a popup of actions for a library book or an Explore result, and carries out the one
 * chosen. Both forms of showMenu close the former menu and lead to open, which builds the rows and
 * subscribes to the download state, so that buildMenu runs again when it changes. At most one of
 * m_book and m_item is set, and target turns either into the library's book. entries works out the
 * rows from the present state, and choose hands the choice on after closing the menu.
 */
#include "features/library/bookoptions/BookOptionsMenuCoordinator.h"

#include "ui/buttons/BasicButton.h"
#include "ui/popups/MenuRows.h"
#include "ui/popups/PopupWindows.h"

BookOptionsMenuCoordinator::BookOptionsMenuCoordinator(LibraryActions& library, QObject* parent)
    : QObject(parent), m_library(library)
{}

BookOptionsMenuCoordinator::~BookOptionsMenuCoordinator()
{
    // The guarded pointer is null if the popup has gone already, and deleting null does nothing.
    delete m_popup;
}

void BookOptionsMenuCoordinator::showMenu(BookViewModelPtr book, QWidget* anchor,
                                          std::function<void()> willClose)
{
    closeMenu();
    m_opening = refreshAndShowMenu(std::move(book), anchor, std::move(willClose));
}

void BookOptionsMenuCoordinator::showMenu(BorrowableTitle& item, QWidget* anchor,
                                          std::function<void()> willClose)
{
    closeMenu();
    // Has to be set before target is called, which looks the result up in the library by its id.
    m_item = &item;
    if (const BookViewModelPtr owned = target())
        owned->setActive(true);
    open(anchor, std::move(willClose), item.downloadStatePublisher().queued());
}

// Leaves m_anchor as it is, because choose still passes it to the library after closing.
void BookOptionsMenuCoordinator::closeMenu()
{
    // Otherwise a favourite refresh that ends late would open a menu that is no longer wanted.
    m_opening.cancel();
    if (m_popup)
        m_popup->closePopup();
    m_subscriptions.clear();
    m_book.reset();
    m_item.clear();
    // If the old entries stayed, a next menu with equal ones would count as unchanged in buildMenu
    // and get no rows.
    m_entries.clear();
}

Job<> BookOptionsMenuCoordinator::refreshAndShowMenu(BookViewModelPtr book, QPointer<QWidget> anchor,
                                                     std::function<void()> willClose)
{
    co_await book->refreshIsFavorite();
    // The card may have been destroyed during the wait, which leaves the guarded pointer null.
    if (!anchor)
        co_return;
    m_book = book;
    open(anchor, std::move(willClose), book->downloadState);
}

void BookOptionsMenuCoordinator::open(QWidget* anchor, std::function<void()> willClose,
                                      const Stream<std::optional<DownloadState>>& downloadStates)
{
    m_anchor = anchor;
    m_rows = new MenuRows;
    buildMenu();

    m_popup = new PopupWindows(m_rows, {.title = tr("More Options"), .sourceView = anchor});
    if (willClose)
        connect(m_popup, &Popup::popupsWillClose, anchor, std::move(willClose));
    m_subscriptions.add(downloadStates.subscribe(m_rows, [this] { buildMenu(); }));
    m_popup->showBelowSource();
}

void BookOptionsMenuCoordinator::buildMenu()
{
    const QList<Entry> wanted = entries();
    // A download update that changes no choice or title ends here, so the rows and the focus are
    // left alone.
    if (wanted == m_entries)
        return;
    const QList<Entry> former = std::exchange(m_entries, wanted);
    // Read before the rows are removed; -1 if none has the focus. There is one row for each entry,
    // so the index also fits the former list.
    const qsizetype focusedRow = m_rows->itemVCs().indexOf(m_rows->focusWidget());

    m_rows->removeAllItems();
    for (const Entry& entry : wanted) {
        // The choice is captured by value, since the entry belongs to a list that ends with this
        // method.
        BasicButton* row =
            m_rows->addRow({entry.title}, this, [this, choice = entry.choice] { choose(choice); });

        // The focus stays on its item, or goes to the first if that item has gone.
        if (focusedRow >= 0 && (entry == wanted.first() || entry.choice == former[focusedRow].choice)) {
            // A widget takes the focus at once only if it is visible. The first row gets it for
            // the time being, and a later row with the former choice takes it over.
            row->show();
            row->setFocus();
        }
    }
}

QList<BookOptionsMenuCoordinator::Entry> BookOptionsMenuCoordinator::entries() const
{
    // An Explore result carries no kinds here, so it is treated as an eBook.
    const QList<ResourceKind> kinds = m_book ? m_book->resourceKinds() : QList{ResourceKind::eBook};
    const bool hasEBook = kinds.contains(ResourceKind::eBook);
    const DownloadItem download = hasEBook ? downloadItem() : DownloadItem();

    QList<Entry> entries;
    const auto offer = [&](bool condition, Choice choice, const QString& title) {
        if (condition)
            entries.append({choice, title});
    };
    // The title is empty for a book that is an access code alone, which then gets no download row.
    offer(!download.title.isEmpty(), Choice::Download, download.title);

    const BookViewModelPtr book = target();
    // An Explore result that the library does not have offers the download row and nothing else.
    if (!book)
        return entries;
    const bool isLicensed = !book->book->isSideLoaded();
    offer(kinds.contains(ResourceKind::AccessCode), Choice::AccessCode, tr("Access Code Instructions"));
    offer(hasEBook, Choice::Details, tr("Book Details"));
    offer(true, Choice::Favorite, *LibraryActions::favoritesMenuTitle(book));
    offer(download.isOnDevice && isLicensed, Choice::Update, tr("Check for Book Updates"));
    offer(isLicensed, Choice::Claims, tr("View Accessibility Claims"));
    offer(download.isOnDevice, Choice::Remove, tr("Remove from Device"));
    return entries;
}

BookOptionsMenuCoordinator::DownloadItem BookOptionsMenuCoordinator::downloadItem() const
{
    if (m_book) {
        const DownloadState state = m_book->downloadState.value().value_or(DownloadState::bookInCloud);
        return {LibraryActions::downloadMenuItemTitle(m_book).value_or(QString()),
                state == DownloadState::bookOnDevice || state.hasArrived()};
    }
    if (!m_item)
        return {};

    using enum LXExploreAssetBorrowStatusEnum;
    const BorrowableTitle::Status status = m_item->status();
    // The order matters: with both flags set, the user is offered the cancellation and not the row
    // that only asks to wait.
    if (status.activateAndDownloadInProgress)
        return {tr("Cancel Download"), true};
    if (status.activationInProgress)
        return {tr("Please Wait..."), true};
    if (status.borrowStatus == AlreadyOwned && status.isDownloaded)
        return {tr("Open book"), true};
    if (status.borrowStatus == AlreadyOwned || status.borrowStatus == Activatable)
        return {tr("Download Book"), false};
    // The remaining statuses, Unknown among them, lead to the offer to borrow.
    return {tr("Borrow book"), false};
}

/// The library's title; for an Explore result, null unless the student has it already.
BookViewModelPtr BookOptionsMenuCoordinator::target() const
{
    return m_item ? m_library.findBookViewModel(m_item->lxbid()) : m_book;
}

void BookOptionsMenuCoordinator::choose(Choice choice)
{
    // The book, the item and the waiting test are taken before closeMenu, which clears the members
    // they come from.
    const BookViewModelPtr book = target();
    const QPointer<BorrowableTitle> item = m_item;
    // The waiting row shares Choice::Download with the others, so only its title tells it apart.
    // The text must stay the same as in downloadItem, or choosing that row would start or cancel
    // something.
    const bool isWaiting = m_entries.contains(Entry{choice, tr("Please Wait...")});
    closeMenu();

    if (isWaiting)
        return;
    // Without a library book, the download row is the one that leads anywhere, and only if the
    // item still exists after the menu has closed.
    if (!book) {
        if (item && choice == Choice::Download)
            item->borrowAndDownload();
        return;
    }
    switch (choice) {
    // An Explore result that is already in the library comes this way too, not through
    // borrowAndDownload.
    case Choice::Download:
        return m_library.downloadBookIfOnline(book);
    case Choice::AccessCode:
        return m_library.showAccessCodeInfo(book);
    case Choice::Details:
        return m_library.showBookInfo(book, m_anchor);
    case Choice::Favorite:
        return m_library.toggleFavorite(book);
    case Choice::Update:
        return m_library.checkForBookUpdate(book, true);
    case Choice::Claims:
        return m_library.presentBookInfoPanel(book, m_anchor, true);
    case Choice::Remove:
        return m_library.confirmRemoveFromDevice(book);
    }
}

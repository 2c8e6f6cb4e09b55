#pragma once

#include "features/library/bookoptions/BorrowableTitle.h"
#include "features/library/model/LibraryActions.h"

class MenuRows;
class PopupWindows;

/// The menu under a card's options button: decides what it offers, keeps it in step with the title's
/// download, and hands each choice to the library. The library owns one, and one menu is open at a time.
class BookOptionsMenuCoordinator : public QObject
{
    Q_OBJECT

public:
    explicit BookOptionsMenuCoordinator(LibraryActions& library, QObject* parent = nullptr);
    ~BookOptionsMenuCoordinator() override;

    /// Opens the menu of a library title under `anchor`, once it is known whether the title is a favourite.
    /// The details panel gives the focus back to `anchor`. `willClose` is called only while that lives.
    void showMenu(BookViewModelPtr book, QWidget* anchor, std::function<void()> willClose = {});

    /// The same for an Explore result, at once.
    void showMenu(BorrowableTitle& item, QWidget* anchor, std::function<void()> willClose = {});

    /// Also drops a menu that is about to open.
    void closeMenu();

private:
    enum class Choice { Download, AccessCode, Details, Favorite, Update, Claims, Remove };

    struct Entry
    {
        Choice choice;
        QString title;

        bool operator==(const Entry&) const = default;
    };

    struct DownloadItem
    {
        QString title;
        bool isOnDevice = false;
    };

    Job<> refreshAndShowMenu(BookViewModelPtr book, QPointer<QWidget> anchor,
                             std::function<void()> willClose);
    void open(QWidget* anchor, std::function<void()> willClose,
              const Stream<std::optional<DownloadState>>& downloadStates);
    void buildMenu();
    QList<Entry> entries() const;
    DownloadItem downloadItem() const;
    BookViewModelPtr target() const;
    void choose(Choice choice);

    LibraryActions& m_library;
    LatestJob<> m_opening;

    // The open menu, which is for one of the first two.
    BookViewModelPtr m_book;
    QPointer<BorrowableTitle> m_item;
    QPointer<QWidget> m_anchor;
    QPointer<PopupWindows> m_popup;
    QPointer<MenuRows> m_rows;
    QList<Entry> m_entries;
    Subscriptions m_subscriptions;
};

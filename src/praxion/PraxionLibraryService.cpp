/*
 * Serves the app's library by passing calls on to the current account's library, which is looked
 * up anew each time, so a change of account takes effect with the next call. Simple queries and
 * the side-loaded scan use libraryIfSignedIn() and come back empty or do nothing when nobody is
 * signed in. Work that needs an account uses library(). The observed streams come from the
 * session's context instead, and a search covers the books it is given.
 */
#include "praxion/PraxionLibraryService.h"

#include "praxion/PraxionSession.h"
#include "praxion/Session.h"
#include "praxion/account/Accounts.h"
#include "praxion/library/Library.h"
#include "praxion/search/Search.h"

namespace {

// Null while there is no current account, so callers must check. The shared pointer keeps the
// library alive during a call even if the account goes.
std::shared_ptr<Library> libraryIfSignedIn()
{
    const auto& account = PraxionSession::shared().accounts()->current();
    return account ? account->library() : nullptr;
}

std::shared_ptr<Library> library()
{
    return PraxionSession::shared().accounts()->required()->library();
}

// No category means the whole library, so null lists all titles but is refused by setMembership().
LXCategoryKindEnum kindOf(const CategoryPtr& category)
{
    return category ? category->getKind() : LXCategoryKindEnum::AllTitles;
}

void setMembership(const QString& lxbid, const CategoryPtr& category, bool isMember)
{
    // Only the favorites can be changed by hand. The check comes before library() asks for an
    // account, so a wrong category is reported as such even when nobody is signed in.
    if (kindOf(category) != LXCategoryKindEnum::Favorites)
        throw PraxionError::debug(
            QCoreApplication::translate("Library", "This collection cannot be changed."));
    library()->setFavorite(lxbid, isMember);
}

// Books without metadata are skipped, so positions here may differ from those in the given list;
// the id tells which book a description belongs to.
QList<TitleDescription> descriptionsOf(const QList<BookPtr>& books)
{
    QList<TitleDescription> descriptions;
    for (const BookPtr& book : books) {
        if (const MetadataPtr metadata = book->metadata())
            descriptions.append({book->id(), metadata->getTitle(), metadata->getAuthor(), metadata->getIsbn(),
                                 metadata->getPublisher()});
    }
    return descriptions;
}

// A book without content is skipped without an error, and so adds nothing to the search.
QList<std::shared_ptr<TitleContent>> contentsOf(const QList<BookPtr>& books)
{
    QList<std::shared_ptr<TitleContent>> contents;
    for (const BookPtr& book : books) {
        if (auto content = book->content())
            contents.append(std::move(content));
    }
    return contents;
}

} // namespace

bool PraxionLibraryService::isValid() const
{
    const auto library = libraryIfSignedIn();
    return library && library->isFresh();
}

int PraxionLibraryService::bookCount() const
{
    const auto library = libraryIfSignedIn();
    return library ? library->count() : 0;
}

BookPtr PraxionLibraryService::getBook(const QString& lxbid) const
{
    const auto library = libraryIfSignedIn();
    return library ? library->book(lxbid) : nullptr;
}

BookPtr PraxionLibraryService::getBookForPath(const QString& path) const
{
    // A side-loaded book's id is derived from its path, so the ordinary lookup by id is enough.
    return getBook(SideLoadedBook::idOf(path));
}

Task<> PraxionLibraryService::scanForSideLoadedBooks() const
{
    if (const auto library = libraryIfSignedIn())
        co_await library->scanSideLoaded();
}

Stream<> PraxionLibraryService::observeBookListChanged() const
{
    return PraxionSession::shared().context().bookListChanged;
}

Stream<QString> PraxionLibraryService::observeBookActivity() const
{
    return PraxionSession::shared().context().bookActivity;
}

Stream<CategoryPtr> PraxionLibraryService::observeBookListCategoryChanged() const
{
    return PraxionSession::shared().context().categoryChanged;
}

Stream<QMap<QString, QString>> PraxionLibraryService::observeRefusedFiles() const
{
    return PraxionSession::shared().context().refusedFiles;
}

Task<QList<BookPtr>> PraxionLibraryService::getBooks(CategoryPtr category, LXLibraryFilterEnum filter,
                                                     LXLibrarySortOrderEnum order) const
{
    co_return library()->books(kindOf(category), filter, order);
}

Task<QList<CategoryPtr>> PraxionLibraryService::getCollections(LXCategoryKindEnum kind) const
{
    co_return QList{library()->category(kind)};
}

Task<> PraxionLibraryService::addBook(QString lxbid, CategoryPtr category) const
{
    setMembership(lxbid, category, true);
    // Nothing is awaited here, but this makes the method a coroutine, so an error from
    // setMembership() goes through the task.
    co_return;
}

Task<> PraxionLibraryService::removeBook(QString lxbid, CategoryPtr category) const
{
    setMembership(lxbid, category, false);
    co_return;
}

Task<bool> PraxionLibraryService::isBookInCategory(QString lxbid, CategoryPtr category) const
{
    co_return library()->contains(kindOf(category), lxbid);
}

Task<> PraxionLibraryService::refresh(ProgressHandler progress) const
{
    if (progress)
        progress({.fraction = 0});
    co_await library()->refresh();
    // Reached only if the refresh succeeds. After a failure the caller gets the exception, and no
    // completion is reported.
    if (progress)
        progress({ProgressEvent::Kind::Completed});
}

Task<QList<LXAssetRedemptionRecord>> PraxionLibraryService::redeemCode(QString code) const
{
    const QList<TitleRecord> titles = co_await library()->redeem(code);
    QList<LXAssetRedemptionRecord> records;
    // The title is copied from the record as it is, while the author goes through LXBookMetadata
    // to get the form that getAuthor() gives.
    for (const TitleRecord& title : titles)
        records.append({title.id(), title.fields.title, LXBookMetadata(title.fields).getAuthor()});
    co_return records;
}

Task<QList<LXBookSearchResults>> PraxionLibraryService::search(QString query, QList<BookPtr> books,
                                                               LXSearchOptionEnum option,
                                                               std::stop_token stop) const
{
    // This is no coroutine: the descriptions or contents are gathered during the call, before
    // anyone awaits the returned task. Only the search through contents can be stopped.
    return option == LXSearchOptionEnum::Titles ? searchDescriptions(descriptionsOf(books), query)
                                                : searchContents(contentsOf(books), query, stop);
}

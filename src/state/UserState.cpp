/*
 * Reads and writes what the device remembers, whoever is signed in. Plain flags go straight to the
 * anonymous store, published ones are loaded once and written back on change, and facts about
 * single titles go to child entities or to BookState. Since nothing but the published flags and
 * firstTimeUser is held in memory, the other getters see what another UserState has stored.
 */
#include "state/UserState.h"

#include "clients/DateClient.h"
#include "clients/StorageClients.h"
#include "state/BookState.h"
#include "state/BookViewModel.h"

namespace {

constexpr QLatin1String seenExpiredPopupKey("seenExpiredPopupKey");
constexpr QLatin1String onboardingVersionKey("UserOnboardingVersion");

const auto& store()
{
    return dependency<AnonymousUserStorageEntityClient>();
}

} // namespace

// The child entity looked for here is the one that setLastCheckForUpdatedBook creates, so a later
// check changes the answer for the next UserState, not for this one.
UserState::UserState(QObject* parent) : QObject(parent), firstTimeUser(!store().find(BookState::lastCheckKey))
{
    keepStored(hasUserSeen11_0_HomeOnBoarding, "UserHasSeen11_0_HomeOnboarding");
    keepStored(hasUserSeen11_0_LibraryOnBoarding, "UserHasSeen11_0_LibraryOnboarding");
    keepStored(hasUserSeen11_0_FavoritesOnBoarding, "UserHasSeen11_0_FavoritesOnboarding");
}

QString UserState::onboardingVersion() const
{
    return store().getText(onboardingVersionKey);
}

void UserState::setOnboardingVersion(const QString& version)
{
    store().setText(version, onboardingVersionKey);
}

void UserState::setHasUserOpenedBook(const QString& bookId, bool opened)
{
    if (const auto books = store().getOrCreateChild("OpenedBooksEntity"))
        books->setBool(opened, "HasUserOpenedBookKey" + bookId);
}

void UserState::setLastCheckForUpdatedBook(const QString& bookId)
{
    // The time is stored in seconds: 1500 ms since the epoch becomes 1.5. Without a child entity
    // nothing is recorded.
    if (const auto checks = store().getOrCreateChild(BookState::lastCheckKey))
        checks->setFloat(dependency<DateClient>().now().toMSecsSinceEpoch() / 1000.0,
                         BookState::lastCheckKey + bookId);
}

bool UserState::hasSeenExpiredPopup(const QString& bookId) const
{
    return BookState(bookId).flag(seenExpiredPopupKey);
}

void UserState::setSeenExpiredPopup(const QString& bookId)
{
    BookState(bookId).setFlag(true, seenExpiredPopupKey);
}

void UserState::resetExpiredPopupFlags(const QList<BookViewModelPtr>& books)
{
    for (const BookViewModelPtr& title : books) {
        BookState state(title->bookid);
        // A title that is still expired keeps its flag, or its notice would show again. One with
        // no stored flag has nothing to reset, and is spared a write.
        if (title->hasExpired() || !state.storedFlag(seenExpiredPopupKey).has_value())
            continue;
        state.setFlag(false, seenExpiredPopupKey);
    }
}

bool UserState::flag(const QString& key)
{
    return store().getBool(key);
}

void UserState::setFlag(bool value, const QString& key)
{
    store().setBool(value, key);
}

void UserState::keepStored(Published<bool>& published, const QString& key)
{
    // Load before subscribing: a subscriber is sent the current value at once, so the other order
    // would overwrite a stored true with the default false.
    published.set(flag(key));
    published.subscribe(this, [key](bool value) { setFlag(value, key); });
}

/*
 * Turns the library's signals about ending licences into toasts, with one presenter per book id in
 * m_expirePopups. A signal waits for noticeDelay, passes a filter (an hour between notices, or the
 * seen flag) and goes through expireToast() to present(). The toast's buttons lead back to
 * closeChosen() and renewChosen(), and a changed book list removes toasts whose expiration no
 * longer holds. bookHasExpired() is the direct way in and skips both delay and seen flag. Until
 * scheduleExpiryToast() has supplied the address, no renewal is offered.
 */
#include "features/library/expirations/ExpirationsCoordinator.h"

#include "clients/AppClient.h"
#include "clients/UserServiceClient.h"
#include "core/AnalyticsLogger.h"
#include "core/BrandImages.h"
#include "core/Log.h"
#include "features/common/WindowManaging.h"
#include "features/covers/CoverPicture.h"
#include "features/covers/CoverThumbnail.h"
#include "platform/Text.h"
#include "state/UserState.h"
#include "ui/sheets/Question.h"

namespace {

constexpr auto noticeDelay = 2s;
// The least time between two notices of this kind, whichever titles they are about; not the
// remaining term of a licence.
constexpr auto expiresSoonInterval = 1h;

// `book` and `next` are taken by value because the coroutine is suspended while the cover loads,
// when the caller's own may be gone.
Job<> sendCover(const QObject* owner, BookViewModelPtr book, Stream<QPixmap>::Handler next)
{
    next(co_await loadCoverPicture(owner, book, CoverThumbnail::coverSize));
}

Stream<QPixmap> coverOf(const BookViewModelPtr& book, const QObject* owner)
{
    return Stream<QPixmap>([book, owner](const Subscription&, Stream<QPixmap>::Handler next) {
        sendCover(owner, book, std::move(next));
    });
}

bool isExpiryMentioned(const Book& book)
{
    const MetadataPtr metadata = book.metadata();
    return metadata && metadata->shouldShowExpirationBadging();
}

/// Or a sentence that begins with a Hebrew title would run from right to left as a whole.
QString isolated(const QString& title)
{
    // U+2068 takes its direction from the first strong letter of the title and U+2069 ends that,
    // so the words after the title keep the direction of the sentence.
    constexpr QChar firstStrongIsolate(0x2068), endOfIsolate(0x2069);
    return title.isRightToLeft() ? firstStrongIsolate + title + endOfIsolate : title;
}

} // namespace

ExpirationsCoordinator::ExpirationsCoordinator(LibraryActions& library, WindowManaging& windows,
                                               UserState& userState)
    : m_library(library), m_windows(windows), m_userState(userState)
{}

void ExpirationsCoordinator::scheduleExpiryToast(std::optional<QString> bookExpireCta)
{
    // Stored before anything is subscribed, as isRenewable() and openRenewLink() read it when a
    // toast is made or answered.
    m_bookExpireCta = std::move(bookExpireCta);
    callAfter(noticeDelay, this, [this] { resetSeenFlags(); });

    LibraryViewModel_V2* model = m_library.libraryViewModel();
    if (!model)
        return;
    model->bookExpiresInOneDay.subscribe(this, [this](const BookViewModelPtr& book) {
        callAfter(noticeDelay, this, [this, book] { showExpiresSoonToast(book); });
    });
    model->bookHasExpired.subscribe(this,
                                    [this](const BookViewModelPtr& book) { scheduleExpiredToast(book); });
    m_library.unfilteredBooklist.subscribe(this, [this] { dropOutdatedToasts(); });
    model->runExpiryPass(); // the titles may have been loaded before anyone listened
}

Job<> ExpirationsCoordinator::bookHasExpired(BookViewModelPtr book)
{
    co_await closeAndRefresh(book); // which may bring a renewed licence
    // Whoever tries to open the title is told why not, even if the notice was once closed on this device.
    if (book->hasExpired() && isExpiryMentioned(*book->book))
        expireToast(book, Notice::Expired, Telling::Always);
}

/// Without the overlay and the message of an update that the student has asked for.
Job<> ExpirationsCoordinator::closeAndRefresh(BookViewModelPtr book)
{
    m_windows.close(*book);
    if (isExpiryMentioned(*book->book))
        logEvent(AnalyticsEvent::show_book_expire,
                 {{"has_cta", textOf(m_bookExpireCta.has_value())}, {"LXBID", book->bookid}});
    if (LibraryViewModel_V2* model = m_library.libraryViewModel()) {
        // Switched off before the update starts: bookHasExpired() gives its own notice afterwards,
        // and closeChosen() has just taken one away.
        model->shouldShowExpirationToasts = false;
        logMessage("updating library due to expired book: " + book->bookid + ' ' + book->book->title());
        co_await model->updateLibrary();
    }
}

bool ExpirationsCoordinator::checkExpired(QWidget* view, const BookViewModelPtr& book, bool showError)
{
    const bool hasExpired = book->hasExpired();
    if (hasExpired && showError)
        presentError(view, tr("Check for Book Updates"), tr("Your license for this book has expired."));
    return hasExpired;
}

void ExpirationsCoordinator::resetSeenFlags()
{
    m_userState.resetExpiredPopupFlags(m_library.unfilteredBooklist.value().value_or(BookList()));
}

void ExpirationsCoordinator::showExpiresSoonToast(const BookViewModelPtr& book)
{
    const auto now = Scheduler::current().now();
    // One time serves the whole library: after a notice for one title at 10:00, another title at
    // 10:59 is passed over and one at 11:00 gets through. The first notice finds no time stored
    // and passes.
    if (m_lastNotified && now < *m_lastNotified + expiresSoonInterval)
        return;
    m_lastNotified = now;
    expireToast(book, Notice::ExpiresSoon);
}

void ExpirationsCoordinator::scheduleExpiredToast(const BookViewModelPtr& book)
{
    callAfter(noticeDelay, this, [this, book] {
        // A refresh in between may have brought a renewed licence.
        if (book->hasExpired() && !m_userState.hasSeenExpiredPopup(book->bookid))
            expireToast(book, Notice::Expired);
    });
}

bool ExpirationsCoordinator::isRenewable(const Book& book) const
{
    const MetadataPtr metadata = book.metadata();
    const QString codeType = metadata ? metadata->getCodeType() : QString();
    // An empty address counts as none. A title without metadata has an empty code type, which
    // passes both comparisons, so the switch and the address alone decide for it.
    return m_library.switches.expirationBookStoreEnabled && !m_bookExpireCta.value_or(QString()).isEmpty()
           && codeType != "standard" && codeType != "promotional";
}

void ExpirationsCoordinator::expireToast(const BookViewModelPtr& book, Notice notice, Telling telling)
{
    const QString title = book->book->title();
    const QString message =
        (notice == Notice::Expired ? tr("%1 has expired.") : tr("%1 expires in less than a day."))
            .arg(isolated(title));
    const bool offersRenewal = notice == Notice::Expired && isRenewable(*book->book);
    // All four values go into one arg() call, which fills the places in a single pass, so a title
    // that contains "%2" is logged as it stands.
    logMessage(QString("Alerting user '%1' %2 %3 - Renewable: %4")
                   .arg(message, book->bookid, title, textOf(offersRenewal)));

    const Toast toast{
        .message = message,
        .firstTitle = tr("Close"),
        .secondTitle = offersRenewal ? tr("Renew") : QString(),
        .image = defaultBookCover(),
        .cover = coverOf(book, this),
        .firstAction = [this, book, notice] { closeChosen(book, notice); },
        .secondAction = [this, book] { renewChosen(book); },
    };
    // dropOutdatedToasts() compares this with the licence when the list changes. A repeated notice
    // overwrites it with the latest expiration.
    m_toldExpirations.insert(book->bookid, book->book->metadata()->getExpiration());
    present(book->bookid, toast, telling);
}

void ExpirationsCoordinator::present(const QString& bookId, const Toast& toast, Telling telling)
{
    // operator[] adds a null entry for a new id, and the reference lets the presenter be stored
    // there without a second lookup. Both kinds of notice for a book share that presenter.
    PopupToastViewController*& presenter = m_expirePopups[bookId];
    if (!presenter)
        presenter = new PopupToastViewController(this);
    // Every change to the library repeats the notice, which would take the focus and be spoken each time. Who
    // asked for the title is told in the window in use: the notice may be in a tab that isn't in front.
    if (telling == Telling::UnlessSeen && presenter->isShowing(toast.message))
        return;
    presenter->showMessage(toast);
}

void ExpirationsCoordinator::closeChosen(const BookViewModelPtr& book, Notice notice)
{
    logMessage(book->bookid + " - close alert choosen - closeBookOnClose "
               + textOf(notice == Notice::Expired));
    dropToast(book->bookid);
    if (notice == Notice::Expired) {
        // Set before the refresh, which may signal the expiry again: scheduleExpiredToast() then
        // finds the flag and stays silent.
        m_userState.setSeenExpiredPopup(book->bookid);
        closeAndRefresh(book);
    }
}

void ExpirationsCoordinator::renewChosen(const BookViewModelPtr& book)
{
    logMessage(book->bookid + " - renew choosen");
    dropToast(book->bookid);
    openRenewLink(book->bookid);
}

void ExpirationsCoordinator::dropToast(const QString& bookId)
{
    // take() gives null for a book without a toast. Deletion is deferred because the call can come
    // from an action of the very toast being removed.
    if (PopupToastViewController* toast = m_expirePopups.take(bookId))
        toast->deleteLater();
}

/// Of titles whose licence has been renewed.
void ExpirationsCoordinator::dropOutdatedToasts()
{
    // Until the list has loaded there is nothing to compare. m_toldExpirations keeps its entry
    // after a toast is dropped, hence the look into m_expirePopups first.
    for (const BookViewModelPtr& book : m_library.unfilteredBooklist.value().value_or(BookList())) {
        if (m_expirePopups.contains(book->bookid)
            && m_toldExpirations.value(book->bookid) != book->book->metadata()->getExpiration())
            dropToast(book->bookid);
    }
}

Job<> ExpirationsCoordinator::openRenewLink(QString bookId)
{
    const QString path = "products/" + QString::fromLatin1(QUrl::toPercentEncoding(bookId)) + '?';
    // The title's path goes in before the query: for the id "a b", "shop/?x=1" becomes
    // "shop/products/a%20b?x=1". An address without "?" stays as it is.
    const QString address = m_bookExpireCta.value_or(QString()).replace('?', path);
    // renewChosen() does not wait for this job, so a failed redirect ends here, in the log, and no
    // browser opens.
    try {
        const QUrl url(co_await dependency<UserServiceClient>().ssoRedirect(address));
        if (url.isValid())
            dependency<AppClient>().openExternalBrowser(url);
    } catch (const std::exception& error) {
        qCWarning(Log::error) << "The store page could not be opened:" << error.what();
    }
}

/*
 * Lets a title from outside the library be borrowed and downloaded, and mirrors its download once
 * the library holds it. borrowAndDownload() downloads, activates or refuses, depending on the
 * borrow status. Activation waits for the borrow and for the library to reload, after which
 * followLibrary() looks the title up by its id. showLibraryState() alone writes the download
 * state: a placeholder at zero while an activation with a wanted download runs, otherwise what the
 * library's title reports, or nothing.
 */
#include "features/library/shelves/cards/ExploreTitle.h"
#include "core/Log.h"

#include "features/library/model/LibraryActions.h"
#include "state/Ordinal.h"
#include "ui/sheets/Question.h"

namespace {

QString withAdvice(const QString& reason)
{
    return ExploreTitle::tr("%1 Please check your account online for more details.").arg(reason);
}

QString refusalOf(LXExploreAssetBorrowStatusEnum status)
{
    switch (status) {
        using enum LXExploreAssetBorrowStatusEnum;
    case LimitExceeded:
        return ExploreTitle::tr("You have exceeded your borrowing limit.");
    case NoCopies:
        return ExploreTitle::tr("There are no more copies of this book available.");
    case LimitExceededAndNoCopies:
        return ExploreTitle::tr("You have exceeded your borrowing limit, and there are also no more copies "
                                "of this book available.");
    case NotDistributable:
        return ExploreTitle::tr("Asset is not available for distribution.");
    // Statuses that permit a borrow are dealt with before this is asked, so this catches refusals
    // without words of their own.
    default:
        return ExploreTitle::tr("Borrow failed.");
    }
}

} // namespace

ExploreTitle::ExploreTitle(LibraryActions& library, ExploreAssets assets, LXExploreAssetRecord assetRecord)
    : record(std::move(assetRecord)), m_library(library), m_assets(std::move(assets))
{
    library.unfilteredBooklist.subscribe(this, [this] { followLibrary(); });
}

void ExploreTitle::loadCoverImage()
{
    // May be called repeatedly: it does nothing while a cover is present or loading, and tries
    // again after a failure, which leaves the image empty.
    if (coverImage.value().isEmpty() && !m_coverLoad.isRunning())
        m_coverLoad = fetchCover();
}

Job<> ExploreTitle::fetchCover()
{
    try {
        if (const std::optional<LXImage> image = co_await m_assets.loadCover(record))
            coverImage.set(image->getPNGData());
    } catch (const std::exception& error) {
        logMessage(QString("Failed to load cover image: %1").arg(error.what()));
    }
}

std::optional<QString> ExploreTitle::editionText() const
{
    if (record.edition.isEmpty())
        return std::nullopt;
    bool isNumber = false;
    const int number = record.edition.toInt(&isNumber);
    // An edition of "2" goes through ordinal() into the translated phrase, while "Revised" is no
    // number and is shown as it is.
    return isNumber ? tr("%1 Edition").arg(ordinal(number)) : record.edition;
}

BorrowableTitle::Status ExploreTitle::status() const
{
    const std::optional<DownloadState>& state = m_downloadState.value();
    return {.borrowStatus = m_assets.borrowStatus(record.lxbid),
            .isDownloaded =
                m_libraryTitle && (m_libraryTitle->isOnDevice() || (state && state->hasArrived())),
            .activationInProgress = m_isActivating,
            .activateAndDownloadInProgress = state && state->canBeCancelled()};
}

Stream<std::optional<DownloadState>> ExploreTitle::downloadStatePublisher() const
{
    return m_downloadState;
}

void ExploreTitle::borrowAndDownload()
{
    // A borrow cannot be taken back, but the download after it can.
    if (m_isActivating) {
        // Pressing again during activation drops the download, and a third press asks for it once
        // more; the borrow goes on regardless.
        m_wantsDownload = !m_wantsDownload;
        showLibraryState();
        return;
    }
    using enum LXExploreAssetBorrowStatusEnum;
    const auto status = m_assets.borrowStatus(record.lxbid);
    // An owned title that the library does not list yet goes through activation instead, whose
    // reload may bring it in.
    if (status == AlreadyOwned && m_libraryTitle)
        m_library.downloadBookIfOnline(m_libraryTitle);
    else if (status == AlreadyOwned || status == Borrowable || status == Activatable)
        activateAndDownload();
    else
        refuse(withAdvice(refusalOf(status)));
}

Job<> ExploreTitle::activateAndDownload()
{
    // Set before the first wait, so that a press in the meantime flips the wish and does not start
    // a second activation.
    m_isActivating = m_wantsDownload = true;
    showLibraryState();

    // Used when nothing is thrown and the title still fails to turn up in the library.
    QString failure = withAdvice(tr("Activating asset failed."));
    try {
        const BookPtr book = co_await m_assets.activateAsset(record.lxbid);
        if (book && m_library.libraryViewModel())
            co_await m_library.libraryViewModel()->reloadBooks();
    } catch (const std::exception& error) {
        failure = errorMessage({}, error).description;
    }

    // Lowered before the lookup, so that the state shown from here on is the library's and not the
    // placeholder.
    m_isActivating = false;
    followLibrary();
    // The wish is read after the waits, as it may have been withdrawn during them.
    if (m_libraryTitle && m_wantsDownload && !m_libraryTitle->book->isDownloaded())
        m_libraryTitle->downloadAsset();
    // followLibrary() returns early when the title is unchanged, and the placeholder would then
    // stay.
    showLibraryState();
    // Success is judged by the title being in the library: if it is there, an error caught above
    // is not shown.
    if (!m_libraryTitle)
        refuse(failure);
}

void ExploreTitle::followLibrary()
{
    const BookViewModelPtr title = m_library.findBookViewModel(record.lxbid);
    // Stores the new title and compares the old one with it; if they are the same, the running
    // subscription is kept.
    if (std::exchange(m_libraryTitle, title) == title)
        return;
    m_following.clear();
    if (title) {
        title->setActive(true);
        m_following.add(title->downloadState.subscribe(this, [this] { showLibraryState(); }));
    } else {
        // Without a title there is no download stream to prompt this.
        showLibraryState();
    }
}

void ExploreTitle::showLibraryState()
{
    if (m_isActivating && m_wantsDownload)
        m_downloadState.set(DownloadState::downloading(0));
    else
        m_downloadState.set(m_libraryTitle ? m_libraryTitle->downloadState.value() : std::nullopt);
}

void ExploreTitle::refuse(const QString& reason)
{
    presentError(nullptr, tr("Borrow failed."), reason);
}

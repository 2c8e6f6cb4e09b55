#pragma once

#include "clients/Operation.h"
#include "platform/Job.h"
#include "praxion/Book.h"
#include "state/ChildViewModels.h"
#include "state/DownloadState.h"
#include "state/RxViewModel.h"

class BookViewModel;
class TableOfContentsViewModel;
class TableOfContentsViewModel2;

using BookViewModelPtr = std::shared_ptr<BookViewModel>;

struct BookCoverItem
{
    QByteArray pngData;
    bool isPortrait = true;

    bool operator==(const BookCoverItem&) const = default;
};

enum class ResourceKind { eBook, AccessCode };

/// One title of the library: what is shown of it, and its download. The library makes one per title
/// with `std::make_shared`, and cards, panels and readers share it. Its download stops with it.
class BookViewModel : public RxViewModel, public std::enable_shared_from_this<BookViewModel>
{
    Q_OBJECT

public:
    explicit BookViewModel(BookPtr book);
    ~BookViewModel() override;

    const BookPtr book;
    const QString bookid;

    /// Both are absent until the model has first been active. Only the covers last loaded are kept.
    Published<std::optional<DownloadState>> downloadState;
    Published<std::optional<BookCoverItem>> coverItem;

    Published<bool> isFavorite;
    Published<std::optional<QString>> onlineURL;

    // Assigned by the owner. When a download's end is reported, `downloadState` already shows it.
    Operation<void(const QString& title, const QString& message)> onError{"BookViewModel", "onError"};
    Operation<void(BookViewModelPtr)> onOpenBookRequest{"BookViewModel", "onOpenBookRequest"};
    Operation<void(BookViewModelPtr)> onSuccessfulDownload{"BookViewModel", "onSuccessfulDownload"};

    /// Asks whether to download over a metered connection; the download starts if the answer is true.
    Operation<void(BookViewModelPtr, std::function<void(bool)> answer)> onAskUserToDownloadWithCellularData{
        "BookViewModel", "onAskUserToDownloadWithCellularData"};

    /// Opens a title that is on the device or has expired, cancels a running download, or else starts one.
    void openOrDownload();

    /// Starts the download or joins the running one, and ends with it however it went. Cancelling the
    /// job leaves the download running. `willStart` runs only if this call starts one.
    Job<> downloadAsset(std::function<void()> willStart = {});

    void cancelDownload();
    void removeFromDevice();

    /// Whether it can be read now. A copy that a newer version is about to replace can't.
    bool isOnDevice() const { return !m_download && book->isDownloaded(); }

    /// Callers share one load. None for a title without a cover, or after a failure.
    Job<std::optional<BookCoverItem>> loadCover();

    /// Loads the cover again if the title has been replaced or updated since it was loaded.
    void refreshCover();

    Job<bool> checkIsFavorite() const;
    Job<> refreshIsFavorite();
    Job<> updateOnlineURL();

    QList<ResourceKind> resourceKinds() const;
    /// Whether there is anything to read; an access code alone has nothing.
    bool isEBook() const { return resourceKinds().contains(ResourceKind::eBook); }
    std::optional<QString> editionText() const;
    bool hasExpired() const;
    QString expirationDateString() const;

    /// To the minute that is shown; negative once it has passed.
    double secondsUntilExpiration() const;

    bool hasPageLabels() const { return book->containsPageLabels(); }

    /// The title's one `Model`, a QObject that is made from the `BookPtr` on first use.
    template <class Model>
    Model* childViewModel()
    {
        return m_children.get<Model>([this] { return new Model(book); });
    }

    template <class Model = TableOfContentsViewModel>
    Model* tableOfContentsViewModel()
    {
        return childViewModel<Model>();
    }

    template <class Model = TableOfContentsViewModel2>
    Model* tableOfContentsViewModel2()
    {
        return childViewModel<Model>();
    }

    bool operator==(const BookViewModel& other) const { return bookid == other.bookid; }
    friend size_t qHash(const BookViewModel& model, size_t seed = 0) { return qHash(model.bookid, seed); }

private:
    struct Download
    {
        std::stop_source stop;
        Deferred<> ended;
    };

    struct DownloadFailure
    {
        qint32 code = 0;
        QString description;
    };

    static DownloadFailure failureOf(const std::exception& error);

    Job<bool> mayUseMeteredNetwork();
    Job<bool> askToUseMeteredNetwork();
    Job<> runDownload(std::stop_token stop);
    Job<> openOnceReady();
    void finishDownload(const std::optional<DownloadFailure>& failure);
    void reportFailure(const DownloadFailure& failure);
    void publishWhereabouts();
    Job<> fetchCover();
    QDateTime expiration() const;

    std::optional<Download> m_download;
    LatestJob<bool> m_meteredQuestion;
    LatestJob<> m_coverLoad;
    LatestJob<> m_opening;
    MetadataPtr m_coverMetadata;
    bool m_hasNoCover = false;
    ChildViewModels m_children{this};
};

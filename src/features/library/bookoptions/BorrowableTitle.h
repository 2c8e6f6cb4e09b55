#pragma once

#include "features/library/downloads/DownloadStateProviding.h"
#include "praxion/PraxionEnums.h"

#include <QObject>

/// What the options menu needs of an Explore result. The item behind its card implements this.
class BorrowableTitle : public QObject, public DownloadStateProviding
{
public:
    struct Status
    {
        LXExploreAssetBorrowStatusEnum borrowStatus = LXExploreAssetBorrowStatusEnum::Unknown;
        bool isDownloaded = false;
        bool activationInProgress = false;
        bool activateAndDownloadInProgress = false;
    };

    using QObject::QObject;

    virtual QString lxbid() const = 0;
    virtual Status status() const = 0;

    /// Starts the borrow and the download, or cancels them if they are under way.
    virtual void borrowAndDownload() = 0;
};

#pragma once

/// Where a title is.
struct DownloadState
{
    enum class Kind { Downloading, InCloud, OnDevice };

    static constexpr DownloadState downloading(float fraction) { return {Kind::Downloading, fraction}; }
    static const DownloadState bookInCloud;
    static const DownloadState bookOnDevice;

    constexpr bool isDownloading() const { return kind == Kind::Downloading; }
    constexpr bool canBeCancelled() const { return isDownloading() && fraction < 1; }
    /// All of it, too late to cancel. It opens once it has been checked, and a new edition once all that was
    /// kept in the former one has moved there.
    constexpr bool hasArrived() const { return isDownloading() && fraction >= 1; }
    constexpr bool operator==(const DownloadState&) const = default;

    Kind kind = Kind::InCloud;

    /// From 0 to 1, while downloading.
    float fraction = 0;
};

inline constexpr DownloadState DownloadState::bookInCloud{Kind::InCloud};
inline constexpr DownloadState DownloadState::bookOnDevice{Kind::OnDevice};

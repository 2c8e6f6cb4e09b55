#pragma once

#include <QString>

#include <optional>

namespace formats {

/// A reference from one file of an archive to another.
struct Href
{
    QString path;     ///< from the archive's root, decoded; ".." never leads above the root
    QString fragment; ///< decoded, without "#"

    /// None when `reference` has a scheme or a host, and so leaves the archive.
    static std::optional<Href> resolve(const QString& basePath, const QString& reference);
};

} // namespace formats

#pragma once

#include "formats/Href.h"

#include <vector>

namespace formats {

/// The lists of an EPUB 3 navigation document or an EPUB 2 NCX, with their links not yet followed.
struct NavigationDocument
{
    struct Link
    {
        QString label;
        int depth = 0;
        std::optional<Href> target;
    };

    /// Reads either kind. `path` is where it lies in the archive. Throws FormatError.
    static NavigationDocument parse(const QByteArray& markup, const QString& path);

    std::vector<Link> contents; ///< parents first
    std::vector<Link> pages;
};

} // namespace formats

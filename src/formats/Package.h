#pragma once

#include "formats/Metadata.h"

#include <QHash>

#include <vector>

namespace formats {

enum class Layout { Reflowable, Fixed };
enum class Spread { Auto, None, Landscape, Both };
enum class PageSpread { Auto, Left, Right, Center };

/// One step of the reading order, with its fallbacks followed and the package's defaults applied.
struct SpineItem
{
    QString path;      ///< in the archive; the file may be missing, and may be in the spine twice
    QString mediaType; ///< XHTML, SVG or an image, unless no fallback led to one
    bool isLinear = true;
    Layout layout = Layout::Reflowable;
    Spread spread = Spread::Auto;
    PageSpread pageSpread = PageSpread::Auto;
};

struct ManifestItem
{
    QString mediaType;
    QString fallbackPath;
};

/// An EPUB's package document. Every path is from the archive's root, decoded, with no leading slash.
struct Package
{
    /// `path` is where `xml` lies in the archive. Throws FormatError.
    static Package parse(const QByteArray& xml, const QString& path);

    QString path;
    Metadata metadata;
    QHash<QString, ManifestItem> manifest; ///< by path
    std::vector<SpineItem> spine;          ///< never empty
    Layout layout = Layout::Reflowable;
    /// Flowing text is meant to be turned page by page, not scrolled.
    bool asksForPages = false;
    bool isRightToLeft = false;
    QString coverImagePath;
    QString coverPagePath;
    QString navPath;
    QString ncxPath;
};

} // namespace formats

#pragma once

#include <QString>

namespace formats::MediaTypes {

inline constexpr QLatin1String xhtml{"application/xhtml+xml"};
inline constexpr QLatin1String svg{"image/svg+xml"};

/// The type that a package declares, in its usual spelling, or else the one that the file's name implies.
QString of(const QString& path, const QString& declared = {});

bool isMarkup(const QString& type);
/// A raster image that browsers show.
bool isBitmap(const QString& type);

} // namespace formats::MediaTypes

#pragma once

#include "formats/Cfi.h"

class QDebug;

/// Where a location lies, seen from another.
enum class LXLocationOrder { Before = 0, Same = 1, After = 2, Unordered = 3 };

/// A place in a title. A value that can be compared and stored with no reader open.
class LXBookLocation
{
public:
    /// The empty location, which is in no title.
    LXBookLocation() = default;
    LXBookLocation(QString bookId, formats::Cfi cfi);
    /// Empty when `cfi` is not a CFI.
    LXBookLocation(QString bookId, const QString& cfi);

    bool isEmpty() const { return !m_cfi; }
    const QString& bookId() const { return m_bookId; }
    /// The start of the title for the empty location.
    formats::Cfi cfi() const { return m_cfi.value_or(formats::Cfi()); }
    /// Canonical: one place has one text. Empty for the empty location.
    QString getCFI() const;

    /// Where this location lies; unordered when either is missing or empty, or they are in different titles.
    LXLocationOrder compare(const std::optional<LXBookLocation>& other) const;

    /// Reading order within a title, with the empty location first.
    std::strong_ordering operator<=>(const LXBookLocation& other) const;
    bool operator==(const LXBookLocation&) const = default;

private:
    QString m_bookId;
    std::optional<formats::Cfi> m_cfi;
};

QDebug operator<<(QDebug debug, const LXBookLocation& location);

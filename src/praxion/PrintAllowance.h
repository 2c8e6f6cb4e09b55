#pragma once

#include <QDateTime>
#include <QList>

#include <optional>

/// A run of pages that was printed, named by their labels.
struct PrintJob
{
    QString firstPage;
    QString lastPage;
    int pageCount = 0;

    /// These two are the service's to set.
    qint64 id = 0;
    QDateTime printedAt = {};
};

/// How many pages of a title the account may print, as the service keeps it.
struct PrintAllowance
{
    /// None for no limit; 0 forbids printing.
    std::optional<int> limit = 0;
    int used = 0;

    /// Newest first.
    QList<PrintJob> history = {};

    std::optional<int> remaining() const { return limit ? std::optional(std::max(0, *limit - used)) : limit; }
    bool allows(int pageCount) const { return remaining().value_or(pageCount) >= pageCount; }
};

#pragma once

#include "praxion/LXBookLocation.h"
#include "state/PrintedPageLabel.h"

/// The publisher's name for a page, and a place where it holds.
struct PageLabel
{
    QString label;
    LXBookLocation location;

    bool operator==(const PageLabel&) const = default;
};

/// The number that `label` spells in decimal digits, with at most a sign before them.
std::optional<qint64> pageNumber(const QString& label);

/// The one of `labels` that the student means by `typed`: the same text, or else the same but for its case
/// and the script of its digits.
std::optional<QString> labelMeantBy(const QString& typed, const QStringList& labels);

/// Where the label that `typed` means stands among those of a title's pages; -1 if it doesn't. Of several
/// pages with that label, such as a cover and the first page, it is the one in the longest numbered run.
qsizetype indexOfPage(const QStringList& labels, const QString& typed);

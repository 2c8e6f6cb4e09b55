#pragma once

#include "praxion/LXBookLocation.h"

class Book;

/// The publisher's name for a page, and a place where it holds.
struct PageLabel
{
    QString label;
    LXBookLocation location;

    bool operator==(const PageLabel&) const = default;
};

/// The label of the page that holds `location`. Empty in a title without labels: the numbers that the engine
/// makes up for one are in no printed copy, and cannot be gone to.
QString printedPageLabel(const Book& book, const std::optional<LXBookLocation>& location);

/// The number that `label` spells in decimal digits, with at most a sign before them.
std::optional<qint64> pageNumber(const QString& label);

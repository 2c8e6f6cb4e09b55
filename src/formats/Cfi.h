#pragma once

#include <QList>
#include <QString>

#include <compare>
#include <optional>

namespace formats {

/// A place in a title, as an EPUB canonical fragment identifier. A value, ordered as the title reads.
///
/// The canonical text has no assertions, and an offset exactly when it ends in a text step:
///   epubcfi(/6/4)             the start of the second spine item (its root and its body are written so too)
///   epubcfi(/6/4!/4/10)       the start of an element
///   epubcfi(/6/4!/4/10/1:17)  a place in text, counted in UTF-16 units
/// A PDF's pages stand for spine items, each with a single text: epubcfi(/6/4!/4/1:17) is the character
/// that Qt Pdf numbers 17 on the second page.
class Cfi
{
public:
    /// The start of the title.
    Cfi() = default;
    /// `steps` lead down from the document's root element: even for elements, odd for the text between.
    explicit Cfi(int spineIndex, QList<int> steps = {}, int offset = 0);
    static Cfi inPdf(int pageIndex, int characterIndex = 0);

    /// Takes any valid spelling, with or without "epubcfi(…)"; of a range, gives the start.
    static std::optional<Cfi> parse(QStringView text);
    QString toString() const;

    /// From 0. In a PDF, the page.
    int spineIndex() const { return m_spineIndex; }
    const QList<int>& steps() const { return m_steps; }
    /// 0 unless the last step is a text step. In a PDF, the character.
    int offset() const { return m_offset; }
    /// The place `count` characters further on in the same text. An element is one character long.
    Cfi advancedBy(int count) const;

    bool operator==(const Cfi&) const = default;
    std::strong_ordering operator<=>(const Cfi& other) const;

private:
    int m_spineIndex = 0;
    QList<int> m_steps;
    int m_offset = 0;
};

/// The stretch from one place up to another.
struct CfiRange
{
    Cfi start;
    Cfi end;

    /// Takes "epubcfi(parent,start,end)"; a single place gives an empty range.
    static std::optional<CfiRange> parse(QStringView text);
    QString toString() const;

    bool operator==(const CfiRange&) const = default;
};

/// Where a caret stands: right before the character at `place`, or right after it. In a PDF, the one that the
/// file has next may be read elsewhere.
struct CaretPlace
{
    CaretPlace() = default;
    CaretPlace(Cfi character, bool isAfterIt = false) : place(std::move(character)), isAfter(isAfterIt) {}

    Cfi place;
    bool isAfter = false;

    bool operator==(const CaretPlace&) const = default;
};

} // namespace formats

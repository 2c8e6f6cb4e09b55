/*
 * Formats a book as a citation in one of five styles. `Citation::of` gathers the book's fields in
 * a `Source`, which parses the authors and finds the year, and passes it to the function for the
 * style. Each of these returns three pieces, the text before the title, the title and the text
 * after it, so that `html` can set the title in italics. The small helpers add spaces and full
 * stops only around text that is there, which lets the styles join optional parts without testing
 * each one.
 */
#include "features/reader/citation/Citation.h"

#include "features/reader/citation/AuthorName.h"
#include "platform/Text.h"
#include "state/Ordinal.h"

#include <QRegularExpression>

// The wording belongs to the styles, so none of it is translated.

namespace {

/// The fields of a book as the styles use them.
struct Source
{
    // The year is the first run of four digits that starts with 1 or 2 and has no digit before it:
    // "2019-05-01" gives "2019". Without one it stays empty, and `yearOr` puts in the wording of
    // the style.
    explicit Source(const CitedBook& book)
        : book(book), year(QRegularExpression(R"((?<!\d)[12]\d{3})").match(book.date).captured())
    {
        for (const QString& names : book.authors)
            authors << AuthorName::parseAll(names, book.sortNames);
    }

    QStringList names(const std::function<QString(const AuthorName&)>& form) const
    {
        QStringList result;
        std::ranges::transform(authors, std::back_inserter(result), form);
        return result;
    }

    /// The first author inverted, since the list is sorted by that name, and the others as spoken.
    QStringList fullNames() const
    {
        QStringList result = names(&AuthorName::natural);
        if (!result.isEmpty())
            result.first() = authors.first().inverted();
        return result;
    }

    /// A first edition is not mentioned.
    QString edition(const QString& word) const
    {
        // Covers 0 as well as 1, so a book without a known edition gets no mention either.
        return book.edition > 1 ? ordinal(book.edition) + ' ' + word : QString();
    }
    /// What follows the names of editors.
    QString role(const QString& ofOne, const QString& ofSeveral) const
    {
        return !book.isEdited ? QString() : authors.size() == 1 ? ofOne : ofSeveral;
    }
    QString yearOr(const QString& unknown) const { return year.isEmpty() ? unknown : year; }

    // Only a reference, so the book has to outlive the source. `Citation::of` uses both within one
    // call.
    const CitedBook& book;
    QList<AuthorName> authors;
    QString year;
};

// Adds nothing after text that already ends a sentence, so a title such as "What Is Life?" or an
// ending such as "et al." does not get a second mark.
QString fullStopAfter(const QString& text)
{
    return text.isEmpty() || QStringView(u".?!").contains(text.back()) ? QString() : ".";
}

/// The parts that are there, with commas between and a full stop after, ready to follow other text.
QString sentence(const QStringList& parts)
{
    // The space in front belongs to the result and disappears with it when no part is there. Calls
    // can therefore be chained with `+` without leaving double spaces.
    const QString text = joinNonEmpty(parts, ", ");
    return text.isEmpty() ? text : ' ' + text + fullStopAfter(text);
}

/// The same, ready to precede other text.
QString opening(const QString& text)
{
    return text.isEmpty() ? text : text + fullStopAfter(text) + ' ';
}

// With ", and " as `beforeLast`, three names give "A, B, and C" and two give "A, and B". One name
// stands alone, and an empty list gives an empty text.
QString listed(const QStringList& names, const QString& beforeLast)
{
    return names.size() < 2 ? names.join(QString())
                            : names.first(names.size() - 1).join(", ") + beforeLast + names.last();
}

QString pageOf(const CitedBook& book)
{
    return book.page.isEmpty() ? QString() : "p. " + book.page;
}

Citation mla(const Source& source)
{
    const CitedBook& book = source.book;
    const QStringList names = source.fullNames();
    // Two authors are both named. From the third on, only the first is.
    const QString authors = names.size() > 2 ? names.first() + ", et al." : listed(names, ", and ");
    return {opening(authors + source.role(", editor", ", editors")), book.title,
            fullStopAfter(book.title)
                + sentence({source.edition("ed."), book.publisher, source.year, pageOf(book)})
                + sentence({book.reader})};
}

Citation apa(const Source& source)
{
    constexpr int mostNames = 20;
    const CitedBook& book = source.book;
    const QStringList names = source.names([](const AuthorName& name) { return name.withInitials(" "); });
    // Up to 20 names are all listed. Of 25, the first 19 are followed by the dots and the 25th, so
    // 20 names are shown again.
    const QString authors = names.size() > mostNames
                                ? names.first(mostNames - 1).join(", ") + ", . . . " + names.last()
                                : listed(names, ", & ");
    const QString date = '(' + source.yearOr("n.d.") + ").";
    const QString edition = source.edition("ed.");
    // The edition stands in brackets directly after the title, so the full stop moves behind the
    // bracket.
    const QString titleEnd = edition.isEmpty() ? fullStopAfter(book.title) : " (" + edition + ").";
    // A publisher that is also the only author, as with many organisations, is not repeated. The
    // comparison uses the names before the role of an editor is added.
    const QString publisher = sentence({book.publisher == authors ? QString() : book.publisher});
    // Without authors the title moves to the front and the date follows it, so that the entry does
    // not begin with a date.
    if (names.isEmpty())
        return {{}, book.title, titleEnd + ' ' + date + publisher};
    return {opening(authors + source.role(" (Ed.)", " (Eds.)")) + date + ' ', book.title,
            titleEnd + publisher};
}

Citation chicago(const Source& source)
{
    constexpr int mostNames = 10, namesBeforeEtAl = 7;
    const CitedBook& book = source.book;
    const QStringList names = source.fullNames();
    // Ten names are all listed, while eleven are cut to the first seven. The two limits differ, so
    // shortening leaves out at least four names.
    const QString authors = names.size() > mostNames ? names.first(namesBeforeEtAl).join(", ") + ", et al."
                                                     : listed(names, ", and ");
    return {opening(authors + source.role(", ed.", ", eds.")), book.title,
            fullStopAfter(book.title) + sentence({source.edition("ed.")})
                + sentence({book.publisher, source.yearOr("n.d.")}) + sentence({book.reader})};
}

Citation harvard(const Source& source)
{
    const CitedBook& book = source.book;
    // An empty gap sets the initials close together, as in "Lovelace, A.K.".
    const QStringList names = source.names([](const AuthorName& name) { return name.withInitials({}); });
    const QString date = '(' + source.yearOr("no date") + ')';
    const QString imprint = sentence({source.edition("edn")}) + sentence({book.publisher});
    // As in `apa`, the title leads if there are no authors. No full stop comes between it and the
    // date here.
    if (names.isEmpty())
        return {{}, book.title, ' ' + date + imprint};
    const QString authors = names.size() > 3 ? names.first() + " et al." : listed(names, " and ");
    return {authors + source.role(" (ed.)", " (eds.)") + ' ' + date + ' ', book.title,
            fullStopAfter(book.title) + imprint};
}

Citation abnt(const Source& source)
{
    const CitedBook& book = source.book;
    // Takes each name by value, because the family name is put in capitals and the names in the
    // source must stay as they are.
    const QStringList names = source.names([](AuthorName name) {
        name.family = name.family.toUpper();
        return name.inverted();
    });
    // If the publisher is missing, both marks share one pair of brackets. Otherwise the first
    // stands alone before the publisher's name.
    const QString imprint = book.publisher.isEmpty() ? "[S. l.: s. n.]" : "[S. l.]: " + book.publisher;
    const QString after = fullStopAfter(book.title)
                          + sentence({book.edition > 1 ? QString("%1. ed.").arg(book.edition) : QString()})
                          + sentence({imprint, source.yearOr("[s. d.]")}) + sentence({pageOf(book)})
                          + " E-book.";
    if (!names.isEmpty())
        return {opening((names.size() > 3 ? names.first() + " et al." : names.join("; "))
                        + source.role(" (ed.)", " (ed.)")),
                book.title, after};

    // Without an author the title leads, upright, with its first word after any article in capitals.
    static const QRegularExpression lead(R"(^((an?|the|[ao]s?|uma?)\s+)?\S+)",
                                         QRegularExpression::CaseInsensitiveOption);
    // "The Art of War" becomes "THE ART of War". An article counts only with a space after it, so
    // "Artful Lives" becomes "ARTFUL Lives". An empty title gives no match and a length of 0, and
    // stays empty.
    const auto length = lead.match(book.title).capturedLength();
    // The whole title goes into the text before, and the title field stays empty, since `html`
    // would set it in italics.
    return {book.title.left(length).toUpper() + book.title.mid(length), {}, after};
}

} // namespace

Citation Citation::of(const CitedBook& book, CitationStyle style)
{
    const Source source(book);
    switch (style) {
    case CitationStyle::Mla:
        return mla(source);
    case CitationStyle::Apa:
        return apa(source);
    case CitationStyle::Chicago:
        return chicago(source);
    case CitationStyle::Harvard:
        return harvard(source);
    case CitationStyle::Abnt:
        return abnt(source);
    }
    // A new style needs a case above, because reaching this point is undefined behaviour.
    Q_UNREACHABLE();
}

QString Citation::html() const
{
    // The pieces are escaped one by one before they are joined. A "<" or "&" from a book's data
    // thus appears as text, and the italics are the only markup.
    return before.toHtmlEscaped() + "<i>" + title.toHtmlEscaped() + "</i>" + after.toHtmlEscaped();
}

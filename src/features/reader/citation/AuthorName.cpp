/*
 * Splits author names as they stand in book files into family name, given name and suffix, and
 * joins them again in the orders that citations need. `parseAll` first strips titles, degrees and
 * mail addresses, then decides where one author ends and the next begins, and finally turns each
 * piece into an `AuthorName`, by `parse` or with the help of a sort name. The patterns are
 * heuristics, so their order matters: organisations are looked for before a name is taken apart.
 */
#include "features/reader/citation/AuthorName.h"

#include "platform/Text.h"

#include <QRegularExpression>

namespace {

bool isSuffix(const QString& word)
{
    static const QRegularExpression suffix(R"(^([JS]r\.?|II|III|IV)$)");
    return suffix.match(word).hasMatch();
}

bool isOrganisation(const QString& name)
{
    // Whole words with this capitalisation count anywhere in the name, but "The " only at the
    // start.
    static const QRegularExpression word(
        R"(^The |\b(Academy|Association|Authors|Board|Center|Centre|Collective|College|Committee|Community|)"
        R"(Contributors|Council|Department|Developers|Editors|Foundation|Group|Inc|Institute|Ltd|)"
        R"(Organi[sz]ation|Press|Project|Society|Team|University)\b)");
    return word.match(name).hasMatch();
}

/// Unlike the halves of "Lovelace, Ada", "van der Berg, Ada King" and "King Noel, Ada B.".
bool isWholeName(const QString& name)
{
    static const QRegularExpression initialAtEnd(R"(\b\p{Lu}\.$)");
    return name.contains(' ') && !name.front().isLower() && !name.contains(initialAtEnd);
}

/// Lists of references leave out "Dr." before a name, and "PhD" or an address after it. In "Brown, M.D."
/// stand initials.
QString namesAlone(QString names)
{
    static const QRegularExpression address(R"((\s*[<(]|,\s*)[^\s<(,;]+@[^\s>),;]+[>)]?)");
    // The title goes only if two more words follow: "Dr. Ada Brown" becomes "Ada Brown", while
    // "Dr. Brown" stays.
    static const QRegularExpression before(R"((?<!\p{L})(Dr|Prof|Professor)\.?\s+(?=[^\s,;]+\s+[^\s,;]))");
    static const QString degree =
        R"((Ph\.?\s?D|Ed\.?D|D\.?Phil|[BMD]\.?Sc|[BM]\.?A|[BM]\.?S|M\.?D|M\.?B\.?A|)"
        R"(M\.?P\.?H|J\.?D|LL\.?[BMD]|R\.?N|D\.?[DV]\.?[MS]|D\.?O|Esq|Dr|Prof)\b\.?)";
    // Needs a space and a word before the first comma, and takes several degrees in a row. "Ada
    // Brown, MA, PhD" becomes "Ada Brown", while "Brown, M.D." is left alone.
    static const QRegularExpression after(R"((?<=[\p{L}.,])(\s[^\s,;]+)(,\s*)" + degree + ")+");
    return names.remove(address).remove(before).replace(after, R"(\1)");
}

// Makes names comparable whatever their order, case and commas: "Lovelace, Ada" and "Ada Lovelace"
// both give "ada", "lovelace".
QStringList wordsOf(const QString& name)
{
    static const QRegularExpression gap(R"([\s,]+)");
    QStringList words = name.toCaseFolded().split(gap, Qt::SkipEmptyParts);
    words.sort();
    return words;
}

} // namespace

AuthorName AuthorName::parse(const QString& name)
{
    if (isOrganisation(name))
        return {name.simplified()};

    QString suffix;
    // The marks that give a whole name its direction would be torn apart with it.
    static const QRegularExpression directionMarks(R"([\x{202a}-\x{202e}])");
    QString rest = QString(name).remove(directionMarks).simplified();
    // A name that consists of one word is not taken for a suffix, or it would be left without a
    // family name.
    if (const QString last = rest.section(' ', -1); last != rest && isSuffix(last)) {
        suffix = last;
        rest = rest.section(' ', 0, -2);
        // In "Ada King, Jr." this comma belongs to the suffix. Left in place, it would make "Ada
        // King" look like a family name in front of a given name.
        if (rest.endsWith(','))
            rest.chop(1);
    }
    if (rest.contains(','))
        return {rest.section(',', 0, 0).trimmed(), rest.section(',', 1).trimmed(), suffix};

    // Particles such as "van der" are written in lower case and go with the family name.
    const QStringList words = rest.split(' ');
    // "Ludwig van der Berg" starts at "Berg" and moves back over "der" and "van", which gives the
    // family name "van der Berg". The loop stops at 1, so the first word stays a given name. A
    // single word becomes the family name.
    qsizetype familyStart = words.size() - 1;
    while (familyStart > 1 && words[familyStart - 1].front().isLower())
        --familyStart;
    return {words.mid(familyStart).join(' '), words.first(familyStart).join(' '), suffix};
}

QList<AuthorName> AuthorName::parseAll(const QString& field, const QStringList& sortNames)
{
    const QString names = namesAlone(field.simplified());
    if (isOrganisation(names) && !names.contains(';'))
        return {parse(names)};
    static const QRegularExpression between(R"(\s*;\s*|,?\s+(and|&|und|et)\s+)");
    static const QRegularExpression betweenOrComma(between.pattern() + R"(|,\s*)");
    // Some files sort a title by all its authors at once.
    const QStringList sorted =
        namesAlone(sortNames.join("; ")).split(between, Qt::SkipEmptyParts) + sortNames;
    const auto nameOf = [&](const QString& name) {
        const auto same = std::ranges::find(sorted, wordsOf(name), wordsOf);
        // With the sort name "Li, Bo", "Li Bo" gets the family name "Li", where `parse` alone
        // would choose "Bo". A matching sort name without a comma marks a name that is not to be
        // divided, and it all goes into `family`.
        return same == sorted.end() ? parse(name) : same->contains(',') ? parse(*same) : AuthorName{name};
    };
    // If the whole field matches one sort name, it is one author, and the comma in "Lovelace, Ada"
    // does not separate two.
    if (std::ranges::find(sorted, wordsOf(names), wordsOf) != sorted.end())
        return {nameOf(names)};

    QStringList parts = names.split(betweenOrComma, Qt::SkipEmptyParts);
    // Commas separate authors only if every piece looks like a whole name. "Lovelace, Ada and Li,
    // Bo" would give four single words, so it is split again at "and" alone, into two inverted
    // names.
    if (!std::ranges::all_of(parts, isWholeName))
        parts = names.split(between, Qt::SkipEmptyParts);
    QList<AuthorName> authors;
    std::ranges::transform(parts, std::back_inserter(authors), nameOf);
    return authors;
}

QString AuthorName::natural() const
{
    return joinNonEmpty({given, family, suffix}, " ");
}

QString AuthorName::inverted() const
{
    return joinNonEmpty({family, given, suffix}, ", ");
}

QString AuthorName::withInitials(const QString& gap) const
{
    // With a space as `gap`, "Anne-Marie K." becomes "A.-M. K.": a hyphen takes the place of the
    // gap. Apostrophes count as part of a name, so "D’Arcy" gives one initial.
    static const QRegularExpression nameStart(R"((-?)(\p{L})[\p{L}\p{M}'’]*)");
    QString initials;
    for (const auto& match : nameStart.globalMatch(given)) {
        const bool isHyphenated = !match.captured(1).isEmpty();
        initials += (isHyphenated ? "-" : initials.isEmpty() ? QString() : gap) + match.captured(2) + '.';
    }
    return joinNonEmpty({family, initials, suffix}, ", ");
}

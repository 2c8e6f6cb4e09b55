/*
 * Reads CSS with regular expressions instead of a parser, to learn how a title sets off its
 * phrases and numbers its lists, and to rewrite sheets for display. phraseStyle sorts one block of
 * declarations by a chain of tests in which the first that fits decides. addPhraseClasses cuts a
 * whole sheet into rules, puts each block through phraseStyle and files the result under a class
 * name or a list level. The two rewriting functions stand apart from that, and take and return the
 * bytes of a sheet.
 */
#include "formats/Css.h"

#include <QRegularExpression>

namespace formats {
namespace {

// Copies the text between matches as it is and puts what the callback returns in place of each
// match. The callback sees the whole match, so a replacement can depend on its captures, which a
// plain replacement string can't do.
QString replaced(const QString& text, const QRegularExpression& pattern, const auto& replacementOf)
{
    QString result;
    qsizetype end = 0;
    for (const QRegularExpressionMatch& match : pattern.globalMatch(text)) {
        result += text.mid(end, match.capturedStart() - end) + replacementOf(match);
        end = match.capturedEnd();
    }
    return result + text.mid(end);
}

std::optional<PhraseStyle> numberingIn(const QString& declarations)
{
    using enum PhraseStyle;
    static const QHash<QString, PhraseStyle> numberings = {
        {"none", Unnumbered},           {"decimal", Digits},      {"lower-alpha", SmallLetters},
        {"lower-latin", SmallLetters},  {"upper-alpha", Letters}, {"upper-latin", Letters},
        {"lower-roman", SmallNumerals}, {"upper-roman", Numerals}};
    // The lazy gap lets the keyword stand anywhere in the shorthand, so "list-style: inside
    // upper-roman" gives Numerals. It can't cross a semicolon into the next declaration.
    static const QRegularExpression style(
        R"(\blist-style(?:-type)?\s*:[^;]*?\b(none|decimal|(?:lower|upper)-(?:alpha|latin|roman))\b)");
    // Without a match the capture is empty, which is no key of the table, so the result is none.
    const auto found = numberings.constFind(style.match(declarations).captured(1));
    return found == numberings.cend() ? std::nullopt : std::optional(*found);
}

/// As much as a blank takes, on a phrase's left or right. The padding all around a word only frames it.
bool leavesRoom(const QString& declarations)
{
    // The least that counts is .3em, 4px or 1%. So "0.2em" and "3px" leave no room, while ".3em"
    // and "10px" do.
    static const QString length = R"((0?\.[3-9]|[1-9][\d.]*)r?em|([4-9]|[1-9]\d)[\d.]*p[xt]|[1-9][\d.]*%)";
    // Of the margin shorthand, the second value is the one measured, since it sets left and right:
    // "margin: 0 1em" matches and "margin: 1em 0" doesn't.
    static const QRegularExpression beside(
        R"((?<![\w-])((margin|padding)-(left|right)\s*:|margin\s*:\s*[\d.]+[a-z]*\s)\s*()" + length + ')');
    // The lookbehind keeps max-width out, which reserves no room. A width has no effect on a plain
    // inline phrase, hence the test for inline-block below.
    static const QRegularExpression inside(R"((?<![\w-])(min-)?width\s*:\s*()" + length + ')');
    return declarations.contains(beside)
           || (declarations.contains(u"inline-block") && declarations.contains(inside));
}

/// How far a phrase is raised, if it is small, in the size of ordinary text.
double riseOf(const QString& declarations)
{
    static const QRegularExpression small(
        R"(\bfont-size\s*:\s*(0?\.\d+r?em|[1-9]\d(\.\d+)?%|(xx?-)?small(er)?|)"
        R"([1-9](\.\d+)?pt|([1-9]|1[0-2])(\.\d+)?px))");
    static const QRegularExpression top(R"(\bvertical-align\s*:\s*(text-)?top\b)");
    // The first capture tells the two properties apart, because they count in opposite directions.
    // The lookbehind keeps margin-top and padding-top out.
    static const QRegularExpression shift(
        R"((?<![\w-])(vertical-align|top)\s*:\s*(-?[\d.]+)(r?em|ex|%|pt|px))");
    // Factors that turn a distance into ems, taking ordinary text as 16px or 12pt: 4px gives 0.25.
    static const QHash<QString, double> units = {{"em", 1},   {"rem", 1},      {"ex", 0.5},
                                                 {"%", 0.01}, {"pt", 1 / 12.}, {"px", 1 / 16.}};
    // A phrase in full size is no power or index however far it is moved, so it counts as not
    // raised.
    if (!declarations.contains(small))
        return 0;
    if (declarations.contains(top))
        return 1;
    const auto match = shift.match(declarations);
    const double distance = match.captured(2).toDouble() * units.value(match.captured(3));
    // A positive vertical-align raises, but a positive top pushes down, so its sign is turned, and
    // it counts only along with "relative". With that, "top: -0.4em" gives a rise of 0.4. If
    // nothing matched, the distance is 0 and so is the result.
    const bool isMoved = match.captured(1) == u"top";
    return !isMoved ? distance : declarations.contains(u"relative") ? -distance : 0;
}

std::optional<PhraseStyle> heightIn(const QString& declarations)
{
    // Less only lines up letters of another font.
    constexpr double leastShift = 1. / 8;
    static const QRegularExpression aligned(R"(\bvertical-align\s*:\s*(super|sub)\b)");
    // The keywords super and sub settle it whatever the font size; a distance in numbers must pass
    // riseOf, which asks for small type.
    if (const auto match = aligned.match(declarations); match.hasMatch())
        return match.captured(1) == u"super" ? PhraseStyle::Raised : PhraseStyle::Lowered;
    const double rise = riseOf(declarations);
    // The limit itself is still no shift: 2px is exactly 1/8 and gives none, 3px is 0.1875 and
    // gives Raised.
    return std::abs(rise) <= leastShift
               ? std::nullopt
               : std::optional(rise > 0 ? PhraseStyle::Raised : PhraseStyle::Lowered);
}

/// What can be said of all phrases of a class, and all lists, if only some have that style.
std::optional<PhraseStyle> whereverItStands(PhraseStyle style)
{
    using enum PhraseStyle;
    // This depends on the order of the enumerators. Those before Beside pass unchanged, while
    // OutOfSight and the numberings, which come after it, are dropped. A new or moved enumerator
    // has to be placed with this comparison in mind.
    return style == Placed   ? PlacedElsewhere
           : style == Beside ? Apart
           : style < Beside  ? std::optional(style)
                             : std::nullopt;
}

} // namespace

QByteArray withPresentNames(const QByteArray& css)
{
    if (!css.contains("-epub-"))
        return css;
    // The order matters. The value "horizontal" has to become "all" while the old property name is
    // still there to be found, and the general pattern that strips the prefix would hide both
    // special names if it came sooner. The last pattern relies on that stripping:
    // "-epub-text-transform: -epub-fullwidth" has lost its first prefix by then, and so matches.
    static const std::pair<QRegularExpression, QString> changes[] = {
        {QRegularExpression(R"((?<![\w.#-])-epub-text-combine(-horizontal)?(\s*:\s*)(horizontal|all)\b)"),
         R"(text-combine-upright\2all)"},
        {QRegularExpression(R"((?<![\w.#-])-epub-text-combine(-horizontal)?(?=\s*:))"),
         "text-combine-upright"},
        {QRegularExpression(R"((?<![\w.#-])-epub-(?=[a-z-]+\s*:))"), ""},
        // The web engine turns no letters into wide ones, but takes those of the font.
        {QRegularExpression(R"(\btext-transform\s*:\s*-epub-fullwidth\b)"),
         "font-variant-east-asian: full-width; text-orientation: upright"},
    };
    // Whatever the encoding is, its bytes come through this unchanged.
    QString text = QString::fromLatin1(css);
    for (const auto& [former, present] : changes)
        text.replace(former, present);
    // The replacements are plain ASCII, so every character still fits into one byte.
    return text.toLatin1();
}

std::optional<PhraseStyle> phraseStyle(const QString& declarations)
{
    using enum PhraseStyle;
    static const QRegularExpression apart(R"(\bdisplay\s*:\s*(block|table-cell)\b)");
    static const QRegularExpression sideBySide(R"(\bdisplay\s*:\s*(inline-)?(flex|grid)\b)");
    static const QRegularExpression beside(R"(\bfloat\s*:\s*(left|right)\b)");
    static const QRegularExpression placed(R"(\bposition\s*:\s*absolute\b)");
    // Moved left by four digits or more, as in "left: -9999px", or clipped to a rectangle whose
    // first edge is 0 or 1.
    static const QRegularExpression outOfSight(
        R"((?<![\w-])(left\s*:\s*-\d{4}|clip\s*:\s*rect\(\s*[01](px)?\b))");
    // Height comes first, so a small raised phrase that also floats is still Raised. The later
    // tests go from taking a phrase out of its line to merely spacing it within.
    if (const auto height = heightIn(declarations))
        return height;
    if (const auto numbering = numberingIn(declarations))
        return numbering;
    if (declarations.contains(placed))
        return declarations.contains(outOfSight) ? OutOfSight : Placed;
    if (declarations.contains(beside))
        return Beside;
    if (declarations.contains(sideBySide))
        return SideBySide;
    if (declarations.contains(apart))
        return Apart;
    // The weakest sign comes last, since margins and padding often accompany the styles above.
    return leavesRoom(declarations) ? std::optional(Spaced) : std::nullopt;
}

void addPhraseClasses(QHash<QString, PhraseStyle>& classes, const QByteArray& css)
{
    // Comments go first, as a brace or comma inside one would be taken for part of a rule.
    static const QRegularExpression comment(R"(/\*.*?\*/)", QRegularExpression::DotMatchesEverythingOption);
    // Neither part may contain a brace, so this finds the innermost blocks. In "@media print { .a
    // { … } }" the match is the rule for ".a", without the condition around it.
    static const QRegularExpression rule(R"(([^{}]*+)\{([^{}]*+)\})");
    static const QRegularExpression className(R"(^(.*)\.([\w-]+)$)");
    static const QRegularExpression besidePhrase("::?(before|after)$");
    static const QRegularExpression furtherCondition(R"(\W)");
    static const QRegularExpression nestedList(R"(^((ol|ul|li) )*ol$)");
    const QString text = QString::fromUtf8(css).remove(comment);
    for (const auto& found : rule.globalMatch(text)) {
        const auto style = phraseStyle(found.captured(2));
        if (!style)
            continue;
        for (QString selector : found.captured(1).split(u',')) {
            // Brings the ways to write a selector to one form: "ol:not([type]) > li > ol" becomes
            // "ol li ol", which is then filed as "ol ol".
            selector = selector.remove(":not([type])").replace(u'>', u' ').simplified();
            // Many titles have a sheet that takes the numbers from all lists, but only for their contents.
            if (selector.contains(nestedList) && *style > PhraseStyle::Unnumbered)
                classes.insert(selector.remove("li "), *style);
            // Room made before or after a phrase by generated content separates it as its own
            // margin would. For other styles the ending stays, so the selector doesn't end in a
            // class and is passed over.
            if (*style == PhraseStyle::Spaced)
                selector.remove(besidePhrase);
            const auto parts = className.match(selector);
            const QString name = parts.captured(2);
            // What precedes the last class may be an element name at most. "p.note" holds
            // everywhere, but in ".box .note" the rest has a dot and a space, so an absolute
            // position there is noted as PlacedElsewhere.
            const bool holdsEverywhere = !parts.captured(1).contains(furtherCondition);
            const auto sure = holdsEverywhere ? style : whereverItStands(*style);
            // A later rule replaces an earlier one, as in a cascade, except that Spaced never
            // displaces a style already known for the class.
            if (sure && !name.isEmpty() && (sure != PhraseStyle::Spaced || !classes.contains(name)))
                classes.insert(name, *sure);
        }
    }
}

QByteArray withOwnFonts(const QByteArray& css, const std::function<bool(const QByteArray& family)>& isUsed,
                        const std::function<QByteArray(const QString& address)>& dataUrlOf)
{
    static const QRegularExpression font(R"(@font-face\s*\{[^}]*\})");
    static const QRegularExpression family(R"(font-family\s*:\s*["']?([^"';}]+))");
    // Addresses that are data already are left alone by the lookahead.
    static const QRegularExpression address(R"(url\(\s*+["']?+(?!\s*data:)([^"')]++)["']?\s*+\))");
    const auto embed = [&](const QRegularExpressionMatch& file) {
        return "url(" + dataUrlOf(file.captured(1).trimmed()) + ')';
    };
    const auto embedIfUsed = [&](const QRegularExpressionMatch& rule) {
        const QByteArray name = family.match(rule.captured()).captured(1).trimmed().toUtf8();
        // A rule for an unused family is replaced by nothing, so it vanishes whole and dataUrlOf
        // isn't asked about its files.
        return isUsed(name) ? replaced(rule.captured(), address, embed) : QString();
    };
    return replaced(QString::fromUtf8(css), font, embedIfUsed).toUtf8();
}

} // namespace formats

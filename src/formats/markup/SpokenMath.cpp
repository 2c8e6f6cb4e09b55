/*
 * Turns a MathML tree into words for a voice. An `alttext` that reads as words is used as it is;
 * otherwise `SpokenMath::say` picks a helper by element name and number of parts, and the helpers
 * call `say` again for what lies within. At the leaves, characters and names are looked up in the
 * tables, and the words found are translated only then. An empty string means that there is
 * nothing to say, and several helpers choose their wording by it.
 */
#include "formats/markup/SpokenMath.h"

#include <QCoreApplication>
#include <QHash>
#include <QRegularExpression>

namespace formats {
namespace {

using xml::isOneOf;
using xml::Node;

// Only marks the words for the translation tools and leaves them as plain literals, so the tables
// can be built once. The context must stay equal to the one in `Q_DECLARE_TR_FUNCTIONS`, or `tr`
// would find no translation for them.
#define SAID(words) QT_TRANSLATE_NOOP("SpokenMath", words)

// Keys are single UTF-16 units, and letters are listed in lower case only, because `symbols`
// lowers a character before it looks here. A capital entry would never be found.
const QHash<char16_t, const char*>& symbolNames()
{
    static const QHash<char16_t, const char*> names{{u'+', SAID("plus")},
                                                    {u'-', SAID("minus")},
                                                    {u'−', SAID("minus")},
                                                    {u'±', SAID("plus or minus")},
                                                    {u'∓', SAID("minus or plus")},
                                                    {u'×', SAID("times")},
                                                    {u'·', SAID("times")},
                                                    {u'⋅', SAID("times")},
                                                    {u'*', SAID("times")},
                                                    {u'∗', SAID("times")},
                                                    {u'÷', SAID("divided by")},
                                                    {u'/', SAID("divided by")},
                                                    {u'=', SAID("equals")},
                                                    {u'≠', SAID("is not equal to")},
                                                    {u'≈', SAID("is approximately")},
                                                    {u'≡', SAID("is identical to")},
                                                    {u'∝', SAID("is proportional to")},
                                                    {u'<', SAID("is less than")},
                                                    {u'>', SAID("is greater than")},
                                                    {u'≤', SAID("is less than or equal to")},
                                                    {u'≥', SAID("is greater than or equal to")},
                                                    {u'→', SAID("goes to")},
                                                    {u'⇒', SAID("implies")},
                                                    {u'⇔', SAID("if and only if")},
                                                    {u'⇌', SAID("is in equilibrium with")},
                                                    {u'∞', SAID("infinity")},
                                                    {u'∑', SAID("the sum")},
                                                    {u'∏', SAID("the product")},
                                                    {u'∐', SAID("the coproduct")},
                                                    {u'∫', SAID("the integral")},
                                                    {u'∬', SAID("the double integral")},
                                                    {u'∭', SAID("the triple integral")},
                                                    {u'∮', SAID("the contour integral")},
                                                    {u'∂', SAID("partial")},
                                                    {u'∇', SAID("del")},
                                                    {u'√', SAID("the square root of")},
                                                    {u'∈', SAID("is in")},
                                                    {u'∉', SAID("is not in")},
                                                    {u'⊂', SAID("is a subset of")},
                                                    {u'⊆', SAID("is a subset of or equal to")},
                                                    {u'∪', SAID("union")},
                                                    {u'∩', SAID("intersection")},
                                                    {u'⋃', SAID("the union")},
                                                    {u'⋂', SAID("the intersection")},
                                                    {u'∅', SAID("the empty set")},
                                                    {u'∀', SAID("for all")},
                                                    {u'∃', SAID("there exists")},
                                                    {u'¬', SAID("not")},
                                                    {u'∧', SAID("and")},
                                                    {u'∨', SAID("or")},
                                                    {u'∘', SAID("composed with")},
                                                    {u'∠', SAID("angle")},
                                                    {u'⊥', SAID("is perpendicular to")},
                                                    {u'°', SAID("degrees")},
                                                    {u'%', SAID("percent")},
                                                    {u'!', SAID("factorial")},
                                                    {u'′', SAID("prime")},
                                                    {u'\'', SAID("prime")},
                                                    {u'″', SAID("double prime")},
                                                    {u'…', SAID("and so on")},
                                                    {u'⋯', SAID("and so on")},
                                                    {u'(', SAID("open paren")},
                                                    {u')', SAID("close paren")},
                                                    {u'[', SAID("open bracket")},
                                                    {u']', SAID("close bracket")},
                                                    {u'{', SAID("open brace")},
                                                    {u'}', SAID("close brace")},
                                                    {u'|', SAID("bar")},
                                                    {u'∣', SAID("bar")},
                                                    {u'‖', SAID("double bar")},
                                                    {u'∥', SAID("double bar")},
                                                    {u'\u2061', SAID("of")},
                                                    {u'α', SAID("alpha")},
                                                    {u'β', SAID("beta")},
                                                    {u'γ', SAID("gamma")},
                                                    {u'δ', SAID("delta")},
                                                    {u'ε', SAID("epsilon")},
                                                    {u'ζ', SAID("zeta")},
                                                    {u'η', SAID("eta")},
                                                    {u'θ', SAID("theta")},
                                                    {u'ι', SAID("iota")},
                                                    {u'κ', SAID("kappa")},
                                                    {u'λ', SAID("lambda")},
                                                    {u'μ', SAID("mu")},
                                                    {u'ν', SAID("nu")},
                                                    {u'ξ', SAID("xi")},
                                                    {u'π', SAID("pi")},
                                                    {u'ρ', SAID("rho")},
                                                    {u'σ', SAID("sigma")},
                                                    {u'τ', SAID("tau")},
                                                    {u'υ', SAID("upsilon")},
                                                    {u'φ', SAID("phi")},
                                                    {u'ϕ', SAID("phi")},
                                                    {u'χ', SAID("chi")},
                                                    {u'ψ', SAID("psi")},
                                                    {u'ω', SAID("omega")},
                                                    {u'ℏ', SAID("h bar")}};
    return names;
}

// Matched against the whole text of a token, with case. A name that isn't here goes through
// `symbols` and keeps its letters, as "max" does.
const QHash<QString, const char*>& functionNames()
{
    static const QHash<QString, const char*> names{
        {"sin", SAID("sine")},       {"cos", SAID("cosine")},    {"tan", SAID("tangent")},
        {"cot", SAID("cotangent")},  {"sec", SAID("secant")},    {"csc", SAID("cosecant")},
        {"ln", SAID("natural log")}, {"lim", SAID("the limit")}, {"det", SAID("the determinant")}};
    return names;
}

// Keyed by the whole text above a base. Spacing and combining forms of an accent are both listed,
// since either may occur. The meaning differs from that in `symbolNames`: "→" is "vector" above a
// letter but "goes to" in a line.
const QHash<QString, const char*>& accentNames()
{
    static const QHash<QString, const char*> names{{"¯", SAID("bar")},        {"ˉ", SAID("bar")},
                                                   {"‾", SAID("bar")},        {"_", SAID("bar")},
                                                   {"\u0304", SAID("bar")},   {"\u0305", SAID("bar")},
                                                   {"^", SAID("hat")},        {"ˆ", SAID("hat")},
                                                   {"\u0302", SAID("hat")},   {"~", SAID("tilde")},
                                                   {"˜", SAID("tilde")},      {"\u0303", SAID("tilde")},
                                                   {"˙", SAID("dot")},        {"\u0307", SAID("dot")},
                                                   {"¨", SAID("double dot")}, {"\u0308", SAID("double dot")},
                                                   {"→", SAID("vector")},     {"\u20D7", SAID("vector")},
                                                   {"˘", SAID("breve")},      {"\u0306", SAID("breve")},
                                                   {"ˇ", SAID("check")},      {"\u030C", SAID("check")}};
    return names;
}

/// Of what stands where an exponent would, and isn't one.
const QHash<QString, const char*>& markNames()
{
    // `power` asks here before it says an exponent, so "∗" is "star" and "∘" is "degrees", where
    // `symbolNames` would give "times" and "composed with". A raised "+" after "Na" gives "Na
    // plus" rather than a power.
    static const QHash<QString, const char*> names{
        {"*", SAID("star")},        {"∗", SAID("star")},    {"⋆", SAID("star")},  {"†", SAID("dagger")},
        {"°", SAID("degrees")},     {"∘", SAID("degrees")}, {"+", SAID("plus")},  {"-", SAID("minus")},
        {"−", SAID("minus")},       {"'", SAID("prime")},   {"′", SAID("prime")}, {"″", SAID("double prime")},
        {"‴", SAID("triple prime")}};
    return names;
}

#undef SAID

class SpokenMath
{
    Q_DECLARE_TR_FUNCTIONS(SpokenMath)

public:
    // A null node may be passed, as `scripted` does for a script that isn't there. It has no name
    // and no children, so it falls through to `sequence` and yields no words.
    static QString say(Node node)
    {
        const std::string_view name = node.name();
        if (node.type() == pugi::node_pcdata)
            return symbols(QString::fromUtf8(node.value()));
        // Annotations repeat the formula in another notation, and a phantom takes up room without
        // being seen. Saying either would add words for something that the reader isn't shown.
        if (isOneOf(name, {"annotation", "annotation-xml", "mphantom"}))
            return {};
        if (isOneOf(name, {"mtext", "ms"}))
            return xml::text(node);
        if (isOneOf(name, {"mi", "mo", "mn"}))
            return token(xml::text(node));

        // The helpers below rely on their exact number of parts. An element with too few or too
        // many falls through to `sequence`, which still says its content in order.
        const std::vector<Node> parts = xml::elements(node);
        if (parts.size() == 2 && name == "mfrac")
            return fraction(node, parts[0], parts[1]);
        if (parts.size() == 2 && name == "mroot")
            return root(say(parts[0]), say(parts[1]));
        if (parts.size() == 2 && isOneOf(name, {"msub", "munder"}))
            return scripted(parts[0], parts[1], {}, name == "munder");
        if (parts.size() == 2 && isOneOf(name, {"msup", "mover"}))
            return scripted(parts[0], {}, parts[1], name == "mover");
        if (parts.size() == 3 && isOneOf(name, {"msubsup", "munderover"}))
            return scripted(parts[0], parts[1], parts[2], name == "munderover");
        // A square root may hold any number of children side by side, unlike `mroot`, whose second
        // part is the index. Hence the whole node is said as a sequence and the index is given as
        // "2".
        if (name == "msqrt")
            return root(sequence(node), "2");
        if (name == "mfenced")
            return fenced(node, parts);
        return name == "mtable" ? table(parts) : sequence(node);
    }

    static QString withLimits(QString sign, const QString& lower, const QString& upper)
    {
        // Three integrals must be replaced before two. The other way round "∫∫∫" would become
        // "∬∫", which has two characters and so would fail the test for a single sign below.
        sign.replace("∫∫∫", "∭").replace("∫∫", "∬");
        const bool isLimit = sign == u"lim";
        const bool isSum = sign.size() == 1 && signsWithLimits.contains(sign.front());
        // The empty result tells `scripted` to go on with ordinary wording for subscripts and
        // superscripts. An upper limit alone isn't enough: without a lower one there is no "from"
        // or "over" to say.
        if (lower.isEmpty() || !(isLimit || isSum))
            return {};
        // The strings go into one `arg` call, which fills all places at once. With chained calls,
        // a "%2" within the words of the formula could be taken for a place to fill.
        if (!upper.isEmpty())
            return tr("%1 from %2 to %3 of").arg(token(sign), lower, upper);
        // "lim" above "n→∞" gives "the limit as n goes to infinity of", and "∑" above "i∈S" gives
        // "the sum over i is in S of".
        return (isLimit ? tr("%1 as %2 of") : tr("%1 over %2 of")).arg(token(sign), lower);
    }

private:
    // Decides whether a part can be said without marking where it ends. Nothing at all also counts
    // as one word.
    static bool isOneWord(const QString& words) { return !words.contains(u' '); }

    static QString sequence(Node parent)
    {
        // The words for the invisible sign of function application, with the space that `next`
        // carries too, so that the two can be compared directly.
        const QString applied = symbols(QChar(0x2061)) + u' ';
        QString words;
        for (Node node = parent.first_child(); node; node = node.next_sibling()) {
            // `wordFrom` may move `node` forward to the last letter that it took. The loop then
            // goes on after the word, and its letters aren't said again one by one.
            const QString word = wordFrom(node);
            const QString next = (word.isEmpty() ? say(node) : word) + u' ';
            if (next != applied || !words.endsWith(applied)) // "the limit ... of" has said it
                words += next;
        }
        return words.simplified();
    }

    /// So many letters side by side are seldom a product. Moves `node` to the last of them.
    static QString wordFrom(Node& node)
    {
        // The letters "r", "a", "t", "e" in four elements become "rate", while "x", "y" stay apart
        // and are said as "x y".
        constexpr int shortestWord = 3;
        QString word;
        Node last = node;
        for (Node next = node; isPlainLetter(next); next = next.next_sibling()) {
            word += xml::text(next);
            last = next;
        }
        // `node` is left where it was, so the caller says this letter alone and tries again from
        // the next one.
        if (word.size() < shortestWord)
            return {};
        node = last;
        return word;
    }

    static bool isPlainLetter(Node node)
    {
        // The length is in UTF-8 bytes, so only a single ASCII letter passes; a Greek one takes
        // two bytes. The cast to `uchar` is needed because `std::isalpha` is undefined for
        // negative values. A null node has no name, which ends the loop in `wordFrom`.
        const std::string_view text = node.child_value();
        return std::string_view(node.name()) == "mi" && text.size() == 1 && std::isalpha(uchar(text[0]));
    }

    static QString token(const QString& text)
    {
        // The whole text is tried first, as "sin" means "sine" only when it stands together.
        // `value` gives null for a missing key.
        const char* function = functionNames().value(text);
        return function ? tr(function) : symbols(text);
    }

    static QString symbols(const QString& text)
    {
        QString words;
        // Going by UTF-16 units doesn't harm characters beyond the basic plane: neither half is in
        // the table, so both are appended in order and still form a pair when the text is
        // normalized.
        for (const QChar character : text) {
            // The lookup has to come before the test for format characters. U+2061 is one of them
            // but has the name "of"; others without a name, such as the invisible times, are
            // dropped. Spaces on both sides keep a name from running into its neighbours: "2Δ"
            // becomes "2 capital delta".
            if (const char* name = symbolNames().value(character.toLower().unicode()))
                words += u' ' + (character.isUpper() ? tr("capital %1").arg(tr(name)) : tr(name)) + u' ';
            else if (character.category() != QChar::Other_Format)
                words += character;
        }
        // Voices know the plain letters, not their italic and script forms.
        return words.normalized(QString::NormalizationForm_KC).simplified();
    }

    static QString fraction(Node element, Node numerator, Node denominator)
    {
        const QString above = say(numerator);
        const QString below = say(denominator);
        // A fraction without a line is how MathML writes a binomial coefficient, so 5 above 2 is
        // "5 choose 2". This must be tested first, as the wording below would make it a division.
        if (xml::attribute(element, "linethickness") == u"0")
            return tr("%1 choose %2").arg(above, below);
        // "1 over 2" can't be misheard, but "x plus 1 over 2" could mean two things. Once either
        // part has a space, the longer form marks both ends: "the fraction x plus 1, over 2, end
        // of fraction".
        return (isOneWord(above) && isOneWord(below) ? tr("%1 over %2")
                                                     : tr("the fraction %1, over %2, end of fraction"))
            .arg(above, below);
    }

    static QString root(const QString& radicand, const QString& index)
    {
        // The index arrives as words already, so this compares what `say` made of it, or the "2"
        // that `say` passes for `msqrt`.
        const QString words = index == u"2"   ? tr("the square root of %1").arg(radicand)
                              : index == u"3" ? tr("the cube root of %1").arg(radicand)
                                              : tr("the root of index %1 of %2").arg(index, radicand);
        // "the square root of x" needs no end, but "the square root of x plus 1, end of root"
        // tells that the 1 is under the sign.
        return isOneWord(radicand) ? words : tr("%1, end of root").arg(words);
    }

    // Serves all the elements with scripts, above and below or at the side. A script that isn't
    // there is a null node. The cases are tried in order: limits, numbers before an empty base,
    // then the lower script, then the upper one.
    static QString scripted(Node base, Node lower, Node upper, bool isStacked)
    {
        // Scripts with nothing to say are made null here, so that the plain tests of `lower` and
        // `upper` further down also cover those that are present but empty.
        for (Node* script : {&lower, &upper}) {
            if (say(*script).isEmpty()) // it only makes an arrow long
                *script = {};
        }
        // The raw characters are kept beside the words because `withLimits` compares signs, and
        // "∑" has become "the sum" in `words`.
        const QString symbol = xml::text(base);
        QString words = say(base);
        // Comes before the split by position, so "∑" with "i=1" and "n" is "the sum from i equals
        // 1 to n of" whether they stand above and below or at the side.
        if (const QString all = withLimits(symbol, say(lower), say(upper)); !all.isEmpty())
            return all;
        // An empty base with numbers is the beginning of something that follows. An empty base
        // with a mark such as "°" goes on to `power` instead, which says only the mark.
        if (words.isEmpty() && !markNames().contains(xml::text(upper)))
            return numbersBefore(lower, upper);
        // The lower script joins the base before the upper one is applied, so x with 1 below and 2
        // above is "x sub 1 squared".
        if (lower)
            words = (isStacked ? tr("%1 with %2 below") : tr("%1 sub %2")).arg(words, say(lower));
        if (!upper)
            return words;
        if (!isStacked)
            return power(words, upper);
        // The accent is found by its raw text, not its spoken words. Thus "^" above "x" gives "x
        // hat", while "n" above "x" gives "x with n above".
        const char* accent = accentNames().value(xml::text(upper));
        return accent ? words + u' ' + tr(accent) : tr("%1 with %2 above").arg(words, say(upper));
    }

    /// As an isotope's.
    static QString numbersBefore(Node lower, Node upper)
    {
        // The upper number comes first whatever the order in the markup: 14 above 6 is
        // "superscript 14 subscript 6", and the element's own letter follows from the enclosing
        // sequence.
        const QString above = upper ? tr("superscript %1").arg(say(upper)) : QString();
        const QString below = lower ? tr("subscript %1").arg(say(lower)) : QString();
        return above + u' ' + below;
    }

    static QString power(const QString& base, Node exponent)
    {
        // Must precede `say`, which would turn the same characters into operators: "x" with "*" is
        // "x star", not "x to the power times".
        if (const char* mark = markNames().value(xml::text(exponent)))
            return base + u' ' + tr(mark);
        const QString words = say(exponent);
        if (words == u"2" || words == u"3")
            return (words == u"2" ? tr("%1 squared") : tr("%1 cubed")).arg(base);
        // An exponent of several words gets an end, so that "x to the power n plus 1, end of
        // power" isn't heard as a power with 1 added to it.
        return (isOneWord(words) ? tr("%1 to the power %2") : tr("%1 to the power %2, end of power"))
            .arg(base, words);
    }

    static QString fenced(Node element, const std::vector<Node>& parts)
    {
        QStringList items;
        std::ranges::transform(parts, std::back_inserter(items), say);
        // MathML gives parentheses to a fence that names none, so x and y without attributes
        // become "open paren x, y close paren".
        return symbols(element.attribute("open").as_string("(")) + u' ' + items.join(u", ") + u' '
               + symbols(element.attribute("close").as_string(")"));
    }

    static QString table(const std::vector<Node>& rows)
    {
        // A single row needs no number. It is said as a sequence, like any other element without a
        // case of its own.
        if (rows.size() == 1)
            return say(rows.front());
        QStringList lines;
        for (const Node row : rows) {
            QStringList cells;
            std::ranges::transform(xml::elements(row), std::back_inserter(cells), say);
            // Cells without words would leave commas with nothing between them. Comparison with a
            // null string finds empty ones too.
            cells.removeAll(QString());
            // The size is read before the new line is added, so the first row is number 1. It is
            // made a string because the `arg` that fills several places at once takes only
            // strings. Two rows give "row 1: a, b; row 2: c, d".
            lines << tr("row %1: %2").arg(QString::number(lines.size() + 1), cells.join(u", "));
        }
        return lines.join(u"; ");
    }
};

/// Many titles give TeX, bare symbols or an apology in place of words.
bool isInWords(const QString& altText)
{
    static const QRegularExpression word(R"(\p{L}{4})");
    // A backslash, a brace or "=" anywhere rules the text out, and "equation" does only when it is
    // the whole text. So "\frac{a}{b}" is refused although "frac" has four letters, and "the
    // square root of x" is taken.
    static const QRegularExpression unspeakable(R"([\\^_{}=<>]|not available|^(math|equation|formula)$)",
                                                QRegularExpression::CaseInsensitiveOption);
    return altText.contains(word) && !altText.contains(unspeakable);
}

} // namespace

QString spokenMath(xml::Node math)
{
    const QString altText = xml::attribute(math, "alttext").simplified();
    // Helpers may leave spaces at the ends or side by side, and an empty base or script adds more;
    // this removes them at the end.
    return isInWords(altText) ? altText : SpokenMath::say(math).simplified();
}

QString spokenWithLimits(const QString& sign, const QString& lower, const QString& upper)
{
    // The limits are inserted as they come, so they should be words already. Only `sign` is looked
    // up.
    return SpokenMath::withLimits(sign, lower, upper);
}

} // namespace formats

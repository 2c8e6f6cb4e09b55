#include "formats/markup/WrittenMath.h"

#include "formats/text/Script.h"

#include <QRegularExpression>

namespace formats {
namespace {

using Height = Script::Height;
using xml::isOneOf;
using xml::Node;

/// How firmly a part of a formula holds together.
enum class Bond { Sum, Quotient, Product, Root, Power, Whole };

/// What a sign does in its row. Beside a tight one, as beside a letter, stands a factor, and so it does
/// before an operator.
enum class Role { Letter, Open, Close, Bar, Tight, Operator, Division, Loose, Gap };

struct Part
{
    QString text;
    Bond bond = Bond::Whole;
    Role role = Role::Letter;
};

using Parts = std::vector<Part>;

/// What stands above or below a letter, and after each the mark that puts it there in text.
constexpr QStringView marksAbove = u"¯\u0304ˉ\u0304‾\u0305^\u0302ˆ\u0302~"
                                   u"\u0303˜\u0303˙\u0307¨\u0308˘\u0306ˇ\u030cˊ\u0301ˋ\u0300˚\u030a→\u20d7";
constexpr QStringView marksBelow = u"‾\u0332_\u0332¯\u0332";
/// They say only how far a name reaches that stands beside them.
constexpr QStringView braces = u"⎴⎵⏜⏝⏞⏟";

constexpr char16_t invisibleTimes = 0x2062;

/// Beside a sign, but not in a power or an index, which have no room for it.
constexpr char16_t signBlank = 0x205F;

bool startsWithAny(QStringView text, QStringView signs)
{
    return !text.isEmpty() && signs.contains(text.front());
}

bool isLetter(char32_t character)
{
    return QChar::isLetterOrNumber(character);
}

bool startsWithLetter(const QString& text)
{
    return !text.isEmpty() && isLetter(text.left(2).toUcs4().front());
}

bool endsWithLetter(const QString& text)
{
    return !text.isEmpty() && isLetter(text.right(2).toUcs4().back());
}

/// Whether it is as wide as what is seen as a blank.
bool isBlank(const QString& width)
{
    static const QRegularExpression wide(R"(^(?!0?\.(0|1[0-4])\d*em)[\d.]*[1-9])");
    return width.contains(wide);
}

/// Rather than letters that stand for themselves, whatever their indices and powers are.
bool isWord(QStringView text)
{
    const auto end = std::ranges::find_if(text, [](QChar each) { return each == u'_' || each == u'^'; });
    return std::adjacent_find(text.begin(), end, [](QChar a, QChar b) { return a.isLower() && b.isLower(); })
           != end;
}

Part sign(const QString& text)
{
    static constexpr std::pair<QStringView, Role> roles[] = {{u"([{⟨〈⌈⌊", Role::Open},
                                                             {u")]}⟩〉⌉⌋", Role::Close},
                                                             {u"|‖∥", Role::Bar},
                                                             {u"·⋅×∗*!′″∂∇", Role::Tight},
                                                             {u"∏∐∑∫∬∭∮∯∰⋀⋁⋂⋃⨀⨁⨂⨄⨆", Role::Operator},
                                                             {u"/∕÷", Role::Division},
                                                             {u" ", Role::Gap}};
    const auto found =
        std::ranges::find_if(roles, [&](const auto& each) { return startsWithAny(text, each.first); });
    const bool isName = text.size() > 1 && text[0].isLetter() && text[1].isLetter();
    return {text, Bond::Whole,
            found != std::end(roles) ? found->second
            : isName                 ? Role::Operator
                                     : Role::Loose};
}

QString grouped(const Part& part, Bond least)
{
    return part.bond >= least ? part.text : '(' + part.text + ')';
}

/// Brackets stand around what is not whole, unless Unicode can raise or lower all of it.
QString script(Height height, const Part& part)
{
    const QString text = QString(part.text).remove(signBlank).trimmed();
    QString lifted;
    for (const QChar character : text) {
        const bool isHigh = height == Height::Raised && QStringView(u"′″‴°").contains(character);
        lifted += isHigh ? character : character == u'∘' ? u'°' : Script::lifted(character, height);
    }
    if (!lifted.contains(QChar()))
        return lifted;
    return (height == Height::Raised ? '^' : '_')
           + (part.bond == Bond::Whole && !text.contains(' ') ? text : '(' + text + ')');
}

Parts partsOf(Node element);
Part inRow(const Parts& row);

Part written(Node element)
{
    return inRow(partsOf(element));
}

Parts token(Node element)
{
    const QString text = QString::fromUtf8(element.child_value());
    // A number times a fraction must not look like their sum.
    if (text.trimmed() == QChar(invisibleTimes) && xml::localName(xml::elementAfter(element)) == "mfrac")
        return {sign("·")};
    QString shown = text.simplified();
    if (xml::localName(element) == "mtext" && !text.isEmpty()) {
        shown = (text.front().isSpace() ? " " : "") + shown
                + (text.back().isSpace() && !shown.isEmpty() ? " " : "");
    }
    shown.removeIf([](QChar each) { return each >= QChar(0x2061) && each <= QChar(0x2064); });
    shown.replace(u'∣', u'|');
    if (shown.isEmpty())
        return {};
    // TeX calls many a sign a letter, and so do converters.
    const bool isSign = xml::localName(element) == "mo" || shown == u" "
                        || (shown.size() == 1 && startsWithAny(shown, u"|∥/∂∇!=<>,;"));
    // Some converters of TeX put two letters into one element, and longer names, too.
    const bool isProduct = shown.size() == 2 && xml::attribute(element, "mathvariant") == u"italic";
    Part part = isSign ? sign(shown) : Part{shown, isProduct ? Bond::Product : Bond::Whole};
    // As the bond between two atoms.
    const bool isTight =
        xml::attribute(element, "lspace") == u"0em" && xml::attribute(element, "rspace") == u"0em";
    if (isTight && (part.role == Role::Loose || part.role == Role::Tight))
        part.role = Role::Letter;
    return {part};
}

Part fraction(Node element, const std::vector<Node>& children)
{
    const Part above = written(children[0]);
    const Part below = written(children[1]);
    if (!xml::attribute(element, "linethickness").startsWith(u'0'))
        return {grouped(above, Bond::Product) + '/' + grouped(below, Bond::Root), Bond::Quotient};
    const bool isChoice = xml::text(xml::elementBefore(element)) == u"(";
    return {above.text + (isChoice ? " choose " : "; ") + below.text, Bond::Sum};
}

Part root(const Parts& radicand, const Part& index = {})
{
    const QString sign = index.text == u"3"   ? "∛"
                         : index.text == u"4" ? "∜"
                                              : script(Height::Raised, index) + "√";
    return {sign + grouped(inRow(radicand), Bond::Whole), Bond::Root};
}

Part fenced(Node element, const std::vector<Node>& children)
{
    const QString separators = QString(element.attribute("separators").as_string(",")).remove(u' ');
    Parts parts;
    for (qsizetype index = 0; index < qsizetype(children.size()); ++index) {
        if (index > 0 && !separators.isEmpty())
            parts.push_back(sign(separators[std::min(index, separators.size()) - 1]));
        std::ranges::move(partsOf(children[index]), std::back_inserter(parts));
    }
    return {element.attribute("open").as_string("(") + inRow(parts).text
            + element.attribute("close").as_string(")")};
}

Part table(const std::vector<Node>& rows)
{
    QString lines;
    for (const Node row : rows) {
        if (!lines.isEmpty()) // and many an equation ends with a sign of its own
            lines += lines.endsWith(',') || lines.endsWith(';') || lines.endsWith('.') ? " " : "; ";
        QString line;
        for (const Node cell : xml::elements(row))
            line += written(cell).text.trimmed() + ' ';
        while (line.endsWith(' '))
            line.chop(1);
        lines += line;
    }
    return {lines, Bond::Sum};
}

/// Each index is followed by its power.
QString scripts(std::span<const Node> elements, bool isLeading)
{
    QStringList texts;
    for (size_t index = 0; index < elements.size(); ++index)
        texts << script(index % 2 == 0 ? Height::Lowered : Height::Raised, written(elements[index]));
    if (isLeading)
        std::ranges::reverse(texts);
    return texts.join(QString());
}

QString markOf(std::string_view name, const QString& sign)
{
    const QStringView marks = name == "mover" ? marksAbove : name == "munder" ? marksBelow : QStringView();
    if (sign.size() != 1 || marks.isEmpty())
        return {};
    if (sign.front().isMark())
        return sign;
    const qsizetype index = marks.indexOf(sign.front());
    return index < 0 ? QString() : QString(marks[index + 1]);
}

Part scripted(Node element, const std::vector<Node>& children)
{
    const std::string_view name = xml::localName(element);
    const Parts row = partsOf(children.front());
    const Part base = inRow(row);
    const QString sign = children.size() > 1 ? xml::text(children[1]) : QString();
    if (sign.size() == 1 && braces.contains(sign))
        return {grouped(base, Bond::Whole)};
    const bool isName = base.bond == Bond::Whole && startsWithLetter(base.text) && isWord(base.text);
    const QString mark = base.role == Role::Letter || isName ? markOf(name, sign) : QString();
    if (!mark.isEmpty() && isName) // in its middle, as a hat over "Var"
        return {QString(base.text).insert((base.text.size() + 1) / 2, mark), Bond::Whole, base.role};
    if (!mark.isEmpty())
        return {(base.text.toUcs4().size() > 1 ? '(' + base.text + ')' : base.text) + mark};

    std::vector<Node> after(children.begin() + 1, children.end());
    if (isOneOf(name, {"msup", "mover"}))
        after.insert(after.begin(), Node()); // no index
    const auto middle =
        std::ranges::find(after, "mprescripts", [](Node each) { return xml::localName(each); });
    const std::vector<Node> before(middle == after.end() ? middle : middle + 1, after.end());
    after.erase(middle, after.end());

    // The page shows no brackets around letters side by side either, as in a chemical formula.
    const auto isWhole = [](const Part& part) { return part.bond == Bond::Whole; };
    // A bar that nothing opens holds together what it is the end of, as in "dy/dx|₀".
    const bool endsWithBar = row.size() > 1 && row.back().role == Role::Bar && row.front().role != Role::Bar;
    const bool isPlain = endsWithBar || (base.bond > Bond::Sum && std::ranges::all_of(row, isWhole));
    const QString body = isPlain ? base.text : grouped(base, Bond::Whole);
    // What follows nothing belongs to the next part, as in the number of a nucleus.
    return {scripts(before, true) + body + scripts(after, base.text.isEmpty()), Bond::Power, base.role};
}

/// The parts of rows within rows stand side by side on the page, and so they do here.
Parts partsOf(Node element)
{
    const std::string_view name = xml::localName(element);
    const std::vector<Node> children = xml::elements(element);
    if (isOneOf(name, {"annotation", "annotation-xml", "mphantom"}))
        return {};
    if (name == "mspace")
        return isBlank(xml::attribute(element, "width")) ? Parts{sign(" ")} : Parts();
    if (children.empty())
        return token(element);
    if (name == "mfrac" && children.size() == 2)
        return {fraction(element, children)};
    if (name == "mroot" && children.size() == 2)
        return {root(partsOf(children[0]), written(children[1]))};
    if (name == "mfenced")
        return {fenced(element, children)};
    if (name == "mtable")
        return {table(children)};
    if (isOneOf(name, {"msub", "msup", "msubsup", "munder", "mover", "munderover", "mmultiscripts"}))
        return {scripted(element, children)};
    Parts parts;
    for (const Node child : element.children()) {
        if (child.type() == pugi::node_element)
            std::ranges::move(partsOf(child), std::back_inserter(parts));
        else if (const QString stray = QString::fromUtf8(child.value()).simplified(); !stray.isEmpty())
            parts.push_back({stray}); // of a faulty formula, which can't be set
    }
    return name == "msqrt" ? Parts{root(parts)} : parts;
}

/// Makes one part of all that stands in brackets or between bars.
Parts enclosed(const Parts& row)
{
    std::vector<Parts> levels(1);
    const auto isIn = [&](Role role) { return levels.size() > 1 && levels.back().front().role == role; };
    const auto takeInner = [&] {
        const Parts inner = std::move(levels.back());
        levels.pop_back();
        return inner;
    };
    for (const Part& part : row) {
        const bool endsBar = part.role == Role::Bar && isIn(Role::Bar);
        // A bar that nothing has ended by now only parts two things.
        while (part.role == Role::Close && isIn(Role::Bar))
            std::ranges::move(takeInner(), std::back_inserter(levels.back()));
        if (endsBar || (part.role == Role::Close && isIn(Role::Open))) {
            const Parts inner = takeInner();
            levels.back().push_back(
                {inner.front().text + inRow({inner.begin() + 1, inner.end()}).text + part.text, part.bond});
        } else if (part.role == Role::Open || part.role == Role::Bar) {
            levels.push_back({part});
        } else {
            levels.back().push_back(part);
        }
    }
    Parts parts;
    for (const Parts& level : levels)
        std::ranges::copy(level, std::back_inserter(parts));
    return parts;
}

/// A fraction right after a whole number is added to it.
Parts joinedNumbers(const Parts& parts)
{
    static const QRegularExpression number(R"(^\d+$)");
    static const QRegularExpression quotient(R"(^\d+/\d+$)");
    Parts joined;
    for (const Part& part : parts) {
        const bool isAdded = part.bond == Bond::Quotient && !joined.empty()
                             && joined.back().text.contains(number) && part.text.contains(quotient);
        if (isAdded)
            joined.back() = {joined.back().text + ' ' + part.text, part.bond};
        else
            joined.push_back(part);
    }
    return joined;
}

Bond bondOf(const Parts& parts)
{
    // "dx" is one thing to whoever divides by it.
    if (parts.size() == 2 && parts[0].text.size() == 1 && startsWithAny(parts[0].text, u"d∂δΔ"))
        return Bond::Root;
    for (size_t index = 0; index < parts.size(); ++index) {
        const auto& [text, bond, role] = parts[index];
        const bool isBeforeArgument = index + 1 < parts.size() && !parts[index + 1].text.startsWith('(');
        if ((role != Role::Letter && role != Role::Tight) || (isWord(text) && isBeforeArgument))
            return Bond::Sum;
    }
    return Bond::Product;
}

/// Whether it ends with a power or an index that has no brackets, and would take in what follows.
bool hasOpenScript(QStringView text)
{
    const qsizetype closed = std::max(text.lastIndexOf(u'('), text.lastIndexOf(u')'));
    const QStringView rest = text.sliced(closed + 1).chopped(1);
    return rest.contains(u'^') || rest.contains(u'_');
}

bool needsGap(const Part& part, const QString& next)
{
    const auto& [text, bond, role] = part;
    const QChar first = next.isEmpty() ? QChar() : next.front();
    // These belong to what follows them, but for the stroke in "max_depth".
    if (startsWithAny(next, u"^¹²³") || (first >= QChar(0x2070) && first <= QChar(0x209F))
        || (first == u'_' && next.size() > 1))
        return endsWithLetter(text);
    const bool isName = text.size() > 1 && text[0].isLower() && text[1].isLower() && text[1] <= u'z';
    const bool hasBounds = bond == Bond::Power && (role == Role::Letter ? isName : role != Role::Tight);
    if (role == Role::Operator && hasBounds && startsWithAny(next, u"(−"))
        return true;
    if (!startsWithLetter(next))
        return false;
    return hasBounds || (isWord(text) && endsWithLetter(text))
           || (isWord(next) && (endsWithLetter(text) || text.endsWith(')'))) || hasOpenScript(text);
}

/// What a sign does to the room around it. One that joins two things may also stand before a single one.
enum class Spacing { None, Relation, Joining, Comma };

Spacing spacingOf(const Part& part)
{
    constexpr QStringView joining = u"+-–−±∓×⋅∗*∘∪∩∧∨⊕⊗∖", single = u"¬∀∃∄∅∞∠√↑↓⋮⋯";
    if ((part.role != Role::Loose && part.role != Role::Tight) || part.text.isEmpty())
        return Spacing::None;
    const QChar sign = part.text.front();
    if (joining.contains(sign))
        return Spacing::Joining;
    if (sign == u',' || sign == u';')
        return Spacing::Comma;
    const bool isArrow = sign >= u'←' && sign <= u'⇿';
    const bool isRelation = isArrow || sign == u':' || sign.category() == QChar::Symbol_Math;
    return isRelation && part.role == Role::Loose && !single.contains(sign) ? Spacing::Relation
                                                                            : Spacing::None;
}

/// Puts blanks beside signs, as a page has them.
void spaceSigns(Parts& parts)
{
    const auto isDigit = [](const QString& text) { return !text.isEmpty() && text.front().isDigit(); };
    const Part* previous = nullptr;
    bool isAfterThing = false;
    for (size_t index = 0; index < parts.size(); ++index) {
        if (index + 1 < parts.size() && parts[index].text == u":" && parts[index + 1].text == u"=") {
            parts.erase(parts.begin() + std::ptrdiff_t(index));
            parts[index].text = ":=";
        }
        Part& part = parts[index];
        if (part.role == Role::Gap)
            continue;
        const bool isLast = index + 1 == parts.size();
        const Spacing spacing = spacingOf(part);
        const bool isNumber =
            !isLast && previous && isDigit(previous->text.right(1)) && isDigit(parts[index + 1].text);
        previous = &part;
        if (spacing == Spacing::Relation || (spacing == Spacing::Joining && isAfterThing && !isLast))
            part.text = signBlank + part.text + signBlank;
        else if (spacing == Spacing::Comma && !isNumber)
            part.text += signBlank;
        isAfterThing = spacing == Spacing::None && part.role != Role::Operator;
    }
}

Part inRow(const Parts& row)
{
    Parts parts = joinedNumbers(enclosed(row));
    const auto isGap = [](const Part& part) { return part.role == Role::Gap; };
    while (!parts.empty() && isGap(parts.back()))
        parts.pop_back();
    parts.erase(parts.begin(), std::ranges::find_if_not(parts, isGap));
    if (parts.size() < 2)
        return parts.empty() ? Part() : parts.front();
    spaceSigns(parts);

    const auto isFactor = [](const Part* part) {
        return part
               && (part->role == Role::Letter || part->role == Role::Tight || part->role == Role::Division);
    };
    QString text;
    for (size_t index = 0; index < parts.size(); ++index) {
        const Part& part = parts[index];
        const Part* previous = index > 0 ? &parts[index - 1] : nullptr;
        const Part* next = index + 1 < parts.size() ? &parts[index + 1] : nullptr;
        if (isGap(part) && previous->text.endsWith(' '))
            continue;
        // Words may have blanks and a comma of their own, as in "3/r, where r > 0".
        const bool isAfterFactor = isFactor(previous) && !previous->text.endsWith(' ');
        const bool isBeforeFactor =
            next && !startsWithAny(next->text, u" ,;.") && (isFactor(next) || next->role == Role::Operator);
        // As "ln(a/b)"; a sum's sign stands for itself.
        const bool isArgument =
            previous && previous->role == Role::Operator && startsWithLetter(previous->text);
        const Bond least = isBeforeFactor && next->role == Role::Letter    ? Bond::Power
                           : isAfterFactor || isBeforeFactor || isArgument ? Bond::Product
                                                                           : Bond::Sum;
        const QString own = grouped(part, least);
        text += (previous && needsGap(*previous, own) ? " " : "") + own;
    }
    return {text, bondOf(parts)};
}

} // namespace

QString writtenMath(Node math)
{
    return written(math).text.simplified();
}

} // namespace formats

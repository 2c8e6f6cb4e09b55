/*
 * Keeps the numbers of CSS counters during a walk and writes the words that a style sheet puts
 * before an element. `rulesFrom` rewrites declarations so that Qt's CSS parser can read them,
 * `count` applies an element's parsed declarations to `m_counters`, and `wordsBefore` reads the
 * numbers from there. For one element, `count` has to come before `wordsBefore`, and `leave` after
 * its content, since it drops the counters that belong to it. All lookups draw on one budget,
 * `m_looksLeft`.
 */
#include "formats/markup/Counters.h"

#include "formats/markup/ListNumbers.h"

#include <QRegularExpression>

#include <ranges>

namespace formats {
namespace {

/// Of the names that Qt is told, these belong to what stands before the element.
constexpr auto ofWordsBefore = "before-";
constexpr double highestNumber = 1'000'000;

constexpr qsizetype mostValues = 60;
constexpr qsizetype longestWords = 80;
/// Among the counters of one chapter, which takes a tenth of a second.
constexpr qsizetype mostLooks = 10'000'000;

/// Of the strongest rule for `property`, which is the last. Of all, if they say what isn't known.
QList<QCss::Value> valuesOf(const std::vector<QCss::Declaration>& declarations, const QString& property)
{
    // With rules for "a" and then "b", `counter-reset` yields only "b", but `counter-unknown`
    // yields both: any rule that may apply makes its counters uncertain.
    const bool isUnknown = property.endsWith(u"unknown");
    QList<QCss::Value> values;
    for (const QCss::Declaration& declaration : declarations) {
        if (declaration.d->property != property)
            continue;
        const QList<QCss::Value>& all = declaration.d->values;
        const QList<QCss::Value> own = all.first(std::min(all.size(), mostValues));
        values = isUnknown ? values + own : own;
    }
    return values;
}

/// `values` are names, some with a number behind them.
void forEachCounter(const QList<QCss::Value>& values, int otherwise, const auto& change)
{
    // With `otherwise` 1, the values "part" 3 "item" change part by 3 and item by 1. A number is
    // consumed together with its name.
    for (qsizetype at = 0; at < values.size(); ++at) {
        const QString name = values[at].variant.toString();
        const bool hasNumber = at + 1 < values.size() && values[at + 1].type == QCss::Value::Number;
        // Clamped while still a double, since converting one beyond the range of int is undefined.
        const double number = hasNumber ? values[++at].variant.toDouble() : otherwise;
        change(name, int(std::clamp(number, -highestNumber, highestNumber)));
    }
}

} // namespace

Counters::Counters() : m_looksLeft(mostLooks) {}

QStringList Counters::rulesFrom(const QString& selector, bool isBefore, const QString& declarations,
                                bool isSure)
{
    // Quoted strings are matched whole, so a semicolon within them doesn't end the value. The
    // lookbehind keeps `align-content` from passing for `content`.
    static const QRegularExpression declaration(
        R"((?<![\w-])(content|counter-(?:reset|increment|set))\s*:((?:"[^"]*"|'[^']*'|[^;"'])*))");
    // Qt would take some for words of its own.
    static const QRegularExpression counterName(R"((?<![\w!-])([A-Za-z_][\w-]*))");
    QStringList rules;
    for (const auto& match : declaration.globalMatch(declarations)) {
        const bool isContent = match.captured(1) == u"content";
        // Words are kept only if they stand before an element and surely apply. Uncertain counters
        // go on, as `counter-unknown`.
        if (isContent && !(isBefore && isSure))
            continue;
        QString value = match.captured(2);
        // For `h2`, `counter-increment: part 2` becomes a rule with the values "part" 2. The word
        // in `!important` stays unquoted.
        if (!isContent)
            value.replace(counterName, R"("\1")");
        rules << QString("%1 { %2%3: %4 }")
                     .arg(selector, isBefore ? ofWordsBefore : "",
                          isSure ? match.captured(1) : QString("counter-unknown"), value);
    }
    return rules;
}

void Counters::count(xml::Node element, std::vector<QCss::Declaration> declarations)
{
    // The element's own style goes last, where `valuesOf` looks for the strongest rule.
    if (const QString own = xml::attribute(element, "style"); own.contains(u"counter-")) {
        for (const QCss::StyleRule& rule : Styles::parsed(rulesFrom("*", false, own, true)))
            declarations.push_back(rule.declarations.constFirst());
    }
    if (declarations.empty())
        return;
    // An element's own counters belong to its parent, so that its later siblings go on counting
    // them. Those of the words before it belong to the element and end with it.
    for (const bool isBefore : {false, true}) {
        const xml::Node parent = isBefore ? element : element.parent();
        const auto change = [&](const char* property, int otherwise, const auto& changed) {
            const QString name = (isBefore ? ofWordsBefore : "") + QString(property);
            if (const auto values = valuesOf(declarations, name); mayLookFor(values))
                forEachCounter(values, otherwise, changed);
        };
        // CSS fixes this order: an element that both resets and increments a counter shows 1, not
        // 0.
        change("counter-reset", 0, [&](const QString& name, int value) { start(name, parent) = value; });
        change("counter-increment", 1, [&](const QString& name, int value) {
            // An unknown number stays unknown when incremented, until a reset or a set gives it a
            // value.
            if (auto& number = numberOf(name, parent))
                *number = std::clamp(*number + value, -int(highestNumber), int(highestNumber));
        });
        change("counter-set", 0, [&](const QString& name, int value) { numberOf(name, parent) = value; });
        change("counter-unknown", 0, [&](const QString& name, int) { numberOf(name, parent).reset(); });
    }
}

QString Counters::wordsBefore(const std::vector<QCss::Declaration>& declarations)
{
    static const QRegularExpression word(R"([\p{L}\p{N}])");
    const QList<QCss::Value> values = valuesOf(declarations, ofWordsBefore + QString("content"));
    QString words;
    for (const QCss::Value& value : mayLookFor(values) ? values : QList<QCss::Value>()) {
        const auto text = value.type == QCss::Value::String ? std::optional(value.variant.toString())
                                                            : numbersIn(value.variant.toStringList());
        // One value that can't be told, or a text beyond 80 characters, gives up all the words
        // instead of showing a part.
        if (!text || words.size() + text->size() > longestWords)
            return {};
        words += *text;
    }
    // Mere ornaments, such as a bullet, yield nothing. "Chapter 3" gets a space behind it, to keep
    // it off the element's text.
    return words.contains(word) ? words.simplified() + ' ' : QString();
}

void Counters::leave(xml::Node element)
{
    // Counters are added as the walk descends, so those of the element being left stand at the
    // end. This holds only if inner elements are left first.
    while (!m_counters.empty() && m_counters.back().parent == element)
        m_counters.pop_back();
}

std::optional<int>& Counters::start(const QString& name, xml::Node parent)
{
    const auto isSame = [&](const Counter& each) { return each.name == name && each.parent == parent; };
    // A reset by a sibling restarts the same counter, while one deeper in the tree adds another of
    // that name, as nested lists need.
    const auto found = std::ranges::find_if(m_counters, isSame);
    return (found == m_counters.end() ? m_counters.emplace_back(name, parent, 0) : *found).value;
}

std::optional<int>& Counters::numberOf(const QString& name, xml::Node parent)
{
    // The innermost counter of a name wins. Without one, a new one starts at 0, so a first
    // increment without a reset gives 1.
    const auto found = std::ranges::find(m_counters | std::views::reverse, name, &Counter::name);
    return found == m_counters.rend() ? start(name, parent) : found->value;
}

/// Once a chapter has taken too long, nothing is counted, as its numbers would be wrong.
bool Counters::mayLookFor(const QList<QCss::Value>& values)
{
    // Three values against nine counters cost 30 looks. The budget is never refilled, so once it
    // is below zero it stays there.
    m_looksLeft -= values.size() * qsizetype(m_counters.size() + 1);
    return m_looksLeft >= 0;
}

std::optional<QString> Counters::numbersIn(const QStringList& function) const
{
    // From `item, ".", upper-roman` this takes the name, the separator and the style; the last two
    // may be absent.
    static const QRegularExpression pattern(
        R"re(^\s*([\w-]+)\s*(?:,\s*"([^"]*)"\s*)?(?:,\s*([\w-]+)\s*)?$)re");
    const auto match = function.size() == 2 && function[0].startsWith(u"counter") ? pattern.match(function[1])
                                                                                  : QRegularExpressionMatch();
    QStringList numbers;
    for (const Counter& counter : m_counters) {
        if (counter.name != match.captured(1))
            continue;
        // One unknown number among the counters of this name leaves the whole result unknown, even
        // if only the innermost was asked for.
        if (!counter.value)
            return {};
        numbers << writtenNumber(*counter.value, match.captured(3));
    }
    if (numbers.isEmpty())
        return {};
    // The numbers run from the outermost counter to the innermost: with 2, 1 and 3, `counters` and
    // a separator of "." give "2.1.3", and `counter` gives "3".
    return function[0] == u"counters" ? numbers.join(match.captured(2)) : numbers.last();
}

} // namespace formats

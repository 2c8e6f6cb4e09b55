/*
 * Reads, writes and orders EPUB content locations, and uses the same form for places in a PDF. To
 * parse, barePath strips the wrapper and assertions, CfiRange::parse splits a range at its commas,
 * and parsePath consumes each end from the front through the take functions. What they build
 * passes the main constructor, which folds the spellings of a document's start into one, so that
 * equal places compare equal. Text that doesn't parse gives nullopt.
 */
#include "formats/Cfi.h"

#include <QStringBuilder>
#include <QStringList>

#include <algorithm>

namespace formats {
namespace {

constexpr int spineStep = 6;
constexpr int bodyStep = 4;
constexpr int longestText = 8192;
// Nine digits stay below the limit of a 32-bit int, 2147483647.
constexpr int mostDigits = 9;

bool isTextStep(int step)
{
    // Even steps are elements, odd ones the text between them.
    return step % 2 == 1;
}

/// Drops the wrapper and the bracketed assertions, which say nothing that the steps don't.
std::optional<QString> barePath(QStringView text)
{
    text = text.trimmed();
    if (text.startsWith(u'#'))
        text = text.sliced(1);
    if (text.startsWith(u"epubcfi(") && text.endsWith(u')'))
        text = text.sliced(8).chopped(1);
    if (text.size() > longestText)
        return {};

    QString path;
    bool isInAssertion = false;
    for (qsizetype i = 0; i < text.size(); ++i) {
        // A caret escapes the next character, so in [a^]b] the first ] closes nothing. Commas in
        // assertions vanish here too, before CfiRange::parse splits at the others.
        if (isInAssertion && text[i] == u'^')
            ++i;
        else if (text[i] == (isInAssertion ? u']' : u'['))
            isInAssertion = !isInAssertion;
        else if (!isInAssertion)
            path += text[i];
    }
    return isInAssertion ? std::nullopt : std::optional(path);
}

bool take(QStringView& text, char16_t mark)
{
    if (!text.startsWith(mark))
        return false;
    text = text.sliced(1);
    return true;
}

std::optional<int> takeNumber(QStringView& text)
{
    qsizetype length = 0;
    while (length < text.size() && text[length] >= u'0' && text[length] <= u'9')
        ++length;
    if (length == 0 || length > mostDigits)
        return {};
    const int number = text.first(length).toInt();
    text = text.sliced(length);
    return number;
}

std::optional<QList<int>> takeSteps(QStringView& text)
{
    QList<int> steps;
    while (take(text, u'/')) {
        const auto step = takeNumber(text);
        // A text holds no further steps, so /4/1/2 fails.
        if (!step || (!steps.isEmpty() && isTextStep(steps.last())))
            return {};
        steps << *step;
    }
    return steps;
}

std::optional<Cfi> parsePath(QStringView text)
{
    const auto inPackage = takeSteps(text);
    // The package part must be two steps, the second even and at least 2: /6/4 gives spine index
    // 1.
    if (!inPackage || inPackage->size() != 2 || inPackage->last() < 2 || isTextStep(inPackage->last()))
        return {};
    const auto steps = take(text, u'!') ? takeSteps(text) : QList<int>();
    const auto offset = take(text, u':') ? takeNumber(text) : 0;

    // A way into an embedded document, a time or a point is finer than the element that holds it.
    const bool isComplete = text.isEmpty() || QStringView(u"!~@").contains(text.front());
    if (!steps || !offset || !isComplete)
        return {};
    return Cfi(inPackage->last() / 2 - 1, *steps, *offset);
}

QStringList spelledSteps(int spineIndex, const QList<int>& steps, int offset)
{
    QStringList parts{u'/' % QString::number(spineStep), u'/' % QString::number(2 * (spineIndex + 1))};
    // Spine index 1 with steps 4, 2, 1 and offset 5 gives /6, /4, !/4, /2 and /1:5. The parts stay
    // separate for CfiRange::toString to compare.
    for (int step : steps)
        parts << QStringView(parts.size() == 2 ? u"!/" : u"/") % QString::number(step);
    if (!steps.isEmpty() && isTextStep(steps.last()))
        parts.last() += u':' % QString::number(offset);
    return parts;
}

/// The start of a document is also the start of its body's first text.
QList<int> stepsOrFirstText(const Cfi& cfi)
{
    return cfi.steps().isEmpty() ? QList<int>{bodyStep, 1} : cfi.steps();
}

} // namespace

Cfi::Cfi(int spineIndex, QList<int> steps, int offset) : m_spineIndex(spineIndex), m_steps(std::move(steps))
{
    if (m_steps.isEmpty())
        return;
    // An offset counts only in a text; on an element it is dropped.
    if (isTextStep(m_steps.constLast()))
        m_offset = offset;
    // /6/4, /6/4!/4 and /6/4!/4/1:0 all become the same value, with no steps.
    const bool isStartOfBody = m_steps.constFirst() == bodyStep && m_offset == 0
                               && (m_steps.size() == 1 || (m_steps.size() == 2 && m_steps.constLast() == 1));
    if (isStartOfBody)
        m_steps = {};
}

Cfi Cfi::inPdf(int pageIndex, int characterIndex)
{
    // Page index 2 and character 7 become /6/6!/4/1:7.
    return Cfi(pageIndex).advancedBy(characterIndex);
}

std::optional<Cfi> Cfi::parse(QStringView text)
{
    const auto range = CfiRange::parse(text);
    return range ? std::optional(range->start) : std::nullopt;
}

QString Cfi::toString() const
{
    return u"epubcfi(" % spelledSteps(m_spineIndex, m_steps, m_offset).join(QString()) % u')';
}

Cfi Cfi::advancedBy(int count) const
{
    QList<int> steps = stepsOrFirstText(*this);
    if (isTextStep(steps.last()))
        return Cfi(m_spineIndex, steps, m_offset + count);
    // From an element, any positive count leads to the start of the text right after it: steps 4,
    // 2 become 4, 3.
    steps.last() += count > 0;
    return Cfi(m_spineIndex, steps);
}

std::strong_ordering Cfi::operator<=>(const Cfi& other) const
{
    if (m_spineIndex != other.m_spineIndex)
        return m_spineIndex <=> other.m_spineIndex;
    const int* mine = m_steps.constData();
    const int* theirs = other.m_steps.constData();
    // A path that begins another comes before it, so the start of a document precedes the rest of
    // it.
    const auto order = std::lexicographical_compare_three_way(mine, mine + m_steps.size(), theirs,
                                                              theirs + other.m_steps.size());
    return order != 0 ? order : m_offset <=> other.m_offset;
}

std::optional<CfiRange> CfiRange::parse(QStringView text)
{
    QStringList parts = barePath(text).value_or(QString()).split(u',');
    // A single location gets two empty ends, and so becomes a range that starts and ends there.
    if (parts.size() == 1)
        parts.resize(3);
    if (parts.size() != 3)
        return {};
    const auto start = parsePath(parts[0] + parts[1]);
    const auto end = parsePath(parts[0] + parts[2]);
    if (!start || !end)
        return {};
    // Ends given in reverse are swapped.
    return CfiRange{std::min(*start, *end), std::max(*start, *end)};
}

QString CfiRange::toString() const
{
    if (start == end)
        return start.toString();
    const QStringList from = spelledSteps(start.spineIndex(), stepsOrFirstText(start), start.offset());
    const QStringList to = spelledSteps(end.spineIndex(), stepsOrFirstText(end), end.offset());
    // The last part is never shared, so neither end is left empty: /1:3 and /1:9 under /6/4!/4/2
    // give epubcfi(/6/4!/4/2,/1:3,/1:9).
    const auto shared =
        std::mismatch(from.begin(), from.end() - 1, to.begin(), to.end() - 1).first - from.begin();
    return QStringLiteral("epubcfi(%1,%2,%3)")
        .arg(from.first(shared).join(QString()), from.sliced(shared).join(QString()),
             to.sliced(shared).join(QString()));
}

} // namespace formats

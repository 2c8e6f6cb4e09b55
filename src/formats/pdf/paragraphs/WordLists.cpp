#include "formats/pdf/paragraphs/WordLists.h"

#include "formats/pdf/Wording.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>
#include <ranges>
#include <span>

namespace formats {
namespace {

constexpr QChar leader = u'.';

/// What stands between a word and its meaning; null if a line has none, or several, as a sentence may.
QChar signWithin(QStringView words)
{
    static const QRegularExpression sign(
        R"((?<=[^\s.])(?:\s([–—=→-])\s|\s?(:)\s|\s?(\.)(?:\s?\.){7,}\s?)(?=[^\s.]))");
    const QRegularExpressionMatch first = sign.match(words);
    if (!first.hasMatch() || sign.match(words, first.capturedEnd()).hasMatch())
        return {};
    return first.capturedView(first.lastCapturedIndex()).front();
}

/// Lines below each other that have the same sign and begin at the same edge, but for the rest of each entry.
class WordList
{
public:
    WordList(const PageLetters& page, std::vector<PageLine>& lines, size_t first)
        : m_page(page), m_lines(lines), m_sign(signOf(first)), m_entries{first}
    {
        constexpr size_t mostLines = 3; // of an entry
        const auto isEntry = [&](size_t line) {
            return signOf(line) == m_sign && beginTogether(lines[line], lines[first]);
        };
        if (m_sign.isNull())
            return;
        size_t end = first + 1;
        for (; goesOnIn(end) && end - last() <= mostLines; ++end) {
            if (isEntry(end))
                m_entries.push_back(end);
        }
        m_edge = edgeOf(std::span(lines).subspan(first, end - first));
    }

    size_t last() const { return m_entries.back(); }

    /// Sentences may have such signs as well, but fill their lines.
    bool isList() const
    {
        constexpr size_t fewest = 4;
        const size_t lineCount = last() - m_entries.front() + 1;
        if (m_entries.size() < fewest || 2 * m_entries.size() < lineCount)
            return false;
        const auto isJoined = [&](size_t entry) { return !m_lines[entry].beginsBlock; };
        const auto isAfterRoom = [&](size_t entry) { return hasRoomBefore(entry); };
        auto joined = m_entries | std::views::drop(1) | std::views::filter(isJoined);
        const auto roomy = std::ranges::count_if(joined, isAfterRoom);
        return m_sign == leader || (roomy > 0 && 4 * roomy >= std::ranges::distance(joined));
    }

    void partEntries()
    {
        m_lines[m_entries.front()].beginsBlock |= hasRoomBefore(m_entries.front());
        for (size_t index = 1; index < m_entries.size(); ++index) {
            const size_t entry = m_entries[index];
            // Another line of an entry may have such a sign, too, and its leader if it is the last one.
            const bool isNext =
                m_entries[index - 1] + 1 == entry || (m_sign != leader && hasRoomBefore(entry));
            m_lines[entry].beginsBlock |= isNext && !endsWithinWord(textOf(m_page, m_lines[entry - 1]));
        }
    }

private:
    bool hasRoomBefore(size_t line) const
    {
        return line > 0 && hasRoomForNext(m_page, m_lines, line - 1, m_edge);
    }

    QChar signOf(size_t line) const
    {
        return m_lines[line].isPlain() ? signWithin(textOf(m_page, m_lines[line]).trimmed()) : QChar();
    }

    bool goesOnIn(size_t index) const
    {
        constexpr double widestPitch = 2.8;
        if (index == m_lines.size() || !m_lines[index].isPlain())
            return false;
        const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
        const double pitch = (line.foot - previous.foot) / line.size;
        return isSameSize(line.size, previous.size) && pitch > 0 && pitch < widestPitch;
    }

    const PageLetters& m_page;
    std::vector<PageLine>& m_lines;
    QChar m_sign;
    std::vector<size_t> m_entries; ///< their first lines
    double m_edge = 0;
};

} // namespace

void partWordLists(const PageLetters& page, std::vector<PageLine>& lines)
{
    for (size_t first = 0; first < lines.size(); ++first) {
        WordList list(page, lines, first);
        if (!list.isList())
            continue;
        list.partEntries();
        first = list.last();
    }
}

} // namespace formats

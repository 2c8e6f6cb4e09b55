#include "formats/pdf/paragraphs/LineSteps.h"

#include "formats/pdf/PdfHabits.h"
#include "formats/pdf/Wording.h"

#include <algorithm>

namespace formats {
namespace {

/// Whether a sentence goes on in a line since the one before had no room.
bool goesOnWithinSentence(const PageLetters& page, const std::vector<PageLine>& lines, const LineEdges& edges,
                          size_t index)
{
    const PageLine &line = lines[index], &previous = lines[index - 1];
    return line.isPlain() && previous.isPlain() && previous.wordCount > 4 && edges.isFullBefore(index)
           && goesOnLower(textOf(page, line).trimmed()) && !endsSentence(textOf(page, previous).trimmed());
}

} // namespace

LineSteps::LineSteps(const PageLetters& page, const std::vector<PageLine>& lines, const LineEdges& edges,
                     const PdfHabits& habits)
    : m_lines(lines), m_habits(habits), m_isScanned(wasScanned(page))
{
    constexpr int longLine = 43; // in letters, as few lines of lists are
    std::vector<double> pitches, steps, beforeLower, afterLong;
    for (size_t index = 1; index < lines.size(); ++index) {
        const PageLine &line = lines[index], &previous = lines[index - 1];
        if (isBelow(line, previous) && isSameSize(line.size, previous.size) && line.wordCount > 2) {
            steps.push_back(line.foot - previous.foot);
            pitches.push_back(steps.back() / std::max(line.size, previous.size));
            const QChar sign = page.text[line.parts.front().start];
            const bool isAfterLonger = previous.box.right() > line.box.right() - 1;
            if (line.isPlain() && isAfterLonger && sign.isLetter() && !sign.isUpper())
                beforeLower.push_back(pitches.back());
            if (line.isPlain() && previous.letterCount >= longLine
                && !endsSentence(textOf(page, previous).trimmed()))
                afterLong.push_back(pitches.back());
            if (goesOnWithinSentence(page, lines, edges, index))
                m_stepsWithin.emplace_back(line.size, steps.back());
        }
    }
    if (pitches.empty())
        return;
    m_pitch = quantile(pitches, 1. / 3);
    m_step = quantile(steps, 1. / 3);
    // Where most paragraphs have one line, there is more room between lines than within sentences.
    double usual = m_pitch;
    for (const std::vector<double>& within : {beforeLower, afterLong})
        usual = within.empty() ? usual : std::min(usual, quantile(within));
    if (usual < 0.8 * m_pitch) {
        m_step *= usual / m_pitch;
        m_pitch = usual;
    }
}

double LineSteps::within(double size) const
{
    constexpr size_t fewest = 3;
    std::vector<double> steps;
    for (const auto& [other, step] : m_stepsWithin) {
        if (isSameSize(other, size, m_isScanned))
            steps.push_back(step);
    }
    double least = m_pitch * size;
    if (steps.size() >= fewest)
        least = std::min(least, quantile(steps));
    if (m_habits.bodyStep > 0 && isSameSize(size, m_habits.bodySize))
        least = std::min(least, m_habits.bodyStep);
    return least;
}

bool LineSteps::standsApart(size_t index) const
{
    const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
    return line.foot - previous.foot > leastApart * within(std::max(line.size, previous.size));
}

} // namespace formats

/*
 * Estimates from a page's own lines how far apart the lines of a sentence stand, both in units of
 * type size and in points. The constructor measures once, and later queries scale the result to a
 * type size or compare it with the distance between two neighbouring lines. Lines and habits are
 * kept by reference, so they must outlive the object.
 */
#include "formats/pdf/paragraphs/LineSteps.h"

#include "formats/pdf/PdfHabits.h"
#include "formats/pdf/Wording.h"

#include <algorithm>

namespace formats {

LineSteps::LineSteps(const PageLetters& page, const std::vector<PageLine>& lines, const PdfHabits& habits)
    : m_lines(lines), m_habits(habits)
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
        }
    }
    // With no pair to measure, the pitch stays 1.2 and the step 0.
    if (pitches.empty())
        return;
    m_pitch = quantile(pitches, 1. / 3);
    m_step = quantile(steps, 1. / 3);
    // Where most paragraphs have one line, there is more room between lines than within sentences.
    double usual = m_pitch;
    for (const std::vector<double>& within : {beforeLower, afterLong})
        usual = within.empty() ? usual : std::min(usual, quantile(within));
    // If the pitch is 1.8 but 1.2 within sentences, 1.2 is below 1.44, so both values shrink by a
    // third and still describe the same distance.
    if (usual < 0.8 * m_pitch) {
        m_step *= usual / m_pitch;
        m_pitch = usual;
    }
}

double LineSteps::within(double size) const
{
    const double usual = m_pitch * size;
    const bool isOfText = m_habits.bodyStep > 0 && isSameSize(size, m_habits.bodySize);
    // The habits' step can only lower the page's estimate, never raise it.
    return isOfText ? std::min(usual, m_habits.bodyStep) : usual;
}

bool LineSteps::standsApart(size_t index) const
{
    // The index must be at least 1. For size 10, pitch 1.2 and no lower body step, the distance
    // must exceed 14.16 points.
    const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
    return line.foot - previous.foot > leastApart * within(std::max(line.size, previous.size));
}

} // namespace formats

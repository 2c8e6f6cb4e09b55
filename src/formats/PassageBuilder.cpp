/*
 * Builds passages from runs of visible text, while white space, opening signs and list markers
 * wait until the next word. A gap at the end of a passage is thus never written.
 */
#include "formats/PassageBuilder.h"

#include "formats/text/VisibleRuns.h"

namespace formats {

void PassageBuilder::append(QStringView text, const Cfi& start)
{
    const auto appendRun = [&](QStringView run, int index) {
        const bool isFirst = m_current.text.isEmpty();
        const QString gap = std::exchange(m_gap, {});
        // Each letter of the marker has a run of its own, so that all of them point at the item
        // itself and not at places further on.
        for (const QChar letter : std::exchange(m_marker, {})) {
            m_current.positions.addRun(int(m_current.text.size()), m_item);
            m_current.text += letter;
        }
        m_current.text += isFirst ? gap.trimmed() : gap;
        m_current.positions.addRun(int(m_current.text.size()), start.advancedBy(index));
        m_current.text += run;
    };
    forEachVisibleRun(text, appendRun, [this] { appendGap(); });
}

void PassageBuilder::appendElement(QStringView words, const Cfi& place)
{
    for (const QChar& letter : words)
        append({&letter, 1}, place);
}

void PassageBuilder::appendGap()
{
    // Repeated gaps collapse into one, and none is added after a waiting sign such as "(".
    if (m_gap.isEmpty())
        m_gap = ' ';
}

void PassageBuilder::close(const QString& signs)
{
    // The signs go straight after the last word, ahead of a gap that still waits.
    if (!m_current.text.isEmpty())
        m_current.text += signs;
}

void PassageBuilder::openItem(const QString& marker, const Cfi& place)
{
    m_marker += marker;
    m_item = place;
}

void PassageBuilder::endPassage()
{
    // The marker isn't cleared, and so waits for the item's first words in a later passage.
    m_gap.clear();
    if (!m_current.text.isEmpty())
        m_passages.push_back(std::exchange(m_current, {}));
}

void PassageBuilder::resumePassage()
{
    // Unfinished text becomes the last passage here, and is then the one that goes on.
    endPassage();
    if (m_passages.empty())
        return;
    m_current = std::move(m_passages.back());
    m_passages.pop_back();
}

std::vector<Passage> PassageBuilder::finish()
{
    endPassage();
    return std::move(m_passages);
}

} // namespace formats

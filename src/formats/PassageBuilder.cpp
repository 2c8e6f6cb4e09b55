#include "formats/PassageBuilder.h"

#include "formats/text/VisibleRuns.h"

namespace formats {

void PassageBuilder::append(QStringView text, const Cfi& start)
{
    const auto appendRun = [&](QStringView run, int index) {
        if (std::exchange(m_hasGap, false) && !m_current.text.isEmpty())
            m_current.text += u' ';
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
    m_hasGap = true;
}

void PassageBuilder::endPassage()
{
    if (!m_current.text.isEmpty())
        m_passages.push_back(std::exchange(m_current, {}));
}

std::vector<Passage> PassageBuilder::finish()
{
    endPassage();
    return std::move(m_passages);
}

} // namespace formats

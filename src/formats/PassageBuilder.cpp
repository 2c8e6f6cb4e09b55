#include "formats/PassageBuilder.h"

namespace formats {
namespace {

/// Soft hyphens (a PDF's come as U+0002 or U+FFFE), joiners and byte order marks.
bool isInvisible(char16_t unit)
{
    return unit < 0x09 || unit == 0xAD || unit == 0x200B || unit == 0x2060 || unit == 0xFEFF
           || unit == 0xFFFE;
}

bool isVisible(char16_t unit)
{
    return (unit > u' ' && unit < 0x7F) || !(isInvisible(unit) || QChar::isSpace(unit));
}

/// Where the stretch that can be copied as it stands ends: words with single spaces between them.
int endOfRun(const char16_t* units, int from, int size)
{
    int end = from;
    while (end < size
           && (isVisible(units[end]) || (units[end] == u' ' && end + 1 < size && isVisible(units[end + 1]))))
        ++end;
    return end;
}

} // namespace

void PassageBuilder::append(QStringView text, const Cfi& start)
{
    const char16_t* units = text.utf16();
    const int size = int(text.size());
    for (int at = 0; at < size;) {
        if (!isVisible(units[at])) {
            m_hasGap |= !isInvisible(units[at++]);
            continue;
        }
        if (std::exchange(m_hasGap, false) && !m_current.text.isEmpty())
            m_current.text += u' ';
        const int end = endOfRun(units, at, size);
        m_current.positions.addRun(int(m_current.text.size()), start.advancedBy(at));
        m_current.text += text.sliced(at, end - at);
        at = end;
    }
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

/*
 * Keeps recent search terms free of line breaks, newest first, and cuts them to the maximum after
 * every change.
 */
#include "features/study/searchresults/LimitedArray.h"

void LimitedArray::append(QString text)
{
    text.replace(u'\n', u' '); // as in a pasted passage
    const auto composed = [](const QString& entry) { return entry.normalized(QString::NormalizationForm_C); };
    // An é made of one code point equals one made of two.
    if (const auto equal = std::ranges::find(m_items, composed(text), composed); equal != m_items.end())
        m_items.erase(equal);
    m_items.prepend(text);
    dropOldest();
}

void LimitedArray::load(const QString& storedText)
{
    // Splitting an empty string would give one blank entry, not none.
    m_items = storedText.isEmpty() ? QStringList() : storedText.split(u'\n');
    dropOldest();
}

void LimitedArray::dropOldest()
{
    m_items.resize(std::min(m_items.size(), m_maxCount));
}

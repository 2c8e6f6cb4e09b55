#include "praxion/LXBookSearchTermLocator.h"

#include "praxion/search/SearchQuery.h"

LXBookSearchTermLocator::LXBookSearchTermLocator(const QString& searchTerms)
    : m_query(std::make_shared<const SearchQuery>(searchTerms))
{}

QList<LXBookSearchTermRecord> LXBookSearchTermLocator::locateTermsInText(const QString& text) const
{
    QList<LXBookSearchTermRecord> records;
    int plainStart = 0;
    for (const auto [start, end] : m_query->findIn(text)) {
        records.append({text.sliced(plainStart, start - plainStart), text.sliced(start, end - start)});
        plainStart = end;
    }
    if (plainStart < text.size())
        records.append({text.sliced(plainStart), {}});
    return records;
}

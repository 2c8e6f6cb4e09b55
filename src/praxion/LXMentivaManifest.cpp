/*
 * Looks up sets of questions, and the student's state for them, by token.
 */
#include "praxion/LXMentivaManifest.h"

using Enrichment = LXMentivaEnrichmentCollection::Enrichment;

LXMentivaEnrichmentCollection::LXMentivaEnrichmentCollection(QList<Enrichment> enrichments)
    : m_enrichments(std::move(enrichments))
{
    // Positions, unlike pointers, stay right when the collection is copied. If a token occurs
    // twice, the later set is the one found.
    for (qsizetype i = 0; i < m_enrichments.size(); ++i)
        m_indexes.insert(m_enrichments.at(i).token, i);
}

const Enrichment* LXMentivaEnrichmentCollection::find(LXMentivaEnrichmentToken token) const
{
    const auto index = m_indexes.find(token);
    return index == m_indexes.end() ? nullptr : &m_enrichments[*index];
}

const Enrichment& LXMentivaEnrichmentCollection::at(LXMentivaEnrichmentToken token) const
{
    // Static, so that the reference returned for an unknown token stays valid.
    static const Enrichment none;
    const Enrichment* found = find(token);
    return found ? *found : none;
}

std::optional<MentivaEnrichmentState>
LXMentivaEnrichmentStatusCollection::getState(LXMentivaEnrichmentToken token) const
{
    const auto state = states.find(token);
    // None means that the token isn't in `states`, which differs from a known Incomplete.
    return state == states.end() ? std::nullopt : std::optional(*state);
}

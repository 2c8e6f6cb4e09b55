#pragma once

#include "formats/Cfi.h"

#include <QDateTime>
#include <QHash>

/// Names one set of practice questions, an "enrichment", within the manifest that it came with.
struct LXMentivaEnrichmentToken
{
    qint32 id = 0;

    auto operator<=>(const LXMentivaEnrichmentToken&) const = default;
    friend size_t qHash(LXMentivaEnrichmentToken token, size_t seed = 0) { return qHash(token.id, seed); }
};

/// How far the student has got with a set. Only a knowledge check is ever merely complete.
enum class MentivaEnrichmentState { Incomplete = 0, Complete = 1, Incorrect = 2, Correct = 3 };

/// A title's sets of questions. Never changed, and cheap to copy. A token that it doesn't know has
/// empty texts and no questions.
class LXMentivaEnrichmentCollection
{
public:
    struct Enrichment
    {
        LXMentivaEnrichmentToken token;
        QString id;
        QString type;
        QString subType;
        qint32 contentsCount = 0;
        /// The start of the element, or of the page, that the questions follow.
        formats::Cfi place;
    };

    LXMentivaEnrichmentCollection() = default;
    explicit LXMentivaEnrichmentCollection(QList<Enrichment> enrichments);

    qint32 count() const { return qint32(m_enrichments.size()); }
    const QList<Enrichment>& all() const { return m_enrichments; }
    const Enrichment* find(LXMentivaEnrichmentToken token) const;

    QString getId(LXMentivaEnrichmentToken token) const { return at(token).id; }
    QString getType(LXMentivaEnrichmentToken token) const { return at(token).type; }
    QString getSubType(LXMentivaEnrichmentToken token) const { return at(token).subType; }
    qint32 getContentsCount(LXMentivaEnrichmentToken token) const { return at(token).contentsCount; }

private:
    const Enrichment& at(LXMentivaEnrichmentToken token) const;

    QList<Enrichment> m_enrichments;
    QHash<LXMentivaEnrichmentToken, qsizetype> m_indexes;
};

/// The student's state for the sets that were asked about.
struct LXMentivaEnrichmentStatusCollection
{
    QHash<LXMentivaEnrichmentToken, MentivaEnrichmentState> states;

    std::optional<MentivaEnrichmentState> getState(LXMentivaEnrichmentToken token) const;
    bool operator==(const LXMentivaEnrichmentStatusCollection&) const = default;
};

/// What questions the service has for a title, without the questions themselves.
struct LXMentivaManifest
{
    QString bookId;
    QString version;
    QDateTime createdAt;
    LXMentivaEnrichmentCollection enrichments;
};

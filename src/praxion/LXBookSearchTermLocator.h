#pragma once

#include <QList>
#include <QString>

#include <memory>

class SearchQuery;

/// A plain run of text and the matched term that follows it. Either may be empty.
struct LXBookSearchTermRecord
{
    QString text;
    QString term;

    bool operator==(const LXBookSearchTermRecord&) const = default;
};

/// Finds what was searched for in any text, by the rules of the search itself. A cheap value.
class LXBookSearchTermLocator
{
public:
    explicit LXBookSearchTermLocator(const QString& searchTerms = {});

    /// The records spell out `text`; there are none for an empty one.
    QList<LXBookSearchTermRecord> locateTermsInText(const QString& text) const;

private:
    std::shared_ptr<const SearchQuery> m_query;
};

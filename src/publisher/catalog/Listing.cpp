#include "publisher/catalog/Listing.h"

#include "publisher/Refusal.h"

namespace publisher {

QString AccessCode::normalized(QString code)
{
    return code.removeIf([](QChar character) { return !character.isLetterOrNumber(); }).toUpper();
}

const Title& Listing::title(const QString& id) const
{
    const auto found = titles.find(id);
    if (found == titles.end())
        throw Refusal(Refusal::NotFound, tr("This title is not in the catalogue."));
    return *found;
}

QList<const Title*> Listing::explore(const QString& query) const
{
    QList<const Title*> found;
    for (const Title& title : titles) {
        if (title.access == Title::Access::Explore && title.matches(query))
            found.append(&title);
    }
    std::ranges::sort(found, [](const Title* a, const Title* b) {
        return a->metadata.title.localeAwareCompare(b->metadata.title) < 0;
    });
    return found;
}

} // namespace publisher

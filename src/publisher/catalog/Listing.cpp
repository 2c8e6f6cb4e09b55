/*
 * Fills and searches one snapshot of the catalogue. A name is first taken as an alias, then looked
 * up as an id among the current titles and at last among the former ones. Where that finds
 * nothing, title chooses the refusal that says most about the reason.
 */
#include "publisher/catalog/Listing.h"

#include "platform/Digits.h"
#include "publisher/Refusal.h"

namespace publisher {

QString AccessCode::normalized(QString code)
{
    // Some input methods write wide letters, and some keyboards other digits than the code is printed in.
    code = withPlainDigits(code.normalized(QString::NormalizationForm_KC));
    // "ab-12 c" becomes "AB12C". Codes are kept in this form, so what is looked up among them must
    // have passed through here too.
    return code.removeIf([](QChar character) { return !character.isLetterOrNumber(); }).toUpper();
}

void Listing::add(const Title& title)
{
    titles.insert(title.id, title);
    if (!title.alias.isEmpty())
        aliases.insert(title.alias, title.id);
}

void Listing::addFormer(const QString& id, const Title& successor)
{
    Title title = successor;
    title.id = id;
    // The alias still leads to the successor, so the copy under the former id must not claim it.
    title.alias.clear();
    title.offeredAs = successor.id;
    formerTitles.insert(id, title);
}

const Title* Listing::find(const QString& name) const
{
    const auto found = titles.find(aliases.value(name, name));
    if (found != titles.end())
        return &*found;
    const auto former = formerTitles.find(name);
    return former == formerTitles.end() ? nullptr : &*former;
}

const Title& Listing::title(const QString& name) const
{
    if (const Title* title = find(name))
        return *title;
    // A withdrawal is known for certain, so it is told even while files are left to read.
    if (withdrawn.contains(name))
        throw Refusal(Refusal::Withdrawn, tr("This title has been withdrawn."));
    if (!hasReadAllFiles)
        throw Refusal(Refusal::Unavailable, tr("The catalogue is still being read. Please try again later."));
    throw Refusal(Refusal::NotFound, tr("This title is not in the catalogue."));
}

QList<const Title*> Listing::explore(const QString& query) const
{
    // The pointers lead into `titles` and hold for as long as this listing does.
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

/*
 * Stores one title's reading state as attributes of an entity named after its id. Reads go through
 * `entityWith`, which only looks up, and fall back to a default when the entity or attribute is
 * absent. The setters go through `entity`, which creates what is missing. The time of the last
 * update check is kept apart, in one entity that all titles share.
 */
#include "state/BookState.h"

#include "clients/StorageClients.h"

namespace {

constexpr QLatin1String entityPrefix("BookStateEntity_");
constexpr QLatin1String openPanelKey("OpenPanelKey");
constexpr QLatin1String scaleKey("BookScaleKey");
constexpr QLatin1String fitWidthKey("BookFitWidthKey");
constexpr QLatin1String fitHeightKey("BookFitHeightKey");
// Stored in place of a scale while a fit is in force. `getBookScale` takes any value that isn't
// above zero as no scale.
constexpr double noScale = -1;

/// A switch, for the compiler to ask about a new panel.
bool isKnown(TrailingPanelType panel)
{
    using enum TrailingPanelType;
    switch (panel) {
    case search:
    case workbook:
    case none:
    case mentiva:
        return true;
    }
    // Reached by a stored number that matches no enumerator, such as 7.
    return false;
}

} // namespace

TrailingPanelType BookState::getOpenPanel() const
{
    const auto stored = entityWith(openPanelKey);
    // The cast accepts any integer, so the result must pass `isKnown` before it is returned; a
    // stored 7 reads as none.
    const auto panel = stored ? TrailingPanelType(stored->getInt(openPanelKey)) : TrailingPanelType::none;
    return isKnown(panel) ? panel : TrailingPanelType::none;
}

void BookState::setOpenPanel(TrailingPanelType panel)
{
    if (const auto stored = entity())
        stored->setInt(int(panel == TrailingPanelType::mentiva ? TrailingPanelType::none : panel),
                       openPanelKey);
}

std::optional<double> BookState::getBookScale() const
{
    const auto stored = entityWith(scaleKey);
    const double scale = stored ? stored->getFloat(scaleKey) : noScale;
    return scale > 0 ? std::optional(scale) : std::nullopt;
}

std::optional<bool> BookState::isFitWidth() const
{
    return storedFlag(fitWidthKey);
}

std::optional<bool> BookState::isFitHeight() const
{
    return storedFlag(fitHeightKey);
}

void BookState::setBookScale(std::optional<double> scale)
{
    // An absent scale leaves the stored zoom as it is; it doesn't clear it.
    if (scale)
        setZoom(false, false, *scale);
}

void BookState::setFitWidth()
{
    // Overwriting the scale with -1 makes `getBookScale` return nothing from here on.
    setZoom(true, false, noScale);
}

void BookState::setFitHeight()
{
    setZoom(false, true, noScale);
}

double BookState::lastCheckForUpdatedBook() const
{
    if (m_isbn.isEmpty())
        return 0;
    // The entity is shared, so the id has to be part of the attribute's key to keep titles apart.
    const auto checks = dependency<AnonymousUserStorageEntityClient>().getOrCreateChild(lastCheckKey);
    return checks ? checks->getFloat(lastCheckKey + m_isbn) : 0;
}

std::optional<StorageEntity> BookState::entity() const
{
    // Without this, all states that have no id would share the entity named by the bare prefix.
    if (m_isbn.isEmpty())
        return std::nullopt;
    return dependency<AnonymousUserStorageEntityClient>().getOrCreateChild(entityPrefix + m_isbn);
}

/// Creates nothing, so that looking through a large library costs no writes.
std::optional<StorageEntity> BookState::entityWith(const QString& key) const
{
    const auto stored = dependency<AnonymousUserStorageEntityClient>().find(entityPrefix + m_isbn);
    // The attribute check tells a value that was never stored from a stored false or 0, so that
    // defaults replace only the former.
    return stored && stored->hasAttribute(key) ? stored : std::nullopt;
}

std::optional<bool> BookState::storedFlag(const QString& key) const
{
    const auto stored = entityWith(key);
    // A stored false comes back as a value, not as nullopt, so a fallback of true in `flag`
    // doesn't override it.
    return stored ? std::optional(stored->getBool(key)) : std::nullopt;
}

void BookState::setFlag(bool value, const QString& key)
{
    if (const auto stored = entity())
        stored->setBool(value, key);
}

int BookState::width(const QString& key) const
{
    const auto stored = entityWith(key);
    return stored ? int(stored->getInt(key)) : defaultPanelWidth;
}

void BookState::setWidth(int value, const QString& key)
{
    if (const auto stored = entity())
        stored->setInt(value, key);
}

void BookState::setZoom(bool fitsWidth, bool fitsHeight, double scale)
{
    // The three attributes are written together so that no earlier choice survives: a scale of 1.5
    // stores false, false and 1.5.
    if (const auto stored = entity()) {
        stored->setBool(fitsWidth, fitWidthKey);
        stored->setBool(fitsHeight, fitHeightKey);
        stored->setFloat(scale, scaleKey);
    }
}

/*
 * Answers for one highlighter by asking the shared `Highlighters` for the record of its GUID on
 * each call, and changes it by passing an edit to `update`. Nothing is cached in the handle, so
 * handles with the same owner and GUID agree. The owner is used without a check and so must not be
 * null. Colours are turned into text through a fixed table.
 */
#include "praxion/LXHighlighter.h"

#include "praxion/annotations/Highlighters.h"

namespace {

struct Shades
{
    const char* light;
    const char* dark;
};

// Indexed by the value of the enum, so the rows must keep its order. The assertion below notices a
// missing or extra row, but not two that are swapped.
constexpr Shades shades[] = {
    {"#ffa0ea", "#ce3eae"}, {"#f4ed75", "#837900"}, {"#a1ec80", "#338D0C"}, {"#80e1fd", "#1A83A1"},
    {"#aca6ff", "#635add"}, {"#ff7979", "#bc2626"}, {"#ffc766", "#A96802"}, {"#47e6b4", "#05835A"},
    {"#8ac6ff", "#2372bc"}, {"#e5be8b", "#9a713c"},
};
static_assert(std::size(shades) == size_t(LXHighlighterColorEnum::Count));

const Shades& shadesOf(LXHighlighterColorEnum color)
{
    // A value outside the table gets the Pink row: with ten rows, 9 is the last index and 10 falls
    // back.
    return shades[size_t(color) < std::size(shades) ? size_t(color) : size_t(LXHighlighterColorEnum::Pink)];
}

} // namespace

QString hexColor(LXHighlighterColorEnum color)
{
    return shadesOf(color).light;
}

QString darkHexColor(LXHighlighterColorEnum color)
{
    return shadesOf(color).dark;
}

LXHighlighter::LXHighlighter(std::shared_ptr<Highlighters> owner, QString guid)
    : m_owner(std::move(owner)), m_guid(std::move(guid))
{}

QString LXHighlighter::getLabel() const
{
    return m_owner->record(m_guid).label;
}

LXHighlighterColorEnum LXHighlighter::getColor() const
{
    return m_owner->record(m_guid).color;
}

bool LXHighlighter::isActive() const
{
    // The owner has a single active GUID, so handles to two different highlighters can't both be
    // active.
    return m_owner->activeGuid() == m_guid;
}

bool LXHighlighter::isShared() const
{
    return m_owner->record(m_guid).isShared;
}

bool LXHighlighter::isSubscribed() const
{
    return m_owner->record(m_guid).publishedBy.has_value();
}

void LXHighlighter::makeActive() const
{
    m_owner->activate(m_guid);
}

void LXHighlighter::setLabel(const QString& label) const
{
    m_owner->update(m_guid, [&](HighlighterRecord& record) { record.label = label; });
}

void LXHighlighter::setColor(LXHighlighterColorEnum color) const
{
    m_owner->update(m_guid, [&](HighlighterRecord& record) { record.color = color; });
}

void LXHighlighter::setShared(bool shared) const
{
    m_owner->update(m_guid, [&](HighlighterRecord& record) { record.isShared = shared; });
}

LXHighlighter::Marks LXHighlighter::marks() const
{
    return m_owner->marks(m_guid);
}

void LXHighlighter::remove() const
{
    m_owner->remove(m_guid);
}

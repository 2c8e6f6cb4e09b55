/*
 * Sorts widgets into one list per kind of rotor and searches these lists for a neighbour. The
 * adding methods first adjust the accessible role where one is needed, then pass the widget to
 * `add`. A search takes the living items of one list, keeps those that match the filter, turns
 * them round for the backward direction and steps on by one.
 */
#include "ui/support/RotorItemGroup.h"

#include "ui/support/Accessibility.h"

#include <QAbstractScrollArea>
#include <QLabel>
#include <QLineEdit>

namespace {

bool matches(QWidget* item, const QString& filter)
{
    if (rotorLabel(item).contains(filter, Qt::CaseInsensitive))
        return true;
    const int level = accessibleHeadingLevel(item);
    // The filter "2" thus finds headings of level 2 besides labels that contain a 2. `toInt()`
    // would ignore spaces around the number, so such a filter is held to the label alone.
    return level > 0 && filter == filter.trimmed() && filter.toInt() == level;
}

bool isText(QWidget* item)
{
    return qobject_cast<QLabel*>(item) || qobject_cast<QLineEdit*>(item)
           || accessibleRole(item) == QAccessible::StaticText;
}

} // namespace

QString rotorLabel(QWidget* item)
{
    const auto* field = qobject_cast<QLineEdit*>(item);
    if (!field)
        return spokenName(item);
    // A search field goes by its tool tip, else its placeholder, and by its contents only when it
    // has neither.
    if (item->inherits("BasicSearchField")) {
        for (const QString& label : {field->toolTip(), field->placeholderText()}) {
            if (!label.isEmpty())
                return label;
        }
    }
    // The text as the field shows it, so a masked password stays masked.
    return field->displayText();
}

void RotorItemGroup::removeAll()
{
    m_lists = {};
}

void RotorItemGroup::addHeading(QWidget* item)
{
    // A widget that is already a heading is left as it is. Null goes through to `add`, which
    // ignores it.
    if (item && accessibleRole(item) != QAccessible::Heading)
        isText(item) ? setAccessibleHeading(item) : setAccessibleRole(item, QAccessible::Pane);
    add(Rotor::Heading, item);
}

void RotorItemGroup::addTextField(QWidget* item)
{
    add(Rotor::TextField, item);
}

void RotorItemGroup::addButton(QWidget* item)
{
    add(Rotor::Buttons, item);
}

void RotorItemGroup::addGroup(QWidget* item)
{
    if (item && accessibleRole(item) != QAccessible::Tree && accessibleRole(item) != QAccessible::List)
        setAccessibleRole(item, QAccessible::Pane);
    add(Rotor::Landmark, item);
}

void RotorItemGroup::collectRotorItems(QWidget* item)
{
    if (!item)
        return;
    // The first match decides. Headings must come first, since a heading is often a label too and
    // would otherwise land among the text fields, where plain labels go.
    if (accessibleRole(item) == QAccessible::Heading)
        addHeading(item);
    else if (isText(item))
        addTextField(item);
    else if (item->inherits("BasicButton"))
        addButton(item);
    else if (item->inherits("BasicBox") || qobject_cast<QAbstractScrollArea*>(item))
        addGroup(item);
}

QList<QWidget*> RotorItemGroup::items(Rotor rotor) const
{
    QList<QWidget*> living;
    // Destroyed widgets leave null pointers in the list, which are skipped here and not removed.
    for (QWidget* item : m_lists[std::size_t(rotor)]) {
        if (item)
            living << item;
    }
    return living;
}

QWidget* RotorItemGroup::itemResult(Rotor rotor, const RotorSearch& search) const
{
    QList<QWidget*> kept = items(rotor);
    kept.removeIf([&](QWidget* item) { return !matches(item, search.filter); });
    if (search.direction == RotorSearch::Previous)
        std::ranges::reverse(kept);
    // If the current item is null or does not match the filter, `indexOf` gives -1 and the search
    // starts at index 0. From the last of three items, `value(3)` is past the end and gives null,
    // so there is no wrapping round.
    return kept.value(kept.indexOf(search.currentItem) + 1);
}

void RotorItemGroup::add(Rotor rotor, QWidget* item)
{
    // Adding a widget again keeps its first place in the order.
    auto& list = m_lists[std::size_t(rotor)];
    if (item && !list.contains(item))
        list << item;
}

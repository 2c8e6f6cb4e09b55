/*
 * Maps button actions to names and back through one list, whose order must match the enumerators
 * of `BrandedActionType`: index 1 is both "contents" and `tocRequest`.
 */
#include "core/BrandedButton.h"

#include <QStringList>

namespace {

QStringList actionNames()
{
    return {"reader", "contents", "notebook", "bookmarks", "figures", "flashcards"};
}

} // namespace

QString rawValue(BrandedActionType action)
{
    return actionNames().at(int(action));
}

std::optional<BrandedActionType> brandedActionNamed(const QString& name)
{
    const auto index = actionNames().indexOf(name);
    return index < 0 ? std::nullopt : std::optional(BrandedActionType(index));
}

#pragma once

#include "praxion/PraxionEnums.h"

#include <QList>
#include <QString>

#include <memory>

class LXCategory;
using CategoryPtr = std::shared_ptr<const LXCategory>;

/// A collection of titles as it stood when it was handed out.
class LXCategory
{
public:
    /// The name of the favourites collection, in every language.
    static constexpr QLatin1String favoritesName{"Favorites"};

    explicit LXCategory(QString name = {}, LXCategoryKindEnum kind = LXCategoryKindEnum::Favorites,
                        int bookCount = 0)
        : m_name(std::move(name)), m_kind(kind), m_bookCount(bookCount)
    {}
    virtual ~LXCategory() = default;

    virtual QString getName() const { return m_name; }
    virtual LXCategoryKindEnum getKind() const { return m_kind; }
    virtual int getBookCount() const { return m_bookCount; }
    virtual QList<CategoryPtr> getSubCategories() const { return {}; }

private:
    QString m_name;
    LXCategoryKindEnum m_kind;
    int m_bookCount;
};

/*
 * Wraps a ready list of categories in a named parent. The second type differs in its name and in
 * its book count, a sum over its direct children.
 */
#pragma once

// The library and its further collections, presented as categories of the engine's.

#include "praxion/LXCategory.h"

#include <QCoreApplication>

#include <numeric>

class RootLXCategory : public LXCategory
{
    Q_DECLARE_TR_FUNCTIONS(RootLXCategory)

public:
    explicit RootLXCategory(QList<CategoryPtr> subCategories) : m_subCategories(std::move(subCategories)) {}

    QString getName() const override { return tr("My Library"); }
    QList<CategoryPtr> getSubCategories() const override { return m_subCategories; }

private:
    QList<CategoryPtr> m_subCategories;
};

class MoreCollectionsCategory : public RootLXCategory
{
public:
    using RootLXCategory::RootLXCategory;

    QString getName() const override { return tr("More Collections"); }

    int getBookCount() const override
    {
        // Kept in a local because the list is returned by value; begin and end must come from the
        // same copy.
        const QList<CategoryPtr> collections = getSubCategories();
        // An empty list gives 0.
        return std::transform_reduce(collections.begin(), collections.end(), 0, std::plus(),
                                     std::mem_fn(&LXCategory::getBookCount));
    }
};

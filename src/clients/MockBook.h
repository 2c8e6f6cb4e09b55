#pragma once

#include "praxion/Book.h"
#include "praxion/LXCategory.h"

#include <QUuid>

/// Sample metadata: an eBook with a random id that expired long ago.
class MockBookMetadata : public LXBookMetadata
{
public:
    MockBookMetadata()
        : LXBookMetadata({.id = QUuid::createUuid().toString(QUuid::WithoutBraces),
                          .title = "test book title",
                          .kind = "ebook",
                          .expiration = QDateTime::fromSecsSinceEpoch(0, Qt::UTC)})
    {}
};

/// A sample title for previews and tests, with nothing to read.
class MockBook : public Book
{
public:
    explicit MockBook(MetadataPtr metadata = std::make_shared<MockBookMetadata>())
        : m_metadata(std::move(metadata))
    {}

    QString id() const override { return m_metadata->getId(); }
    MetadataPtr metadata() const override { return m_metadata; }

private:
    MetadataPtr m_metadata;
};

/// A sample collection: favourites, without a name.
class MockLXCategory : public LXCategory
{
public:
    MockLXCategory() : LXCategory({}, LXCategoryKindEnum::Favorites) {}
};

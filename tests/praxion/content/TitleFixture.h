/*
 * Gives each test its own temporary folder, where a builder writes a title and a TitleContent
 * opens it with an index path derived from the same id.
 */
#pragma once

#include "fixtures/EpubBuilder.h"
#include "praxion/content/TitleContent.h"
#include "support/Waiting.h"

#include <QTemporaryDir>

/// Titles and their indexes in a temporary folder.
class TitleFixture : public testing::Test
{
protected:
    QString path(const QString& name) const { return m_folder.filePath(name); }

    // Writes nothing, so it can also stand for a title whose file is missing.
    std::shared_ptr<TitleContent> reopen(const QString& id = "book") const
    {
        return std::make_shared<TitleContent>(id, path(id), path("index/" + id));
    }

    template <class Builder>
    std::shared_ptr<TitleContent> title(const Builder& builder, const QString& id = "book") const
    {
        builder.write(path(id));
        return reopen(id);
    }

private:
    QTemporaryDir m_folder;
};

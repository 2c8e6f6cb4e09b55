#pragma once

#include "praxion/LXFigureCollection.h"

/// One figure of a title. A cheap value; figures with the same token are equal.
struct FigureViewModel
{
    static QList<FigureViewModel> listOf(const LXFigureCollection& collection,
                                         const QList<LXFigureToken>& tokens);

    LXFigureCollection collection;
    LXFigureToken token;

    QString captionTitle() const { return collection.captionTitle(token); }
    QString captionBody() const { return collection.captionBody(token); }
    QString altText() const { return collection.altText(token); }
    /// The first words that the title has for it, if any.
    QString name() const;
    QString imageDataPath() const { return collection.imageDataPath(token); }
    LXBookLocation location() const { return collection.bookLocation(token).value_or(LXBookLocation()); }

    /// Loads anew. A failure is logged, and gives none.
    Task<std::optional<LXImage>> loadThumbnail() const;

    bool operator==(const FigureViewModel& other) const { return token == other.token; }
};

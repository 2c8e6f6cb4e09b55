#pragma once

#include "platform/Task.h"
#include "praxion/LXBookLocation.h"
#include "praxion/LXImage.h"

#include <functional>
#include <memory>

class TitleContent;

namespace formats {
struct Figure;
}

/// Names a figure. A figure has the same id in every collection of its title.
struct LXFigureToken
{
    qint32 id = 0;

    auto operator<=>(const LXFigureToken&) const = default;
};

/// Some or all of a title's figures: a cheap, immutable handle. An unknown token gives empty answers.
class LXFigureCollection
{
public:
    using Token = LXFigureToken;

    /// `figures` are all that the title has.
    LXFigureCollection(std::shared_ptr<TitleContent> content, QList<formats::Figure> figures,
                       const std::function<bool(const formats::Figure&)>& isListed);

    /// In reading order.
    QList<Token> tokens() const;
    QString captionTitle(Token token) const;
    QString captionBody(Token token) const;
    QString altText(Token token) const;
    /// That of the image's element, so no two figures share one.
    std::optional<LXBookLocation> bookLocation(Token token) const;
    /// As `Book::getImage` takes it.
    QString imageDataPath(Token token) const;

    Task<std::optional<LXImage>> loadImage(Token token) const;
    Task<std::optional<LXImage>> loadThumbnail(Token token) const;

private:
    struct Data;

    formats::Figure figure(Token token) const;

    std::shared_ptr<const Data> m_data;
};

#include "praxion/LXFigureCollection.h"

#include "formats/Passage.h"
#include "praxion/content/TitleContent.h"

struct LXFigureCollection::Data
{
    std::shared_ptr<TitleContent> content;
    QList<formats::Figure> figures;
    QList<Token> tokens;
};

LXFigureCollection::LXFigureCollection(std::shared_ptr<TitleContent> content, QList<formats::Figure> figures,
                                       const std::function<bool(const formats::Figure&)>& isListed)
{
    QList<Token> tokens;
    for (qint32 id = 0; id < figures.size(); ++id) {
        if (isListed(figures.at(id)))
            tokens.append({id});
    }
    m_data = std::make_shared<const Data>(Data{std::move(content), std::move(figures), std::move(tokens)});
}

QList<LXFigureToken> LXFigureCollection::tokens() const
{
    return m_data->tokens;
}

QString LXFigureCollection::captionTitle(Token token) const
{
    return figure(token).captionTitle;
}

QString LXFigureCollection::captionBody(Token token) const
{
    return figure(token).captionBody;
}

QString LXFigureCollection::altText(Token token) const
{
    return figure(token).altText;
}

std::optional<LXBookLocation> LXFigureCollection::bookLocation(Token token) const
{
    if (imageDataPath(token).isEmpty())
        return {};
    return LXBookLocation(m_data->content->bookId(), figure(token).location);
}

QString LXFigureCollection::imageDataPath(Token token) const
{
    return figure(token).imagePath;
}

Task<std::optional<LXImage>> LXFigureCollection::loadImage(Token token) const
{
    return m_data->content->getImage(imageDataPath(token));
}

Task<std::optional<LXImage>> LXFigureCollection::loadThumbnail(Token token) const
{
    return m_data->content->getThumbnail(imageDataPath(token));
}

formats::Figure LXFigureCollection::figure(Token token) const
{
    return m_data->figures.value(token.id);
}

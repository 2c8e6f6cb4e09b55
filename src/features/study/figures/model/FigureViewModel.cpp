/*
 * Pairs each token with its figure collection as a small value, which reads captions, descriptions
 * and thumbnails from the collection when asked.
 */
#include "features/study/figures/model/FigureViewModel.h"

#include "core/Log.h"

QList<FigureViewModel> FigureViewModel::listOf(const LXFigureCollection& collection,
                                               const QList<LXFigureToken>& tokens)
{
    QList<FigureViewModel> figures;
    for (const LXFigureToken token : tokens)
        figures.append({collection, token});
    return figures;
}

QString FigureViewModel::name() const
{
    const QString title = captionTitle();
    const QString body = captionBody();
    // With no caption title and a body of "Map", the name is "Map". With neither, it is the
    // alternative text.
    return !title.isEmpty() ? title : !body.isEmpty() ? body : altText();
}

Task<std::optional<LXImage>> FigureViewModel::loadThumbnail() const
{
    try {
        co_return co_await collection.loadThumbnail(token);
    } catch (const std::exception&) {
        qCWarning(Log::error) << "Load figure failed";
    }
    co_return std::nullopt;
}

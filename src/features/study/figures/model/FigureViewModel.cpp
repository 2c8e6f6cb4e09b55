#include "features/study/figures/model/FigureViewModel.h"

#include "core/Log.h"

namespace {

Task<std::optional<LXImage>> orNone(Task<std::optional<LXImage>> load)
{
    try {
        co_return co_await std::move(load);
    } catch (const std::exception&) {
        qCWarning(Log::error) << "Load figure failed";
    }
    co_return std::nullopt;
}

} // namespace

QList<FigureViewModel> FigureViewModel::listOf(const LXFigureCollection& collection,
                                               const QList<LXFigureToken>& tokens)
{
    QList<FigureViewModel> figures;
    for (const LXFigureToken token : tokens)
        figures.append({collection, token});
    return figures;
}

Task<std::optional<LXImage>> FigureViewModel::loadImage() const
{
    return orNone(collection.loadImage(token));
}

Task<std::optional<LXImage>> FigureViewModel::loadThumbnail() const
{
    return orNone(collection.loadThumbnail(token));
}

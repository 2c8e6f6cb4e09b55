/*
 * Turns image loads into pixmaps, with a null pixmap for a missing or failed asset, and finds
 * words for a card's side.
 */
#include "features/study/flashcards/model/BookImageModel.h"

#include "ui/images/LXImageHandler.h"

Task<QPixmap> pictureOf(Task<std::optional<LXImage>> load)
{
    std::optional<LXImage> asset;
    try {
        asset = co_await std::move(load);
    } catch (const std::exception&) { // the placeholder that stays says enough
    }
    // Outside the `try`, so a failure while the asset is made into a picture does reach whoever
    // awaits this.
    co_return asset ? co_await LXImageHandler::image(*asset) : QPixmap();
}

Task<QPixmap> BookImageModel::loadImage() const
{
    return pictureOf(book->getImage(path));
}

Task<QPixmap> BookImageModel::loadThumbnail() const
{
    return pictureOf(book->getThumbnail(path));
}

QString spokenText(const LXFlashcardContentRecord& side)
{
    if (!side.isImage())
        return side.value;
    // Empty entries are passed over: metadata of "" and "Heart" gives "Heart".
    const auto described =
        std::find_if_not(side.metadata.begin(), side.metadata.end(), std::mem_fn(&QString::isEmpty));
    return described != side.metadata.end() ? *described
                                            : QCoreApplication::translate("Flashcards", "Figure");
}

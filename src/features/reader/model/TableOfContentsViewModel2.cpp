/*
 * Loads a title's table of contents and publishes it both flattened and as display rows, with a
 * state that tells how the load went. The constructor starts the first load, and
 * loadTableOfContents() joins it or begins another.
 */
#include "features/reader/model/TableOfContentsViewModel2.h"

#include "core/Log.h"
#include "praxion/PraxionError.h"

TableOfContentsViewModel2::TableOfContentsViewModel2(BookPtr book) : m_book(std::move(book))
{
    m_load = load();
}

Job<> TableOfContentsViewModel2::loadTableOfContents()
{
    // A failed load leaves flattenedTOC empty, which makes the next call try again.
    const bool isCurrent = flattenedTOC.value() && m_loadedContent.lock() == m_book->content();
    if (!isCurrent && !m_load.isRunning())
        m_load = load();
    // A job of its own, so that one caller cannot cancel the load for the others.
    if (m_load.isRunning())
        co_await m_load;
}

Job<> TableOfContentsViewModel2::load()
{
    m_loadedContent = m_book->content();
    state.set(TOCState::loading);
    std::optional<FlattenedTOC> loaded;
    try {
        if (const auto contents = co_await m_book->loadTableOfContents())
            loaded.emplace(*contents);
        else
            qCWarning(Log::error) << "Unable to load table of contents";
    } catch (const PraxionError& error) {
        qCWarning(Log::error).noquote() << "Error loading table of contents:" << error.message();
    }

    // The state is set last on both paths, so its observers find the flattened table and the rows
    // already updated.
    flattenedTOC.set(loaded);
    if (!loaded) {
        items.set({});
        state.set(TOCState::error);
        co_return;
    }
    items.set(TOCTreeDataHandler::flattenedNodes(TOCTreeDataHandler::buildNodes({loaded->collection})));
    // A table that loads but has no rows is invalid rather than an error, and is not loaded again
    // for the same content.
    state.set(items.value().isEmpty() ? TOCState::invalidTOC : TOCState::hasValidTOC);
}

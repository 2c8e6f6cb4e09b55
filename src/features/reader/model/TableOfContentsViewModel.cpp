/*
 * Loads a title's table of contents in a job and publishes its root and its flat list of entries.
 * It notes which content each load was begun for, so that refresh() can leave a finished or
 * running load of the same content alone.
 */
#include "features/reader/model/TableOfContentsViewModel.h"

#include "core/Log.h"
#include "praxion/PraxionError.h"
#include "state/FlattenedTOC.h"

TableOfContentsViewModel::TableOfContentsViewModel(BookPtr book) : m_book(std::move(book))
{
    m_load = load();
}

void TableOfContentsViewModel::refresh()
{
    if (m_loadedContent.lock() == m_book->content() && (rootItem.value() || m_load.isRunning()))
        return;
    m_load = load();
}

Job<> TableOfContentsViewModel::load()
{
    m_loadedContent = m_book->content();
    isLoading.set(true);
    // Cleared before the wait, so that a failed load leaves no old entries behind.
    rootItem.set(std::nullopt);
    flattenedItems.set({});
    try {
        if (const auto contents = co_await m_book->loadTableOfContents()) {
            rootItem.set(TableOfContentsItemViewModel{*contents});
            flattenedItems.set(
                TableOfContentsItemViewModel::entries(*contents, FlattenedTOC(*contents).tokens));
        }
    } catch (const PraxionError&) {
        qCWarning(Log::error) << "Unable to load table of contents";
    }
    isLoading.set(false);
}

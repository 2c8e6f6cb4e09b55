/*
 * Keeps a list of title ids as child entities of one stored entity, and the focused id as a text
 * on that entity. Child names are the list's name followed by the id; `getBooks` strips that
 * prefix and looks the id up in `books`. Without the entity, reads are empty and writes do
 * nothing.
 */
#include "state/BookHistory.h"

#include "clients/StorageClients.h"
#include "state/BookViewModel.h"

namespace {

constexpr QLatin1String focusedItemSuffix("_focusedItemISBN");

} // namespace

BookHistory::BookHistory(const QString& name)
    : m_prequel(name), m_entity(dependency<AnonymousUserStorageEntityClient>().getOrCreateChild(name))
{}

void BookHistory::addBook(const QString& bookId)
{
    if (m_entity)
        m_entity->getOrCreateChild(m_prequel + bookId);
}

void BookHistory::removeBook(const QString& bookId)
{
    if (m_entity)
        m_entity->removeChild(m_prequel + bookId);
}

void BookHistory::clear()
{
    if (m_entity)
        m_entity->clearStorageEntity();
}

BookHistory::Books BookHistory::getBooks() const
{
    if (!m_entity)
        return {};
    // Keeps titles with equal ids side by side, so that an ambiguous id can be noticed below.
    QMultiHash<QString, BookViewModelPtr> byId;
    for (const BookViewModelPtr& title : books)
        byId.insert(title->bookid, title);

    Books found;
    for (const StorageEntity& child : m_entity->children()) {
        // With the list name `Recent`, the child `Recent42` gives the id `42`. An id that matches
        // no title, or more than one, is skipped.
        const Books matches = byId.values(child.name().mid(m_prequel.size()));
        if (matches.size() == 1)
            found << matches;
    }
    return found;
}

QString BookHistory::focusedItemISBN() const
{
    return m_entity ? m_entity->getText(m_prequel + focusedItemSuffix) : QString();
}

void BookHistory::setFocusedItemISBN(const QString& bookId)
{
    if (m_entity)
        m_entity->setText(bookId, m_prequel + focusedItemSuffix);
}

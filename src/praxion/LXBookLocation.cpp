/*
 * Builds, compares and prints places in a title, each a book id with an optional parsed CFI.
 */
#include "praxion/LXBookLocation.h"

#include <QDebug>

LXBookLocation::LXBookLocation(QString bookId, formats::Cfi cfi)
    : m_bookId(std::move(bookId)), m_cfi(std::move(cfi))
{}

LXBookLocation::LXBookLocation(QString bookId, const QString& cfi) : m_cfi(formats::Cfi::parse(cfi))
{
    // The id is kept only with a valid CFI, so a failed parse equals the default empty location.
    if (m_cfi)
        m_bookId = std::move(bookId);
}

QString LXBookLocation::getCFI() const
{
    return m_cfi ? m_cfi->toString() : QString();
}

LXLocationOrder LXBookLocation::compare(const std::optional<LXBookLocation>& other) const
{
    if (!other || isEmpty() || other->isEmpty() || m_bookId != other->m_bookId)
        return LXLocationOrder::Unordered;
    const auto order = *m_cfi <=> *other->m_cfi;
    return order < 0 ? LXLocationOrder::Before : order > 0 ? LXLocationOrder::After : LXLocationOrder::Same;
}

std::strong_ordering LXBookLocation::operator<=>(const LXBookLocation& other) const
{
    // An empty optional sorts before any CFI. The book id only breaks ties, so that equal CFIs in
    // two titles don't rank as the same.
    const auto order = m_cfi <=> other.m_cfi;
    return order != 0 ? order : m_bookId.compare(other.m_bookId) <=> 0;
}

QDebug operator<<(QDebug debug, const LXBookLocation& location)
{
    const QDebugStateSaver saver(debug);
    return debug.noquote() << location.bookId() << location.getCFI();
}

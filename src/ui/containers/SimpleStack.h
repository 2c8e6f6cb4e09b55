#pragma once

#include <QList>

#include <optional>

/// A last-in-first-out list on which every operation is safe when it is empty.
template <class T>
class SimpleStack
{
public:
    void push(T item) { m_items.append(std::move(item)); }
    std::optional<T> peek() const { return m_items.isEmpty() ? std::nullopt : std::optional(m_items.last()); }

    void pop()
    {
        if (!m_items.isEmpty())
            m_items.removeLast();
    }

    /// The top is the last one.
    const QList<T>& items() const { return m_items; }

private:
    QList<T> m_items;
};

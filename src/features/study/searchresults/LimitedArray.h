#pragma once

#include <QStringList>

/// Recent searches, newest first. A value; whoever keeps one stores its `storedText`.
class LimitedArray
{
public:
    explicit LimitedArray(qsizetype maxCount = 5) : m_maxCount(maxCount) {}

    const QStringList& items() const { return m_items; }

    /// An equal entry moves to the front. Case and spaces count.
    void append(QString text);

    /// One entry a line.
    QString storedText() const { return m_items.join(u'\n'); }
    void load(const QString& storedText);

private:
    void dropOldest();

    QStringList m_items;
    qsizetype m_maxCount;
};

#pragma once

// Small ways to make text that Qt lacks.

#include <QCollator>
#include <QStringList>

/// The parts that are not empty, with `separator` between them.
inline QString joinNonEmpty(QStringList parts, const QString& separator)
{
    parts.removeAll(QString());
    return parts.join(separator);
}

/// "true" or "false", for the log and for analytics.
inline QString textOf(bool flag)
{
    return flag ? QStringLiteral("true") : QStringLiteral("false");
}

/// Orders names as people do: "Term 2" before "Term 10".
inline QCollator naturalOrder()
{
    // The C locale's collator compares neither numbers nor letters of either case.
    QCollator collator(QLocale().language() == QLocale::C ? QLocale(QLocale::English) : QLocale());
    collator.setNumericMode(true);
    return collator;
}

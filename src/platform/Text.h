#pragma once

// Small ways to make text that Qt lacks.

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

#pragma once

#include <QString>

/// Cards are centred, but the lines of a program make sense only under one another.
inline Qt::Alignment cardAlignment(const QString& text)
{
    const bool hasIndents = text.contains("\n ") || text.contains("\n\t");
    return Qt::AlignVCenter | (hasIndents ? Qt::AlignLeft : Qt::AlignHCenter);
}

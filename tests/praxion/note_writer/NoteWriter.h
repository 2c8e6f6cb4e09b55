#pragma once

#include <QString>

/// The note that `note_writer` puts on a highlight. The lengths vary, up to more than a database page.
inline QString noteWrittenOn(int highlightId)
{
    return QString("Note %1. ").arg(highlightId).repeated(highlightId % 500 + 1);
}

/*
 * Recognises placeholder names by the whole text, in any case: "Unknown Author" matches, "The
 * Unknown" doesn't.
 */
#include "formats/Metadata.h"

#include <QRegularExpression>

namespace formats {

bool isStandIn(const QString& text)
{
    static const QRegularExpression standIn("^(unknown( title| author)?|untitled)$",
                                            QRegularExpression::CaseInsensitiveOption);
    return text.contains(standIn);
}

} // namespace formats

#include "features/reader/model/PageLabel.h"

std::optional<qint64> pageNumber(const QString& label)
{
    bool isNumber = false;
    const qint64 number = label.toLongLong(&isNumber);
    // Qt lets blanks around the digits pass.
    return isNumber && label == label.trimmed() ? std::optional(number) : std::nullopt;
}

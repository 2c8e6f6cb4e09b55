#include "platform/Digits.h"

QString withPlainDigits(const QString& text)
{
    std::u32string characters = text.toStdU32String(); // some digits take two units in a QString
    for (char32_t& character : characters) {
        if (QChar::category(character) == QChar::Number_DecimalDigit)
            character = U'0' + char32_t(QChar::digitValue(character));
    }
    return QString::fromStdU32String(characters);
}

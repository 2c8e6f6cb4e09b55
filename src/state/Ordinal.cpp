/*
 * Adds the English ordinal suffix to a number, each form being translatable as a whole.
 */
#include "state/Ordinal.h"

#include <QCoreApplication>

QString ordinal(int number)
{
    // 112 % 100 / 10 is 1, so it becomes "112th"; 122 gives 2 and becomes "122nd".
    const bool isTeen = number % 100 / 10 == 1;
    switch (isTeen ? 0 : number % 10) {
    case 1:
        return QCoreApplication::translate("Ordinal", "%1st").arg(number);
    case 2:
        return QCoreApplication::translate("Ordinal", "%1nd").arg(number);
    case 3:
        return QCoreApplication::translate("Ordinal", "%1rd").arg(number);
    default:
        return QCoreApplication::translate("Ordinal", "%1th").arg(number);
    }
}

#include "formats/pdf/PrintedFormulas.h"

#include "formats/pdf/FormulaBars.h"
#include "formats/pdf/FormulaLimits.h"
#include "formats/pdf/FormulaRoots.h"
#include "formats/pdf/FormulaRows.h"
#include "formats/pdf/LateNumbers.h"

namespace formats {

void findFormulaParts(PageLetters& page, std::vector<QRectF> bars)
{
    page.lateNumbers = lateNumbersOn(page);
    const WithoutNumbers formulas(page.letters, page.lateNumbers);
    findRoots(page, bars);
    findArrowsOver(page);
    page.limits = limitsOn(page);
    findFractions(page, bars);
    findBraces(page, bars);
    findRows(page);
}

} // namespace formats

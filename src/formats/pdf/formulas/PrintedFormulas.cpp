/*
 * Fills in a page's formula parts by running one search after another on the same page and the
 * same copy of the bars.
 */
#include "formats/pdf/formulas/PrintedFormulas.h"

#include "formats/pdf/formulas/FormulaBars.h"
#include "formats/pdf/formulas/FormulaLimits.h"
#include "formats/pdf/formulas/FormulaRoots.h"
#include "formats/pdf/formulas/FormulaRows.h"
#include "formats/pdf/formulas/LateNumbers.h"

namespace formats {

void findFormulaParts(PageLetters& page, std::vector<QRectF> bars)
{
    page.lateNumbers = lateNumbersOn(page);
    // Needs a name: a temporary would end before the searches below.
    const WithoutNumbers formulas(page.letters, page.lateNumbers);
    findRoots(page, bars);
    findArrowsOver(page);
    page.limits = limitsOn(page);
    findFractions(page, bars);
    findBraces(page, bars);
    findRows(page);
}

} // namespace formats

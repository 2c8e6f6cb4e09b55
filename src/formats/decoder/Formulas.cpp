#include "formats/decoder/Formulas.h"

#include <QJSEngine>

namespace formats::formulas {

std::vector<QString> read(const std::vector<QString>& formulas)
{
    static auto* const engine = new QJSEngine; // would outlive the application if it were destroyed at exit
    static const QJSValue readFormula = engine->importModule(":/formulas.mjs").property("read");
    std::vector<QString> markup;
    std::ranges::transform(formulas, std::back_inserter(markup),
                           [](const QString& tex) { return readFormula.call({tex}).toString(); });
    return markup;
}

} // namespace formats::formulas

#pragma once

#include <QString>

#include <vector>

/// The decoder's side of formats/Formulas.h.
namespace formats::formulas {

std::vector<QString> read(const std::vector<QString>& formulas);

} // namespace formats::formulas

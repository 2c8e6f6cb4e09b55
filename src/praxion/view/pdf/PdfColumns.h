#pragma once

#include "praxion/view/pdf/PdfPlaces.h"

/// Where the columns of a PDF's page stand, and tells each of its lines which one it is in. A title over two
/// columns is in neither.
std::vector<PdfPlaces::Column> findColumns(std::vector<PdfPlaces::Line>& lines);

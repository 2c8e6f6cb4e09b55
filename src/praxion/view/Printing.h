#pragma once

#include "praxion/view/Renderer.h"

class QPagedPaintDevice;

/// Paints each page on a sheet of its own, as large as fits, and gives the number of sheets. Blocks,
/// so it is for a worker thread. Throws `PraxionError`.
int paintPages(const QList<PrintSource>& sources, QPagedPaintDevice& device);

/// Throws the `PraxionError` that says that pages could not be made ready for printing.
[[noreturn]] void failToPrint();

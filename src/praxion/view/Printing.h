#pragma once

#include "praxion/view/Renderer.h"

class QPagedPaintDevice;

/// Paints each page on a sheet of its own, as large as fits and turned if that makes it larger, and gives the
/// number of sheets. Paints on a worker thread. Fails with `PraxionError`, or as `sources` does; a page that
/// cannot be drawn fails the job before the device has had anything.
Task<int> paintPages(Task<QList<PrintSource>> sources, std::shared_ptr<QPagedPaintDevice> device);

/// Throws the `PraxionError` that says that pages could not be made ready for printing.
[[noreturn]] void failToPrint();

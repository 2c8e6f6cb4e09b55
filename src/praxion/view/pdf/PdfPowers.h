#pragma once

#include <QString>

class PdfSource;

/// Has raised numbers between `start` and `end` really raised, as a selection in an EPUB does: "10¹⁴" and not
/// "1014". `text` is the page's. For a worker thread.
QString withPowers(QString text, PdfSource& source, int page, int start, int end);

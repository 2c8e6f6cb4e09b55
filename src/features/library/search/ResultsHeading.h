#pragma once

#include <QString>

class QBoxLayout;

/// "1 result" or "2,500 results".
QString resultCountText(qsizetype count);

/// The heading of a list of results, over their number. Whatever is added to the row stands at its far end.
QBoxLayout* makeResultsHeading(const QString& title, qsizetype count);

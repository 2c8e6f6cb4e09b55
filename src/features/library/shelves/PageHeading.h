#pragma once

#include <QString>

class HeaderTextField;

/// The large heading of a shelf, or of a block of the home page.
HeaderTextField* makePageHeading(const QString& title);

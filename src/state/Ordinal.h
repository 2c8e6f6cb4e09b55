#pragma once

#include <QString>

/// "1st", "2nd", "11th".
QString ordinal(int number);

#pragma once

#include <map>

class PdfSource;

/// The lines of a program among the characters from `start` up to `end`, by where they start, with how many
/// letters further in each one begins than the leftmost. For a worker thread.
std::map<int, int> indentsOfProgram(PdfSource& source, int page, int start, int end);

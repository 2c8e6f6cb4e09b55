#pragma once

#include "praxion/annotations/Anchoring.h"

// A mark in a PDF once took in what the file has between its two ends, in the file's order, and was painted
// where Qt Pdf has that. It now takes in what is read between them, which may be more, or something else.

/// Whether `title` still has an anchor from then where it was made.
bool isWhereItWasMade(const Anchor& anchor, const formats::Publication& title);

/// Gives an anchor from then the range that takes in just what was painted, if there is one, and the words
/// that it stands for today.
Anchor inReadingOrder(Anchor anchor, const formats::Publication& title);

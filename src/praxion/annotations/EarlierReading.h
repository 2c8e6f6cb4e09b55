#pragma once

#include "praxion/annotations/Anchoring.h"

/// A mark in a PDF takes in what is read between its two ends. Once its page is read in a better order, that
/// may be more than was marked, or something else. This leads own marks back to their words, as nearly as a
/// single range can, and gives them the words that they stand for today. Those that still say the same stay
/// as they are. For a worker thread.
QList<Anchor> readAnew(QList<Anchor> anchors, const formats::Publication& title, std::stop_token stop = {});

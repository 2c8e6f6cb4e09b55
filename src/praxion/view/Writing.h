#pragma once

/// Which way a line of text is read. Lines that run down the page follow one another to the left, and those
/// that run up it to the right.
enum class Writing { Rightward, Leftward, Downward, Upward };

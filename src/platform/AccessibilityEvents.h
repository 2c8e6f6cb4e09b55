#pragma once

/// From now on, keeps from screen readers the events of Qt's that mislead or swamp them.
void filterAccessibilityEvents();

/// Whether so many have just been passed on that a screen reader might drop the next.
bool isScreenReaderFlooded();

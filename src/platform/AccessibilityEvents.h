#pragma once

/// From now on, keeps from screen readers the events of Qt's that mislead or swamp them.
void filterAccessibilityEvents();

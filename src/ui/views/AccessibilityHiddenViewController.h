#pragma once

#include "ui/views/BasicView.h"

/// The base of the search result pages. To keep one from screen readers, use `setAccessibilityHidden`.
using AccessibilityHiddenViewController = BasicView;

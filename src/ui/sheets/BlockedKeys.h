#pragma once

/// From now on, keys that come to a window under a modal sheet go to that sheet, which may have yet to become
/// the active window. Qt would drop them.
void leadBlockedKeysToSheets();

#pragma once

#include "features/library/model/LibraryViewModel_V2.h"

/// What the sidebar and the window call a page of the library.
QString tabTitle(LibraryViewModel_V2::Tab tab, const QString& exploreName);

#pragma once

#include "publisher/web/Html.h"

namespace formats {
struct Accessibility;
}

namespace publisher {

/// Puts a title's accessibility metadata into plain sentences. Says nothing that the title doesn't.
Html describeAccessibility(const formats::Accessibility& claims);

} // namespace publisher

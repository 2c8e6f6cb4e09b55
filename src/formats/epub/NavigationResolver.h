#pragma once

#include "formats/Navigation.h"
#include "formats/epub/NavigationDocument.h"

namespace formats {

class Epub;

/// Follows every link to its place in the text, and makes up contents and pages where the title lists none.
Navigation resolveNavigation(const Epub& epub, const NavigationDocument& lists);

} // namespace formats

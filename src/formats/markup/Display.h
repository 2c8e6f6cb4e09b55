#pragma once

#include "formats/Css.h"
#include "formats/markup/Xml.h"

namespace formats {

/// What a style sheet says about whether elements are on the page at all, whether they have lines of their
/// own or a font of signs, how it sets phrases that have no class, and what it counts and puts before blocks,
/// in rules that Qt can read.
///
/// A word that is heard but not seen is a nuisance, while one that can't be found is lost. So where a rule
/// may not hold, as on a small screen or under the pointer, it can't hide anything, but it can bring
/// something back.
struct DisplayRules
{
    QStringList imports; ///< the addresses of other style sheets, whose rules come first
    QStringList rules;
};
DisplayRules readDisplayRules(const QByteArray& css);

struct DisplayedElements
{
    std::vector<xml::Node> hidden;        ///< only the outermost
    std::vector<xml::Node> shownOnDemand; ///< such as a note under the pointer
    std::vector<xml::Node> blocks;
    std::vector<std::pair<xml::Node, PhraseStyle>> phrases;
    std::vector<std::pair<xml::Node, QString>> opened; ///< blocks with words of the style sheet before theirs
    std::vector<std::pair<xml::Node, QString>> signs;  ///< elements in a font of signs
    std::vector<std::pair<xml::Node, int>> partsOfFractions;
};
/// Those inside `root` that `rules` speak of, the later rules being the stronger.
DisplayedElements applyDisplayRules(xml::Node root, const QStringList& rules);

} // namespace formats

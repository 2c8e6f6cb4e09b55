#pragma once

#include "formats/markup/Xml.h"

namespace formats {

/// The formulas that a document has in TeX: those that it leaves for a script to set, which would be shown as
/// they stand, and those that it shows as a picture, with the TeX for its description.
class TexFormulas
{
public:
    /// Gives each formula among the texts of `element` an element of its own. Places count that from now on,
    /// whether or not the formula can be read.
    void findIn(xml::Node element);
    void addIfFormula(xml::Node image);

    /// Puts MathML in place of the texts, and inside the pictures. A formula that can't be read stays as it
    /// is. Throws DecoderUnavailable.
    void read();

    /// About how many bytes of letters and signs the text shows, whether it is a formula to be read or any
    /// other.
    static qsizetype lengthShown(const char* utf8);

    /// The formula that `element` is, or that it shows as a picture and has been read; null for any other.
    static xml::Node shownBy(xml::Node element);

private:
    bool hasRoomFor(const QString& tex);

    std::vector<xml::Node> m_holders;
    qsizetype m_charactersLeft = 200'000;
};

} // namespace formats

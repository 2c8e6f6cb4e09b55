#pragma once

#include "formats/markup/Xml.h"

#include <QStringList>

namespace formats {

/// Makes MathML of a formula in TeX. What only sets it, as the size of a bracket, is left to whoever shows
/// it.
class TexReader
{
public:
    /// Fills `math`, which says first whether it is to have a line of its own.
    TexReader(const QString& tex, xml::Node math);

    /// Whether every command was known. The name stands for any other.
    bool isUnderstood() const { return m_isUnderstood; }

private:
    bool isAtEnd() const { return m_next == m_tokens.size(); }
    bool isNext(QStringView token) const { return !isAtEnd() && m_tokens[m_next] == token; }
    bool skip(QStringView token);

    void readRow(xml::Node row);
    void readTerm(xml::Node row);
    void readArgument(xml::Node parent);
    void fill(xml::Node argument);
    void readScripts(xml::Node row);
    void readCommand(xml::Node row, const QString& command);
    xml::Node readFraction(xml::Node row);
    void readBracketed(xml::Node row);
    void readTallBracket(xml::Node row);
    void readRoot(xml::Node row);
    void readTable(xml::Node row, const QString& kind);
    void addMeaning(xml::Node row, const QString& command);

    const bool m_isOnOwnLine;
    QStringList m_tokens;
    qsizetype m_next = 0;
    int m_depth = 0;
    bool m_isUnderstood = true;
};

} // namespace formats

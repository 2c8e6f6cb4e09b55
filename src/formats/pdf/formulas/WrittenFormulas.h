#pragma once

#include "formats/pdf/PageLines.h"
#include "formats/text/Script.h"

#include <map>
#include <optional>
#include <set>

namespace formats {

/// How the formulas of some lines are written: the signs of fractions, roots, matrices and powers, each
/// before a character of the page or behind one.
class WrittenFormulas
{
public:
    /// `text` is that of the page as it is read, and `spelling` what it shows in place of a character. All of
    /// them must outlive this.
    WrittenFormulas(const PageLetters& letters, const std::vector<PageLine>& lines, const QString& text,
                    const std::map<int, QString>& spelling);

    const std::map<int, QString>& opening() const { return m_opening; }
    const std::map<int, QString>& closing() const { return m_closing; }
    const std::set<int>& afterBars() const { return m_afterBars; }
    const std::set<int>& rows() const { return m_rows; }
    const std::set<int>& ownLines() const { return m_ownLines; }

    /// What can't be raised is written as "e^(−kt)", and an index as "x_i". Behind a sign it is neither, but
    /// for the limits of a sum and what stands above an arrow.
    void writeScripts(std::span<PageLine::Part> parts);

private:
    QString textOf(TextExtent extent) const;
    QString factorsOf(const Fraction::Side& side) const;
    bool beginsWithVariable(const Fraction::Side& side) const;
    bool isInLine(std::initializer_list<int> places) const;
    int lastOf(const std::vector<TextExtent>& pieces) const;
    void addSigns(const Covered& covered);
    int nextSeen(int at) const;
    bool beginsFactor(int at) const;
    bool isFactor(const Fraction& fraction) const;
    bool isArgument(const Fraction& fraction) const;
    void addSigns(const Fraction& fraction);
    void partRows(const BracketedRows& matrix);

    const PageLetters& m_letters;
    const std::vector<PageLine>& m_lines;
    const QString& m_text;
    const std::map<int, QString>& m_spelling;
    std::map<int, QString> m_opening; ///< signs before a character
    std::map<int, QString> m_closing; ///< and after one
    std::set<int> m_afterBars;        ///< the characters that come next
    std::set<int> m_rows;             ///< the first characters of a matrix's rows but the first
    std::set<int> m_ownLines;         ///< likewise, of cases
};

/// Nothing if Unicode can't raise or lower all of it.
std::optional<QString> lifted(QStringView text, Script::Height height);

inline Script::Height heightOf(const PageLine::Part& part)
{
    return part.height > 0 ? Script::Height::Raised : Script::Height::Lowered;
}

} // namespace formats

/*
 * Replaces letters that stand for symbols in a sign font by the Unicode characters for those
 * symbols. The caller's elements come first, then those whose own `face` or `style` asks for such
 * a font. Each element is checked for real words before its text nodes are changed in place.
 */
#include "formats/markup/SignFonts.h"

#include "formats/markup/ChapterWalker.h"
#include "formats/text/SignRow.h"

#include <QRegularExpression>

#include <set>

namespace formats {
namespace {

QString signFontOf(xml::Node element)
{
    const char* const face = element.attribute("face").value();
    const char* const style = element.attribute("style").value();
    return *face ? signFontIn("font-family:" + QString::fromUtf8(face))
                 : signFontIn(QString::fromUtf8(style));
}

/// Some programs leave such a font to a whole paragraph, or to words that never were signs.
bool hasOnlySigns(xml::Node element)
{
    // Three letters in a row count as a word, so "abc" is left alone while "m" or "§ §" may be
    // converted.
    static const QRegularExpression word(R"(\p{L}{3})");
    return !ChapterWalker::isBlock(element.name()) && !xml::text(element).contains(word);
}

QChar signFor(QChar character, const QString& font)
{
    // Codes below 0x100 are moved up by `officeSignsStart`, so that a row is asked for a letter
    // and its shifted twin at the same place.
    const char16_t code = character.unicode();
    const QChar own = code < 0x100 ? QChar(char16_t(officeSignsStart + code)) : character;
    for (const SignRow& row : officeSigns) {
        if (const QChar sign = row.at(own);
            row.font.compare(font, Qt::CaseInsensitive) == 0 && sign != SignRow::unknown)
            return sign;
    }
    return character;
}

void showSignsIn(xml::Node text, const QString& font)
{
    QString signs = QString::fromUtf8(text.value());
    for (QChar& character : signs) {
        if (!character.isSpace())
            character = signFor(character, font);
    }
    text.set_value(signs.toUtf8().constData());
}

} // namespace

QString signFontIn(const QString& declarations)
{
    // The font must come first in its list: "Symbol, serif" matches, "Arial, Symbol" and
    // "Wingdings 2" don't. The short `font:` form needs a digit before the name, as in "font: 12pt
    // Symbol".
    static const QRegularExpression font(
        R"((?<![\w-])font(-family\s*:|\s*:[^;,"']*\d\S*)\s*["']?(Symbol|Wingdings)(\s*MT)?["'\s]*([;,!]|$))",
        QRegularExpression::CaseInsensitiveOption);
    return font.match(declarations).captured(2);
}

void showSigns(xml::Node root, std::vector<std::pair<xml::Node, QString>> found)
{
    root.find_node([&](xml::Node element) {
        if (const QString font = signFontOf(element); !font.isEmpty())
            found.emplace_back(element, font);
        return false;
    });
    std::set<xml::Node> shown; // such elements may stand in one another
    for (auto& [element, font] : found) {
        if (!hasOnlySigns(element))
            continue;
        element.find_node([&](xml::Node node) {
            if (node.type() == pugi::node_pcdata && shown.insert(node).second)
                showSignsIn(node, font);
            return false;
        });
    }
}

} // namespace formats

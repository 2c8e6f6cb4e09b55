#include "formats/markup/TexFormula.h"

#include <QHash>
#include <QRegularExpression>

#include <libxml/HTMLparser.h>

namespace formats {
namespace {

using xml::Node;

constexpr qsizetype longestTex = 4000;
constexpr int deepestNesting = 40;

/// What a command stands for where HTML has no sign of that name.
const QHash<QString, QString>& signNames()
{
    static const QHash<QString, QString> names{
        {"pm", "±"},         {"mp", "∓"},       {"cdot", "·"},
        {"ast", "*"},        {"star", "⋆"},     {"div", "÷"},
        {"neq", "≠"},        {"leq", "≤"},      {"geq", "≥"},
        {"ll", "≪"},         {"gg", "≫"},       {"approx", "≈"},
        {"propto", "∝"},     {"to", "→"},       {"rightarrow", "→"},
        {"Rightarrow", "⇒"}, {"implies", "⇒"},  {"Leftrightarrow", "⇔"},
        {"iff", "⇔"},        {"infty", "∞"},    {"partial", "∂"},
        {"iint", "∬"},       {"oint", "∮"},     {"in", "∈"},
        {"notin", "∉"},      {"subset", "⊂"},   {"subseteq", "⊆"},
        {"emptyset", "∅"},   {"exists", "∃"},   {"neg", "¬"},
        {"land", "∧"},       {"wedge", "∧"},    {"lor", "∨"},
        {"vee", "∨"},        {"circ", "∘"},     {"degree", "°"},
        {"angle", "∠"},      {"ldots", "…"},    {"dots", "…"},
        {"cdots", "⋯"},      {"hbar", "ℏ"},     {"ell", "ℓ"},
        {"varepsilon", "ε"}, {"vartheta", "θ"}, {"varphi", "φ"},
        {"mid", "|"},        {"vert", "|"},     {"langle", "⟨"},
        {"rangle", "⟩"},     {"sup", "sup"},    {"quad", " "},
        {"qquad", " "},      {",", " "},        {";", " "},
        {":", " "},          {"!", ""},         {"\\", ";"}};
    return names;
}

const QHash<QString, QString>& accentNames()
{
    static const QHash<QString, QString> names{{"bar", "¯"},     {"overline", "¯"}, {"hat", "^"},
                                               {"widehat", "^"}, {"tilde", "~"},    {"dot", "˙"},
                                               {"ddot", "¨"},    {"vec", "→"},      {"overrightarrow", "→"}};
    return names;
}

/// The sign, or else the name itself, as of "\max".
QString meaningOf(const QString& command)
{
    if (const auto sign = signNames().constFind(command); sign != signNames().cend())
        return *sign;
    const auto* entity = htmlEntityLookup(reinterpret_cast<const xmlChar*>(command.toUtf8().constData()));
    return entity ? QString(QChar(entity->value)) : command;
}

/// Makes MathML of what a formula says, and leaves out how it is set.
class TexReader
{
public:
    explicit TexReader(QString tex)
    {
        static const QRegularExpression setting(
            R"((?<!\\)(?:[$&]|\\[()\[\]]|\\(?:begin|end)\s*\{[^{}]*\}(?:\{[lcr|@ ]*\})?|\\label\s*\{[^{}]*\}))");
        // Upright words, a command, a number, a word of which each letter is no variable, or any other sign.
        static const QRegularExpression token(
            R"(\\(?:text|math|mbox|operatorname)[a-z]*\s*\{[^{}\\^_]*\}|\\[A-Za-z]+|\\.|\d+(?:[.,]\d+)*|\p{L}{3,}|\S)");
        for (const QRegularExpressionMatch& match : token.globalMatch(tex.remove(setting)))
            m_tokens.append(match.captured());
    }

    void readAll(Node math)
    {
        for (; !isAtEnd(); skip(u"}"))
            readRow(math);
    }

private:
    bool isAtEnd() const { return m_next == m_tokens.size(); }
    bool isNext(QStringView token) const { return !isAtEnd() && m_tokens[m_next] == token; }
    void skip(QStringView token) { m_next += isNext(token); }

    static void add(Node row, const QString& text)
    {
        if (text.isEmpty())
            return;
        const QChar first = text.front();
        const char* name = first.isLetter()  ? "mi"
                           : first.isDigit() ? "mn"
                           : first.isSpace() ? "mtext"
                                             : "mo";
        row.append_child(name).text() = text.toUtf8().constData();
    }

    void readRow(Node row)
    {
        while (!isAtEnd() && !isNext(u"}"))
            readTerm(row);
    }

    void readTerm(Node row)
    {
        const QString token = m_tokens[m_next++];
        if (m_depth == deepestNesting)
            return;
        ++m_depth;
        if (token == u"^" || token == u"_") {
            readScript(row, token == u"^");
        } else if (token == u"{") {
            readRow(row.append_child("mrow"));
            skip(u"}");
        } else if (token.size() > 1 && token.startsWith(u'\\')) {
            readCommand(row, token.sliced(1));
        } else {
            add(row, token);
        }
        --m_depth;
    }

    /// Adds exactly one element.
    void readArgument(Node parent)
    {
        const Node argument = parent.append_child("mrow");
        if (!isAtEnd() && !isNext(u"}"))
            readTerm(argument);
    }

    void readScript(Node row, bool isUpper)
    {
        Node base = row.last_child();
        if (std::string_view(base.name()) == (isUpper ? "msub" : "msup")) {
            base.set_name("msubsup");
            readArgument(base);
            if (!isUpper)
                base.insert_move_after(base.last_child(), base.first_child());
            return;
        }
        Node scripted = row.append_child(isUpper ? "msup" : "msub");
        if (!scripted.append_move(base))
            scripted.append_child("mrow");
        readArgument(scripted);
    }

    void readCommand(Node row, const QString& command)
    {
        static const QRegularExpression fraction("^[dtc]?frac$");
        static const QRegularExpression setting("^(left|right|[bB]igg?[lr]?|(no)?limits|(display|text|script)"
                                                "style|(text|math|mbox|operatorname).*"
                                                "|boldsymbol|bm|rm|bf|it|nonumber|underline)$");
        if (command.endsWith(u'}')) {
            add(row, command.sliced(command.indexOf(u'{') + 1).chopped(1).trimmed());
        } else if (command.contains(fraction) || command == u"binom") {
            Node parts = row.append_child("mfrac");
            if (command == u"binom")
                parts.append_attribute("linethickness") = "0";
            readArgument(parts);
            readArgument(parts);
        } else if (command == u"sqrt") {
            readRoot(row);
        } else if (accentNames().contains(command)) {
            Node accented = row.append_child("mover");
            readArgument(accented);
            accented.append_child("mo").text() = accentNames()[command].toUtf8().constData();
        } else if (!command.contains(setting)) {
            add(row, meaningOf(command));
        } else if (command == u"left" || command == u"right") {
            skip(u"."); // stands for no bracket
        }
    }

    void readRoot(Node row)
    {
        if (!isNext(u"["))
            return readArgument(row.append_child("msqrt"));
        Node root = row.append_child("mroot");
        Node index = root.append_child("mrow");
        for (skip(u"["); !isAtEnd() && !isNext(u"]") && !isNext(u"}");)
            readTerm(index);
        skip(u"]");
        readArgument(root);
        root.append_move(index);
    }

    QStringList m_tokens;
    qsizetype m_next = 0;
    int m_depth = 0;
};

/// By the classes that the common converters give it or what it stands in.
bool isCalledFormula(Node element)
{
    static constexpr const char* names[] = {"math", "tex", "latex", "equation", "mwe-math-element"};
    const auto isSo = [element](const char* name) { return xml::hasToken(element, "class", name); };
    return element && (std::ranges::any_of(names, isSo) || isCalledFormula(element.parent()));
}

bool isTex(const QString& text, bool isFormula)
{
    static const QRegularExpression upright(R"(\\(text|mbox|operatorname|math)\w*\s*\{[^{}]*\})");
    static const QRegularExpression prose(R"(^\p{L}{3,}$|(?<![\\\p{L}])\p{L}{3,}[\s,;]+\p{L}{3,})");
    static const QRegularExpression telling(R"(^\$.+\$$|^\\[A-Za-z([]|\\[A-Za-z]+\s*\{|[_^]\{)");
    return !text.isEmpty() && text.size() <= longestTex && !QString(text).remove(upright).contains(prose)
           && (isFormula || text.contains(telling));
}

} // namespace

pugi::xml_document formulaShownBy(Node image)
{
    pugi::xml_document formula;
    const bool isImage = std::string_view(image.name()) == "img";
    const QString altText = isImage ? xml::attribute(image, "alt").trimmed() : QString();
    if (isTex(altText, isCalledFormula(image)))
        TexReader(altText).readAll(formula.append_child("math"));
    return formula;
}

} // namespace formats

/*
 * Turns the TeX source of one formula into MathML under a node that the caller supplies. The
 * constructor does all the work: it cuts the source into tokens and reads them by recursive
 * descent, with m_next as the one place in the list that the methods share. They consume what they
 * recognise and append to the row they are given, and scripts reach back for the last child of
 * that row as their base. Faulty input is read to its end rather than refused: a missing argument
 * leaves an empty row, and an unknown command shows its name and clears m_isUnderstood.
 */
#include "formats/markup/TexReader.h"

#include <QHash>
#include <QRegularExpression>

#include <libxml/HTMLparser.h>

namespace formats {
namespace {

using xml::Node;

// Bounds the recursion through readTerm, and with it the stack that a deeply nested formula can
// use. With 40 terms open, further tokens are consumed but add nothing.
constexpr int deepestNesting = 40;
constexpr char16_t functionApplication = 0x2061;

/// Commands for which HTML has no sign of that name, each with its sign behind it.
QHash<QString, QString> otherSigns()
{
    const QString all =
        R"(pm± mp∓ cdot· ast∗ star⋆ div÷ neq≠ leq≤ geq≥ leqslant≤ geqslant≥ ll≪ gg≫ approx≈ simeq≃ )"
        R"(propto∝ parallel∥ to→ rightarrow→ longrightarrow⟶ leftarrow← gets← mapsto↦ Rightarrow⇒ )"
        R"(implies⇒ iff⇔ Leftrightarrow⇔ infty∞ partial∂ iint∬ oint∮ in∈ notin∉ subset⊂ subseteq⊆ )"
        R"(supset⊃ setminus∖ bigcup⋃ bigcap⋂ emptyset∅ varnothing∅ exists∃ neg¬ lnot¬ land∧ wedge∧ )"
        R"(lor∨ vee∨ circ∘ bullet• degree° angle∠ ldots… dots… cdots⋯ vdots⋮ ddots⋱ hbarℏ ellℓ Reℜ )"
        R"(Imℑ varepsilonε varthetaϑ varphiφ mid| vert| lvert| rvert| |‖ Vert‖ lVert‖ rVert‖ )"
        R"(langle⟨ rangle⟩ lbrace{ rbrace} colon: leftrightarrow↔ Longrightarrow⟹ uparrow↑ downarrow↓ )"
        R"(supseteq⊇ therefore∴ because∵ vdash⊢ models⊨ top⊤ bot⊥ triangle△ square□ dotsc… dotsb⋯ \;)";
    QHash<QString, QString> signs;
    // The last character of an entry is its sign and the rest is the command, so "pm±" gives "pm"
    // and "±". This needs exactly one blank between entries and signs of a single UTF-16 unit. The
    // last entry gives a semicolon for a lone backslash, which is what remains of the line break
    // "\\" outside a table.
    for (const QString& each : all.split(u' '))
        signs.insert(each.chopped(1), each.last(1));
    return signs;
}

QString signOf(const QString& command)
{
    static const QHash<QString, QString> signs = otherSigns();
    // The list above goes first. Only names missing there are looked up among the HTML entities of
    // libxml2, which has those that TeX and HTML spell alike, such as "alpha" and "sum".
    if (const auto sign = signs.constFind(command); sign != signs.cend())
        return *sign;
    const auto* entity = htmlEntityLookup(reinterpret_cast<const xmlChar*>(command.toUtf8().constData()));
    return entity ? QString(QChar(entity->value)) : QString();
}

QString accentOf(const QString& command)
{
    static const QHash<QString, QString> accents{
        {"bar", "¯"},       {"overline", "¯"}, {"hat", "^"},  {"widehat", "^"}, {"tilde", "~"},
        {"widetilde", "~"}, {"dot", "˙"},      {"ddot", "¨"}, {"vec", "→"},     {"overrightarrow", "→"}};
    return accents.value(command);
}

Node add(Node row, const char* name, const QString& text)
{
    Node element = row.append_child(name);
    element.text() = text.toUtf8().constData();
    return element;
}

void addSign(Node row, const QString& sign)
{
    const QChar first = sign.front();
    // The first character decides for the whole text: "sin" becomes an mi, "3.14" an mn and "+" an
    // mo. An empty sign must not get here.
    Node element = add(row, first.isLetter() ? "mi" : first.isDigit() ? "mn" : "mo", sign);
    // MathML stretches brackets by default. Here they keep their size, until readTallBracket takes
    // the attribute away again.
    if (QStringView(u"()[]{}|‖⟨⟩").contains(first))
        element.append_attribute("stretchy") = "false";
}

void addSpace(Node row, const char* width)
{
    row.append_child("mspace").append_attribute("width") = width;
}

/// "}" ends the command.
QString insideBraces(const QString& command)
{
    return command.sliced(command.indexOf(u'{') + 1).chopped(1);
}

void addUpright(Node row, const QString& command)
{
    const char* variant = command.startsWith(u"mathbb")   ? "double-struck"
                          : command.startsWith(u"mathbf") ? "bold"
                                                          : "normal";
    // MathML drops a plain space at either end.
    const QString words = insideBraces(command).replace(u' ', QChar(QChar::Nbsp));
    add(row, command.startsWith(u"math") ? "mi" : "mtext", words).append_attribute("mathvariant") = variant;
}

/// On a line of its own, such a sign has what belongs to it below and above.
bool takesLimits(Node base)
{
    // Has to match the whole text of the base. The integral is not among the signs, so it keeps
    // its bounds at its side even on a line of its own.
    static const QRegularExpression wide("^([∑∏⋃⋂]|lim|max|min|sup|inf)$");
    return xml::text(base).contains(wide);
}

} // namespace

// What counts is that "display" is there, not its value, so the caller must set it on `math`
// before constructing the reader.
TexReader::TexReader(const QString& tex, Node math) : m_isOnOwnLine(math.attribute("display"))
{
    // An environment, words that are set upright, a command, a number, a word whose letters are no variables,
    // or any other sign.
    static const QRegularExpression token(
        R"(\\(?:begin|end)\{[^{}]*\}|\\(?:text|math|mbox|operatorname)[a-z]*\*?\s*\{[^{}\\^_]*\})"
        R"(|\\[A-Za-z]+|\\.|\d+(?:[.,]\d+)*|\p{L}{3,}|\S)");
    // Alternatives are tried in order: "3.14" is one token, "abc" is one word, but "ab" is two
    // letters. Blanks between tokens match nothing and vanish. Words with a script, brace or
    // command inside, as in "\text{a_b}", fail the second alternative, so that "\text" stands
    // alone and its group is read as ordinary terms.
    for (const QRegularExpressionMatch& match : token.globalMatch(tex))
        m_tokens.append(match.captured());
    // readRow stops at a "}" that nothing has opened. Skipping it lets the rest be read and keeps
    // this loop moving.
    while (!isAtEnd()) {
        readRow(math);
        skip(u"}");
    }
}

bool TexReader::skip(QStringView token)
{
    const bool isThere = isNext(token);
    m_next += isThere;
    return isThere;
}

void TexReader::readRow(Node row)
{
    while (!isAtEnd() && !isNext(u"}"))
        readTerm(row);
}

void TexReader::readTerm(Node row)
{
    const QString token = m_tokens[m_next++];
    // The token is already consumed at this point, so the loops that call readTerm still come to
    // their end.
    if (m_depth == deepestNesting)
        return;
    ++m_depth;
    if (token == u"^" || token == u"_" || token == u"'") {
        // Gives the sign back, because readScripts loops over the whole run of signs behind a
        // base.
        --m_next;
        readScripts(row);
    } else if (token == u"{") {
        readRow(row.append_child("mrow"));
        skip(u"}");
    } else if (token.size() > 1 && token.startsWith(u'\\')) {
        readCommand(row, token.sliced(1));
    } else if (token == u"~") {
        readCommand(row, " ");
    } else if (token != u"&") {
        addSign(row, token);
    }
    --m_depth;
}

/// Adds exactly one element.
void TexReader::readArgument(Node parent)
{
    fill(parent.append_child("mrow"));
}

/// With a group, a command, or a single letter or digit.
void TexReader::fill(Node argument)
{
    if (isAtEnd() || isNext(u"}"))
        return;
    QString& next = m_tokens[m_next];
    // A character outside the Basic Multilingual Plane takes two units, which must not be parted.
    const qsizetype length = next.front().isHighSurrogate() ? 2 : 1;
    if (next.size() == length || next.startsWith(u'\\'))
        return readTerm(argument);
    // A longer number or word gives away only its first character, as in TeX. In "\frac12" the
    // token is "12": "1" goes into the numerator, and "2" stays in the list for the denominator.
    addSign(argument, next.first(length));
    next.remove(0, length);
}

void TexReader::readScripts(Node row)
{
    // Has to be fetched before the new element is appended, which is the last child from then on.
    const Node base = row.last_child();
    const bool isStacked = m_isOnOwnLine && takesLimits(base);
    Node scripted = row.append_child(isStacked ? "munderover" : "msubsup");
    // The move fails if nothing stands before the script, as in "^2". An empty row then takes the
    // place of the base, since MathML tells base, index and power apart by their position.
    if (!scripted.append_move(base))
        scripted.append_child("mrow");
    const Node lower = scripted.append_child("mrow");
    const Node upper = scripted.append_child("mrow");
    // The order in the source doesn't matter: "x_i^2" and "x^2_i" both end with the index before
    // the power. Primes and powers share the upper row.
    while (isNext(u"^") || isNext(u"_") || isNext(u"'")) {
        const QString sign = m_tokens[m_next++];
        if (sign == u"'")
            addSign(upper, "′");
        else
            fill(sign == u"^" ? upper : lower);
    }
    // Covers a script sign with nothing behind it, too: "x^" becomes an msup with an empty power.
    if (!lower.first_child()) {
        scripted.remove_child(lower);
        scripted.set_name(isStacked ? "mover" : "msup");
    } else if (!upper.first_child()) {
        scripted.remove_child(upper);
        scripted.set_name(isStacked ? "munder" : "msub");
    }
}

void TexReader::readCommand(Node row, const QString& command)
{
    static const QRegularExpression fraction("^[dtc]?frac$");
    static const QRegularExpression leftOut("^(label|[hv]space|phantom|color)$");
    if (command.startsWith(u"begin{")) {
        readTable(row, insideBraces(command));
    } else if (command.size() > 1 && command.endsWith(u'}')) {
        // The command "}", from an escaped brace, is a sign and not the end of a group, hence the
        // check of the size.
        addUpright(row, command);
    } else if (command.contains(fraction)) {
        readFraction(row);
    } else if (command == u"binom") {
        // Uses add rather than addSign, so that these brackets may grow with what stands between
        // them.
        add(row, "mo", "(");
        readFraction(row).append_attribute("linethickness") = "0";
        add(row, "mo", ")");
    } else if (command == u"tag") {
        addSpace(row, "2em");
        addSign(row, "(");
        readArgument(row);
        addSign(row, ")");
    } else if (command == u"left") {
        readBracketed(row);
    } else if (command == u"sqrt") {
        readRoot(row);
    } else if (const QString accent = accentOf(command); !accent.isEmpty()) {
        const Node accented = row.append_child("mover");
        readArgument(accented);
        add(accented, "mo", accent);
    } else if (command.contains(leftOut)) {
        // The argument is read only to get past its tokens. As readArgument adds one element even
        // if there is nothing to read, the removal can't hit an earlier term.
        readArgument(row);
        row.remove_child(row.last_child());
    } else {
        addMeaning(row, command);
    }
}

Node TexReader::readFraction(Node row)
{
    const Node fraction = row.append_child("mfrac");
    readArgument(fraction);
    readArgument(fraction);
    return fraction;
}

void TexReader::readBracketed(Node row)
{
    const Node inside = row.append_child("mrow");
    readTallBracket(inside);
    // An inner "\left" is read within readTerm together with its own "\right", so one that is seen
    // here belongs to this bracket. A "}" ends it as well, lest an unclosed bracket run out of its
    // group.
    while (!isAtEnd() && !isNext(u"}") && !isNext(u"\\right"))
        readTerm(inside);
    if (skip(u"\\right"))
        readTallBracket(inside);
}

void TexReader::readTallBracket(Node row)
{
    if (skip(u".") || isAtEnd()) // a point stands for none
        return;
    readTerm(row);
    row.last_child().remove_attribute("stretchy");
}

void TexReader::readRoot(Node row)
{
    if (!skip(u"["))
        return readArgument(row.append_child("msqrt"));
    Node root = row.append_child("mroot");
    // TeX names the index before the radicand, but mroot wants it last. So it is filled first and
    // moved behind the radicand at the end.
    const Node index = root.append_child("mrow");
    while (!isAtEnd() && !isNext(u"]") && !isNext(u"}"))
        readTerm(index);
    skip(u"]");
    readArgument(root);
    root.append_move(index);
}

void TexReader::readTable(Node row, const QString& kind)
{
    static const QHash<QString, QString> brackets{{"pmatrix", "()"}, {"bmatrix", "[]"}, {"Bmatrix", "{}"},
                                                  {"vmatrix", "||"}, {"Vmatrix", "‖‖"}, {"cases", "{"}};
    const QString around = brackets.value(kind);
    if (kind == u"array")
        while (!isAtEnd() && !skip(u"}"))
            ++m_next; // how its columns are set
    if (!around.isEmpty())
        add(row, "mo", around.first(1));
    Node table = row.append_child("mtable");
    if (!kind.endsWith(u"matrix") && kind != u"array") {
        table.append_attribute("displaystyle") = "true";
        table.append_attribute("columnalign") = kind == u"cases" ? "left" : "right left";
    }
    Node cell = table.append_child("mtr").append_child("mtd");
    // A nested table is read within readTerm up to its own end. The first "\end" met here
    // therefore closes this table, whatever name it has.
    while (!isAtEnd() && !m_tokens[m_next].startsWith(u"\\end{")) {
        if (skip(u"&"))
            cell = cell.parent().append_child("mtd");
        else if (skip(u"\\\\"))
            cell = table.append_child("mtr").append_child("mtd");
        else if (!skip(u"}"))
            readTerm(cell);
    }
    m_next += !isAtEnd();
    // A "\\" after the last line has begun a row with one empty cell, which is dropped. A row with
    // several cells stays, even if the last is empty.
    if (!cell.first_child() && !cell.previous_sibling())
        table.remove_child(cell.parent());
    if (around.size() > 1)
        add(row, "mo", around.last(1));
}

void TexReader::addMeaning(Node row, const QString& command)
{
    // These add nothing, and what follows is read as usual: "\big(" gives a plain bracket.
    // Commands for text and letters get here only if their braces weren't part of the token.
    static const QRegularExpression setting(
        "^([bB]igg?[lrm]?|(no)?limits|(display|text|script)style|text.*|math.*|mbox|operatorname"
        "|boldsymbol|bm|rm|bf|it|nonumber|notag|underline|hline|!)$");
    static const QRegularExpression space("^([ ,:;>]|q?quad)$");
    // Has to be tested before signOf, since HTML knows "sup" and "deg" as the signs ⊃ and °.
    static const QRegularExpression function(
        "^((arc)?(sin|cos|tan)h?|cot|sec|csc|log|ln|lg|exp|lim|max|min|sup|inf"
        "|det|dim|ker|gcd|arg|deg|Pr)$");
    if (command.contains(setting))
        return;
    if (command.contains(space)) {
        addSpace(row, command.endsWith(u'd') ? "1em" : ".2em");
    } else if (command.contains(function)) {
        addSign(row, command);
        // The scripts must be read now. Once the space or the sign below is appended, they would
        // take that as their base.
        if (isNext(u"^") || isNext(u"_"))
            readScripts(row);
        if (command == u"lim") // is said with an "of" already
            addSpace(row, ".2em");
        else
            add(row, "mo", QChar(functionApplication));
    } else if (const QString sign = signOf(command); !sign.isEmpty()) {
        addSign(row, sign);
    } else {
        // Only a name counts as not understood. An escaped sign, as in "\%", is shown as it is.
        m_isUnderstood &= !command.front().isLetter();
        addSign(row, command);
    }
}

} // namespace formats

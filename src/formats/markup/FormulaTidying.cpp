#include "formats/markup/FormulaTidying.h"

#include <QHash>

namespace formats {
namespace {

using xml::isOneOf;
using xml::Node;

bool isToken(Node element)
{
    return isOneOf(element.name(), {"mi", "mn", "mo", "mtext", "ms"});
}

bool isRow(Node element)
{
    return isOneOf(element.name(), {"math", "mrow", "mstyle", "mtd", "msqrt", "mpadded", "menclose"});
}

Node elementBefore(Node node)
{
    do
        node = node.previous_sibling();
    while (node && node.type() != pugi::node_element);
    return node;
}

/// Puts the sign that a function is applied behind its indices. Before them, it would not be seen as one.
void moveApplicationBehind(Node scripted)
{
    const Node base = scripted.first_child();
    Node sign = base.last_child();
    if (std::string_view(base.name()) == "mrow" && std::string_view(sign.child_value()) == "\u2061")
        scripted.parent().insert_move_after(sign, scripted);
}

/// Sloppy formulas have letters where only elements may stand, for which they would be refused.
void wrapStrayLetters(Node row)
{
    for (Node node = row.first_child(); node; node = node.next_sibling()) {
        if (node.type() != pugi::node_pcdata || QByteArray(node.value()).trimmed().isEmpty())
            continue;
        Node text = row.insert_child_before("mtext", node);
        text.append_move(node);
        node = text;
    }
}

constexpr const char* primes[] = {"", "′", "″", "‴", "⁗"};

/// 0 for any other element.
int primesIn(Node element)
{
    if (!isOneOf(element.name(), {"mi", "mo"}))
        return 0;
    const std::string_view text = element.child_value();
    return text == "'" ? 1 : int(std::ranges::find(primes + 1, std::end(primes), text) - primes) % 5;
}

/// Some converters set the prime of a derivative beside its letter, as tall as the stroke of a fraction.
void raisePrimes(Node row)
{
    for (Node node = row.first_child(); node; node = node.next_sibling()) {
        int count = primesIn(node);
        if (count == 0)
            continue;
        while (const int more = primesIn(node.next_sibling())) {
            count += more;
            row.remove_child(node.next_sibling());
        }
        node.text() = primes[std::min(count, 4)];
        Node base = elementBefore(node);
        if (!base)
            continue;
        if (std::string_view(base.name()) == "msub") {
            base.set_name("msubsup");
            base.append_move(node);
            node = base;
        } else {
            Node raised = row.insert_child_before("msup", base);
            raised.append_move(base);
            raised.append_move(node);
            node = raised;
        }
    }
}

/// A style by which a letter has another meaning.
struct Alphabet
{
    char32_t capitals;
    char32_t smallLetters;
    char32_t digits;
    /// Which Unicode had before the others, in other places.
    QHash<char, char16_t> older;
};

const Alphabet* alphabetOf(const QString& variant)
{
    static const QHash<QString, Alphabet> alphabets{
        {"double-struck",
         {U'𝔸',
          U'𝕒',
          U'𝟘',
          {{'C', u'ℂ'}, {'H', u'ℍ'}, {'N', u'ℕ'}, {'P', u'ℙ'}, {'Q', u'ℚ'}, {'R', u'ℝ'}, {'Z', u'ℤ'}}}},
        {"script",
         {U'𝒜',
          U'𝒶',
          0,
          {{'B', u'ℬ'},
           {'E', u'ℰ'},
           {'F', u'ℱ'},
           {'H', u'ℋ'},
           {'I', u'ℐ'},
           {'L', u'ℒ'},
           {'M', u'ℳ'},
           {'R', u'ℛ'},
           {'e', u'ℯ'},
           {'g', u'ℊ'},
           {'o', u'ℴ'}}}},
        {"fraktur", {U'𝔄', U'𝔞', 0, {{'C', u'ℭ'}, {'H', u'ℌ'}, {'I', u'ℑ'}, {'R', u'ℜ'}, {'Z', u'ℨ'}}}}};
    const auto found = alphabets.constFind(variant);
    return found == alphabets.cend() ? nullptr : &*found;
}

QString letterOf(const Alphabet& alphabet, QChar plain)
{
    const char letter = plain.toLatin1();
    if (alphabet.older.contains(letter))
        return QChar(alphabet.older[letter]);
    const char32_t code = letter >= 'A' && letter <= 'Z'   ? alphabet.capitals + letter - 'A'
                          : letter >= 'a' && letter <= 'z' ? alphabet.smallLetters + letter - 'a'
                          : letter >= '0' && letter <= '9' && alphabet.digits ? alphabet.digits + letter - '0'
                                                                              : plain.unicode();
    return QString::fromUcs4(&code, 1);
}

/// The set of real numbers would else be kept, found and said as the letter R.
void nameLetters(Node token)
{
    const Alphabet* alphabet = alphabetOf(xml::attribute(token, "mathvariant"));
    if (!alphabet)
        return;
    QString letters;
    for (const QChar plain : QString::fromUtf8(token.child_value()))
        letters += letterOf(*alphabet, plain);
    token.text() = letters.toUtf8().constData();
    token.remove_attribute("mathvariant");
}

} // namespace

void tidyFormula(Node element)
{
    const auto isElement = [](Node node) { return node.type() == pugi::node_element; };
    if (isToken(element) && element.find_child(isElement)) {
        element.set_name("mrow");
        element.remove_attributes();
    }
    if (isToken(element))
        nameLetters(element);
    if (isOneOf(element.name(), {"msub", "msup", "msubsup", "munder", "mover", "munderover"}))
        moveApplicationBehind(element);
    if (isRow(element)) {
        wrapStrayLetters(element);
        raisePrimes(element);
    }
}

} // namespace formats

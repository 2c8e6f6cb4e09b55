/*
 * Copies a document in one pass and rewrites on the way what an XML parser would reject. `run`
 * copies plain bytes up to the next special one and picks a reader by it; each reader takes at
 * least one byte, so the loop ends. Entities declared in the doctype are kept for the references
 * after it. `m_rest` is what is still to be read, and `m_result` only grows.
 */
#include "formats/markup/Preprocessor.h"

#include "formats/FormatError.h"

#include <QCoreApplication>
#include <QHash>
#include <QRegularExpression>

#include <libxml/HTMLparser.h>

#include <cstring>
#include <string_view>

namespace formats {
namespace {

using std::string_view;

constexpr int mostTags = 1'000'000;
// Bounds the search for a semicolon, so that a text full of stray ampersands stays cheap.
constexpr size_t longestEntityName = 40;
constexpr qsizetype mostExpandedBytes = 1 << 20;

/// Everything that can't simply be copied; EF begins the non-characters U+FFFE and U+FFFF.
constexpr char specialBytes[] =
    "<&\xEF\x01\x02\x03\x04\x05\x06\x07\x08\x0B\x0C\r\x0E\x0F\x10\x11\x12\x13\x14\x15"
    "\x16\x17\x18\x19\x1A\x1B\x1C\x1D\x1E\x1F";

bool isLegalCharacter(uint code)
{
    return code == '\t' || code == '\n' || (code >= 0x20 && code <= 0xD7FF)
           || (code >= 0xE000 && code <= 0xFFFD) || (code >= 0x10000 && code <= 0x10FFFF);
}

QByteArray characterReference(uint code)
{
    // The result stays a reference, so "&#60;" can't open a tag. "&#13;" becomes "&#10;", and
    // "&#0;" becomes "&#65533;".
    return "&#" + QByteArray::number(isLegalCharacter(code) ? code : code == '\r' ? '\n' : 0xFFFD) + ';';
}

class Preprocessor
{
public:
    // Only views the bytes, which have to outlive this object and end in a zero.
    explicit Preprocessor(const QByteArray& utf8) : m_rest(utf8.constData(), utf8.size())
    {
        m_result.reserve(utf8.size());
    }

    QByteArray run()
    {
        while (copyPlainBytes()) {
            if (m_rest.front() == '<')
                readTagStart();
            else if (m_rest.front() == '&')
                readReference();
            else
                readCharacter();
        }
        return m_result;
    }

private:
    // Takes whatever is left if `count` is greater, as `npos` is. `takeThrough` relies on that: a
    // comment without an end swallows the rest.
    string_view take(size_t count)
    {
        const string_view taken = m_rest.substr(0, count);
        m_rest.remove_prefix(taken.size());
        return taken;
    }

    bool skip(string_view text) { return m_rest.starts_with(text) && !take(text.size()).empty(); }

    string_view takeThrough(string_view end)
    {
        const string_view taken = take(m_rest.find(end));
        skip(end);
        return taken;
    }

    void write(string_view text) { m_result.append(text.data(), qsizetype(text.size())); }

    bool copyPlainBytes()
    {
        // `strcspn` stops at any zero byte, so the one at the end keeps it within the text. One in
        // the middle goes to `readCharacter`, which drops it.
        write(take(std::strcspn(m_rest.data(), specialBytes)));
        return !m_rest.empty();
    }

    void readCharacter()
    {
        // The pair has to be tried first, or it would give two line breaks.
        if (skip("\r\n") || skip("\r"))
            write("\n");
        else if (skip("\xEF\xBF\xBE") || skip("\xEF\xBF\xBF"))
            write("\xEF\xBF\xBD");
        else if (const string_view byte = take(1); uchar(byte[0]) >= ' ' || byte == "\n" || byte == "\t")
            write(byte);
    }

    void readTagStart()
    {
        if (!m_rest.starts_with("<!")) {
            // Closing tags count as well. Just the "<" is written here; the rest of the tag passes
            // through `run`, which resolves references in attributes, too.
            if (++m_tagCount > mostTags)
                throw FormatError(QCoreApplication::translate("Markup", "A part of the title is too large."));
            write(take(1));
        } else if (skip("<!--")) {
            takeThrough("-->");
        } else if (skip("<![CDATA[")) {
            readCdata();
        } else {
            readDoctype();
        }
    }

    void readCdata()
    {
        while (!m_rest.empty() && !skip("]]>")) {
            if (skip("<"))
                write("&lt;");
            else if (skip("&"))
                write("&amp;");
            else
                readCharacter();
        }
    }

    void readDoctype()
    {
        const bool mayHaveSubset = m_rest.starts_with("<!DOCTYPE");
        // Only a doctype can have a subset in brackets; other declarations end at the first ">".
        take(m_rest.find_first_of(mayHaveSubset ? "[>" : ">"));
        if (skip("["))
            declareEntities(takeThrough("]"));
        takeThrough(">");
    }

    void declareEntities(string_view subset)
    {
        static const QRegularExpression declaration(
            R"(<!ENTITY\s++([\w.-]++)\s++(?:(["'])([^"'<\x00-\x08\x0B-\x1F\x{FFFE}\x{FFFF}]*+)\2)?)");
        // The value is optional in the pattern: an external entity matches by its name alone and
        // is stored as empty, so references to it vanish instead of showing as text.
        for (const auto& match : declaration.globalMatch(QString::fromUtf8(subset.data(), subset.size())))
            m_entities.insert(match.captured(1).toUtf8(), expandedOnce(match.captured(3).toUtf8()));
    }

    /// An entity's text may hold character references, but no other entity of the document.
    static QByteArray expandedOnce(const QByteArray& value)
    {
        // The inner object knows no entities of the document, so "&b;" comes out as "&amp;b;". One
        // more "&amp;" than before thus gives away a nested entity, and the whole value is
        // dropped.
        const QByteArray text = Preprocessor(value).run();
        return text.count("&amp;") > value.count("&amp;") ? QByteArray() : text;
    }

    void readReference()
    {
        take(1);
        const size_t length = m_rest.substr(0, longestEntityName).find(';');
        // Without a result only the ampersand is replaced, and the name follows as plain text:
        // "AT&T" becomes "AT&amp;T".
        const auto text = length == string_view::npos ? std::nullopt
                                                      : resolve(QByteArray(m_rest.data(), qsizetype(length)));
        m_result += text.value_or("&amp;");
        if (text)
            take(length + 1);
    }

    std::optional<QByteArray> resolve(const QByteArray& name)
    {
        if (name == "amp")
            return "&amp;";
        if (name.startsWith('#')) {
            bool isNumber = false;
            const bool isHex = name.startsWith("#x") || name.startsWith("#X");
            const uint code = name.mid(isHex ? 2 : 1).toUInt(&isNumber, isHex ? 16 : 10);
            return isNumber ? std::optional(characterReference(code)) : std::nullopt;
        }
        if (const auto own = m_entities.constFind(name); own != m_entities.cend())
            return (m_expandedBytes += own->size()) <= mostExpandedBytes ? *own : QByteArray();
        if (const auto* entity = htmlEntityLookup(reinterpret_cast<const xmlChar*>(name.constData())))
            return characterReference(entity->value);
        return {};
    }

    string_view m_rest; ///< always ends at the source's terminating zero
    QByteArray m_result;
    QHash<QByteArray, QByteArray> m_entities;
    qsizetype m_expandedBytes = 0;
    int m_tagCount = 0;
};

} // namespace

QByteArray preprocess(const QByteArray& utf8)
{
    // A copy of our own is sure to end in a zero, which `QByteArray::fromRawData` is not.
    const QByteArray terminated(utf8.constData(), utf8.size());
    return Preprocessor(terminated).run();
}

} // namespace formats

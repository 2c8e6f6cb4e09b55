#include "formats/markup/Encoding.h"

#include <QRegularExpression>
#include <QStringDecoder>

#include <array>
#include <iconv.h>

namespace formats {
namespace {

QByteArray declaredEncoding(const QByteArray& markup)
{
    static const QRegularExpression inXml(R"(<\?xml[^>]*encoding\s*=\s*["']([\w-]+))",
                                          QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression inHtml(R"(<meta[^>]*charset\s*=\s*["']?([\w-]+))",
                                           QRegularExpression::CaseInsensitiveOption);
    const QString start = QString::fromLatin1(markup.left(1024));
    auto match = inXml.match(start);
    // Converters leave a web page's own, though they write UTF-8.
    if (!match.hasMatch() && !markup.isValidUtf8())
        match = inHtml.match(start);
    const QByteArray name = match.captured(1).toLatin1().toLower();
    // Text that claims to be Latin-1 is nearly always its Windows superset.
    return name == "iso-8859-1" || name == "us-ascii" ? "windows-1252" : name;
}

/// Skips the bytes that mean nothing in `encoding`.
std::optional<QByteArray> convert(QByteArray source, const QByteArray& encoding)
{
    const iconv_t converter = iconv_open("UTF-8", encoding.constData());
    if (converter == iconv_t(-1))
        return {};
    QByteArray result(source.size() * 3, Qt::Uninitialized);
    char* in = source.data();
    char* out = result.data();
    size_t inLeft = source.size();
    size_t outLeft = result.size();
    while (iconv(converter, &in, &inLeft, &out, &outLeft) == size_t(-1) && errno == EILSEQ && inLeft > 0) {
        ++in;
        --inLeft;
    }
    iconv_close(converter);
    result.chop(qsizetype(outLeft));
    return result;
}

QByteArray decode(const QByteArray& markup)
{
    if (const auto marked = QStringConverter::encodingForData(markup, u'<')) {
        if (*marked == QStringConverter::Utf8)
            return markup.sliced(3);
        return QString(QStringDecoder(*marked).decode(markup)).toUtf8();
    }
    const QByteArray encoding = declaredEncoding(markup);
    // A declaration of UTF-16 that could be read byte by byte is wrong.
    if (encoding.isEmpty() || encoding.startsWith("utf"))
        return markup;
    return convert(markup, encoding).value_or(markup);
}

/// Takes each byte that is amiss for a letter of Windows, though the document may declare UTF-8: whole files
/// are written so, and others have a few such words pasted in.
QByteArray withWindowsLetters(const QByteArray& text)
{
    static const auto letters = [] {
        std::array<QByteArray, 256> all;
        for (size_t byte = 0; byte < all.size(); ++byte) {
            const QByteArray letter =
                convert(QByteArray(1, char(byte)), "windows-1252").value_or(QByteArray());
            all[byte] = letter.isEmpty() ? QByteArray("\uFFFD") : letter;
        }
        return all;
    }();
    constexpr qsizetype longest = 4;
    QByteArray result;
    for (qsizetype at = 0; at < text.size();) {
        const QByteArrayView rest = QByteArrayView(text).sliced(at, std::min(longest, text.size() - at));
        qsizetype length = 1;
        while (length < rest.size() && !rest.first(length).isValidUtf8())
            ++length;
        if (rest.first(length).isValidUtf8()) {
            result += rest.first(length);
            at += length;
        } else {
            result += letters[uchar(text[at++])];
        }
    }
    return result;
}

} // namespace

QByteArray toUtf8(const QByteArray& markup)
{
    const QByteArray text = decode(markup);
    return text.isValidUtf8() ? text : withWindowsLetters(text);
}

} // namespace formats

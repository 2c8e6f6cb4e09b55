#include "formats/markup/Encoding.h"

#include <QRegularExpression>
#include <QStringDecoder>

#include <iconv.h>

namespace formats {
namespace {

QByteArray declaredEncoding(const QByteArray& markup)
{
    static const QRegularExpression declaration(
        R"(<\?xml[^>]*encoding\s*=\s*["']([\w-]+)|<meta[^>]*charset\s*=\s*["']?([\w-]+))",
        QRegularExpression::CaseInsensitiveOption);
    const auto match = declaration.match(QString::fromLatin1(markup.left(1024)));
    const QByteArray name = match.captured(match.lastCapturedIndex()).toLatin1().toLower();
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
    QByteArray encoding = declaredEncoding(markup);
    if (encoding.isEmpty() && !markup.isValidUtf8())
        encoding = "windows-1252";
    // A declaration of UTF-16 that could be read byte by byte is wrong.
    if (encoding.isEmpty() || encoding.startsWith("utf"))
        return markup;
    return convert(markup, encoding).value_or(markup);
}

} // namespace

QByteArray toUtf8(const QByteArray& markup)
{
    const QByteArray text = decode(markup);
    return text.isValidUtf8() ? text : QString::fromUtf8(text).toUtf8();
}

} // namespace formats

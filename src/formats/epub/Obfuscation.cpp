/*
 * Reads which algorithm covers which path of an archive, and unmasks fonts whose first bytes were
 * combined with a key made from the book's identifier. The method's name chooses how the key is
 * derived and how many bytes are masked.
 */
#include "formats/epub/Obfuscation.h"

#include "formats/Href.h"
#include "formats/markup/Xml.h"

#include <QCryptographicHash>
#include <QUuid>

namespace formats {
namespace {

// XOR undoes itself, so the same step masks and unmasks. The key repeats and must not be empty;
// data shorter than `length` is covered to its end.
QByteArray masked(QByteArray data, const QByteArray& key, qsizetype length)
{
    for (qsizetype i = 0; i < std::min(length, data.size()); ++i)
        data[i] = char(data[i] ^ key[i % key.size()]);
    return data;
}

} // namespace

QHash<QString, QString> parseEncryptionMethods(const QByteArray& xml)
{
    pugi::xml_document document;
    xml::parse(xml, xml::Repair::AsXml, document);
    QHash<QString, QString> methods;
    for (const xml::Node entry : xml::descendants(document, "EncryptedData")) {
        const xml::Node reference = xml::child(xml::child(entry, "CipherData"), "CipherReference");
        if (const auto file = Href::resolve({}, xml::attribute(reference, "URI")))
            methods.insert(file->path, xml::attribute(xml::child(entry, "EncryptionMethod"), "Algorithm"));
    }
    return methods;
}

std::optional<QByteArray> deobfuscate(QByteArray data, const QString& method, const QString& identifier)
{
    if (method == u"http://www.idpf.org/2008/embedding") {
        // simplified() turns tabs and line breaks into spaces, so that removing the spaces leaves
        // no white space in the hashed text.
        const QByteArray seed = identifier.simplified().remove(u' ').toUtf8();
        return masked(std::move(data), QCryptographicHash::hash(seed, QCryptographicHash::Sha1), 1040);
    }
    if (method == u"http://ns.adobe.com/pdf/enc#RC")
        return masked(std::move(data), QUuid::fromString(identifier.section(u':', -1)).toRfc4122(), 1024);
    return {};
}

} // namespace formats

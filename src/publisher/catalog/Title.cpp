/*
 * Answers searches for a title and writes it out as JSON. Query and metadata both pass through
 * folded, so they are compared in the same form.
 */
#include "publisher/catalog/Title.h"

#include "publisher/Store.h"

#include <QJsonArray>

namespace publisher {
namespace {

QString folded(const QString& text)
{
    // The decomposition splits an accented letter into the letter and a mark, which is then
    // dropped: "É-Book" becomes "ebook". Without hyphens an ISBN is found however it is grouped.
    QString plain = text.normalized(QString::NormalizationForm_KD).toCaseFolded();
    return plain.removeIf([](QChar character) { return character.isMark() || character == u'-'; });
}

} // namespace

bool Title::matches(const QString& query) const
{
    const QString text =
        folded((QStringList{metadata.title, metadata.publisher, metadata.isbn} + metadata.authors).join(' '));
    // An empty query splits into one empty word, which each text contains, so it matches all
    // titles. The words may stand in any order and in different fields.
    return std::ranges::all_of(folded(query).simplified().split(' '),
                               [&](const QString& word) { return text.contains(word); });
}

QString Title::coverAddress() const
{
    // A new stamp makes a new address, so a browser doesn't show its cached copy of the old cover.
    return coverStamp.isEmpty() ? QString() : "/covers/" + id + "?v=" + coverStamp;
}

QJsonObject Title::toJson(std::optional<qint64> licenceEnds) const
{
    // In key order, which is how the object keeps them: a library has thousands of these.
    QJsonObject json;
    if (!alias.isEmpty())
        json.insert(u"alias", alias);
    json.insert(u"authors", QJsonArray::fromStringList(metadata.authors));
    json.insert(u"codeType", codeType);
    json.insert(u"copyLimit", copyLimit);
    json.insert(u"cover", coverAddress());
    json.insert(u"edition", edition);
    // The end comes from the caller, not from `expires`. Without one the key is still there, as
    // null, whereas an empty alias is left out.
    json.insert(u"expires", licenceEnds ? QJsonValue(isoTime(*licenceEnds)) : QJsonValue());
    json.insert(u"featured", isFeatured);
    json.insert(u"format", format);
    json.insert(u"hasPageLabels", hasPageLabels);
    json.insert(u"id", id);
    json.insert(u"isbn", metadata.isbn);
    json.insert(u"kind", kind);
    json.insert(u"language", metadata.language);
    if (!offeredAs.isEmpty())
        json.insert(u"offeredAs", offeredAs);
    json.insert(u"printLimit", printLimit);
    json.insert(u"publicationDate", metadata.date);
    json.insert(u"publisher", metadata.publisher);
    json.insert(u"serviceVoices", allowsServiceVoices);
    json.insert(u"sha256", sha256);
    json.insert(u"size", size);
    json.insert(u"title", metadata.title);
    json.insert(u"version", version);
    return json;
}

} // namespace publisher

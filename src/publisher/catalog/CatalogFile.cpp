/*
 * Turns the catalog.json of one folder into titles, codes and settings of a Listing. The helpers
 * throw at a mistake, and an attempt() around each entry records it, so that one bad entry does
 * not cost the others. addTo() adds titles before codes, because a code must name titles that are
 * listed. The same code reads two forms: the file as somebody wrote it, and the resolved form of
 * an earlier sound one, which names its titles in full and is treated more leniently when files
 * have moved or gone. A Scan carries the ids and contents used so far from one title to the next.
 */
#include "publisher/catalog/CatalogFile.h"

#include "platform/StableSort.h"
#include "publisher/catalog/FileIndex.h"
#include "publisher/catalog/Requirements.h"
#include "publisher/catalog/TitleIds.h"

#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>
#include <QRegularExpression>
#include <QVersionNumber>

#include <numeric>

namespace publisher {
namespace {

constexpr auto fileName = "catalog.json";
constexpr double secondsPerDay = 24 * 60 * 60;
// Keeps the product within reason: 36500 days are 3153600000 seconds, which already needs more
// than 32 bits.
constexpr double mostDays = 100 * 365;

// A new setting must be entered here as well as read, or isTitleListInDoubt() reports it as
// unknown.
const QStringList catalogueKeys{"titles",       "explore",          "codes", "release", "instructor",
                                "supportEmail", "practiceQuestions"};
// Likewise for a title: settingsOf() refuses or remarks on a key that is not listed here, even if
// it is read further on.
const QStringList titleKeys{
    "file",      "id",          "access",        "title",    "authors", "publisher", "publicationDate",
    "isbn",      "description", "cover",         "kind",     "edition", "version",   "featured",
    "copyLimit", "printLimit",  "serviceVoices", "codeType", "expires", "days",      "copies",
    "questions"};

// The title already holds what its file says about itself, and the entry overrides that. The
// requirements apply to the result, so an entry without a title passes if the file supplies one.
void readMetadata(const QJsonObject& entry, Title& title)
{
    read(entry, "id", title.id);
    read(entry, "title", title.metadata.title);
    read(entry, "authors", title.metadata.authors);
    read(entry, "publisher", title.metadata.publisher);
    read(entry, "publicationDate", title.metadata.date);
    read(entry, "isbn", title.metadata.isbn);
    read(entry, "description", title.metadata.description);
    read(entry, "kind", title.kind);
    read(entry, "edition", title.edition);
    read(entry, "version", title.version);
    read(entry, "featured", title.isFeatured);

    require(entry.contains("file") || entry.contains("id"), "file or id is missing");
    // One to 100 characters, the first a letter or digit, so "..", "-x" and anything with a slash
    // fail. The last anchor allows no line break at the end either.
    static const QRegularExpression safeId(R"(\A[A-Za-z0-9][A-Za-z0-9._-]{0,99}\z)");
    require(title.id.contains(safeId), "id must be made of letters, digits, '-', '_' and '.'");
    require(!title.metadata.title.isEmpty(), "title is missing");
    // These two kinds can do without a file.
    const bool isCodeOnly = title.kind == "Online Resource" || title.kind == "Access Code";
    require(isCodeOnly || !title.path.isEmpty(), "file is missing");
}

void readTerms(const QJsonObject& entry, Title& title)
{
    static const QMap<QString, Title::Access> accesses{{"everyone", Title::Access::Everyone},
                                                       {"explore", Title::Access::Explore},
                                                       {"code", Title::Access::Code}};
    // Holds if the entry says nothing about access. A word that is not in the map is refused
    // rather than taken for this.
    QString access = "everyone";
    read(entry, "access", access);
    require(accesses.contains(access), "access must be everyone, explore or code");
    title.access = accesses[access];

    read(entry, "codeType", title.codeType);
    read(entry, "copyLimit", title.copyLimit);
    read(entry, "printLimit", title.printLimit);
    read(entry, "serviceVoices", title.allowsServiceVoices);
    read(entry, "copies", title.copies);
    if (entry.contains("expires")) {
        // Anything but a text yields an invalid time and so ends up as a mistake too.
        const auto time = QDateTime::fromString(entry["expires"].toString(), Qt::ISODate);
        require(time.isValid(), "expires must be an ISO 8601 time");
        title.expires = time.toSecsSinceEpoch();
    }
    if (entry.contains("days")) {
        // Fractions are allowed: 1.5 days become 129600 seconds. What is not a number reads as 0
        // and is refused, so "30" in quotation marks is a mistake.
        const double days = entry["days"].toDouble();
        require(days > 0 && days <= mostDays, "days must be a positive number");
        title.licenceSeconds = qRound64(days * secondsPerDay);
    }
}

void addCode(Listing& listing, const QJsonObject& entry, QSet<QString>& known)
{
    // Compared and stored in normalized form, so two spellings that normalize alike count as the
    // same code.
    const QString text = AccessCode::normalized(entry["code"].toString());
    AccessCode code;
    read(entry, "titles", code.titles);
    read(entry, "accounts", code.accounts);
    require(!text.isEmpty() && !code.titles.isEmpty(), "code or titles is missing");
    require(!known.contains(text), "an earlier entry has the same code");
    for (const QString& id : std::as_const(code.titles))
        require(listing.find(id), "there is no title " + id);
    // Noted only after all checks, so a faulty entry does not block a later sound one with the
    // same code.
    known.insert(text);
    listing.codes.insert(text, code);
}

} // namespace

CatalogFile::CatalogFile(QString folder) : m_folder(std::move(folder)), m_file(m_folder + '/' + fileName) {}

// Takes the contents from an earlier resolved() instead of the disk. The folder is still needed to
// find the files.
CatalogFile::CatalogFile(QString folder, const QByteArray& resolved)
    : m_folder(std::move(folder)), m_isResolved(true),
      m_file(m_folder + '/' + fileName, QJsonDocument::fromJson(resolved).object())
{}

void CatalogFile::addTo(Listing& listing, const QMap<QString, Title>& files, TitleIds& ids)
{
    if (!m_file.contents())
        return; // nothing says which of the titles are restricted
    Scan scan{listing, files, ids};
    addTitles(scan);
    QSet<QString> codes;
    const QJsonArray entries = m_file.listOf("codes");
    for (qsizetype i = 0; i < entries.size(); ++i) {
        // Places count from 0, as in the JSON, but the names shown to people count from 1:
        // "codes/0" is code 1.
        const QString place = QString("codes/%1").arg(i);
        m_file.attempt(QString("code %1 (%2)").arg(i + 1).arg(entries[i]["code"].toString()), place, [&] {
            addCode(listing, settingsOf(entries[i], place, {"code", "titles", "accounts"}), codes);
        });
    }
    addSettings(listing.settings);
}

// Call it after addTo(), which collects the entries. Codes and settings stay as they were written,
// while the titles are replaced by those really added, including files that the catalogue did not
// mention.
QByteArray CatalogFile::resolved() const
{
    QJsonObject contents = m_file.contents().value_or(QJsonObject());
    contents["titles"] = m_addedEntries;
    return QJsonDocument(contents).toJson(QJsonDocument::Compact);
}

/// Throws at a key that may be a misspelt restriction, which must not go unnoticed. Any other that is not
/// among `keys` does no harm.
QJsonObject CatalogFile::settingsOf(const QJsonValue& value, const QString& place, const QStringList& keys)
{
    require(value.isObject(), "it must be a {...} with settings");
    const QJsonObject settings = value.toObject();
    for (const QString& key : settings.keys()) {
        if (keys.contains(key))
            continue;
        require(!mayRestrict(key), "there is no setting \"" + key + '"');
        ignoreKey(key, place + '/' + key);
    }
    return settings;
}

void CatalogFile::ignoreKey(const QString& key, const QString& place)
{
    m_file.addRemark(place, "ignored \"" + key + "\", as there is no such setting");
}

QString CatalogFile::pathOf(const QJsonValue& name) const
{
    // Empty if the name leads to no file within the folder.
    const QString path = confinedPath(name.toString(), m_folder);
    const QString plainPath = m_folder + '/' + name.toString();
    // A file that a sound catalogue named may be gone for the moment, so its title keeps the path.
    // One that exists but lies outside the folder is refused here as well.
    if (path.isEmpty() && m_isResolved && !QFile::exists(plainPath))
        return plainPath;
    require(!path.isEmpty(), '"' + name.toString() + "\" is not a file in the catalogue's folder");
    return path;
}

Title CatalogFile::readTitle(const QJsonObject& entry, const QString& place,
                             const QMap<QString, Title>& files)
{
    // Called for its checks alone; the entry is read directly below. Coming first, it stops at a
    // possibly misspelt restriction before the title takes shape.
    settingsOf(entry, place, titleKeys);
    Title title;
    if (entry.contains("file")) {
        // A path that the index does not know gives an empty Title, which the next line catches.
        title = files.value(pathOf(entry["file"]));
        require(!title.path.isEmpty(), "its file is no readable EPUB or PDF");
    }
    if (entry.contains("cover")) {
        title.coverPath = pathOf(entry["cover"]);
        // The time of the last change in hexadecimal, so a replaced picture gets a different
        // stamp.
        title.coverStamp = QString::number(QFileInfo(title.coverPath).lastModified().toMSecsSinceEpoch(), 16);
    }
    readMetadata(entry, title);
    readTerms(entry, title);
    // A rental is exempt from the remark about its end.
    const bool isRenewable = title.codeType == "rental";
    if (!isRenewable && title.expires && *title.expires <= QDateTime::currentSecsSinceEpoch())
        m_file.addRemark(place + "/expires",
                         "nobody can open \"" + title.metadata.title + "\", as it has expired");
    // Either true or false, or the name of a file. The file has an attempt of its own, so that a
    // mistake there costs the questions and not the title. If it is missing, the path is set
    // before pathOf() throws, and so the title keeps it although the mistake is recorded.
    const QJsonValue questions = entry["questions"];
    if (questions.isBool())
        title.allowsQuestions = questions.toBool();
    else if (!questions.isUndefined())
        m_file.attempt("the questions of " + title.id, place + "/questions", [&] {
            // A missing file may be about to be replaced.
            if (const QString path = m_folder + '/' + questions.toString(); !QFile::exists(path))
                title.questionsPath = path;
            title.questionsPath = pathOf(questions);
        });
    return title;
}

void CatalogFile::addTitles(Scan& scan)
{
    const QJsonArray entries = m_file.listOf("titles");
    // Ids that entries ask for are set aside before any title is added. Otherwise an entry without
    // an id, which comes first, could be given one that a later entry names.
    for (const QJsonValue entry : entries)
        scan.reservedIds.insert(scan.ids.find(entry["id"].toString()));
    scan.reservedIds.remove(QString());

    // Of two entries with the same file, the one without an id is the title that the file has been.
    QList<qsizetype> order(entries.size());
    std::iota(order.begin(), order.end(), 0);
    const auto hasId = [&](qsizetype i) { return !entries[i]["id"].isUndefined(); };
    // If entries 0 and 2 have an id and entry 1 has none, the order is 1, 0, 2. Only the order of
    // work changes; places and messages keep the index in the file.
    stableSort(order, [&](qsizetype a, qsizetype b) { return hasId(a) < hasId(b); });

    QSet<QString> namedFiles;
    // Set once it is unclear which file an entry was meant for. The files that no entry names are
    // then held back.
    bool mayHideFile = isTitleListInDoubt();
    for (const qsizetype i : std::as_const(order)) {
        const QJsonObject entry =
            m_isResolved ? followFile(entries[i].toObject(), scan) : entries[i].toObject();
        const QString name = entry["file"].toString(entry["id"].toString());
        const QString place = QString("titles/%1").arg(i);
        const bool isSound = m_file.attempt(QString("title %1 (%2)").arg(i + 1).arg(name), place, [&] {
            addTitle(readTitle(entry, place, scan.files), entry, scan);
        });
        const QString path = confinedPath(entry["file"].toString(), m_folder);
        // If "Bok.epub" is a slip for "Book.epub", the entry fails and leads to no file, so
        // Book.epub would look unmentioned and be offered without its restrictions. If the path is
        // known, it is enough to hold back that one file, which the next line does.
        mayHideFile |= !isSound && path.isEmpty();
        namedFiles.insert(path);
    }
    // A slip in an entry must not hand a restricted title to everyone.
    if (m_isResolved || mayHideFile)
        return;
    QList<Title> others;
    for (const Title& file : scan.files) {
        if (file.path.startsWith(m_folder + '/') && !namedFiles.contains(file.path)
            && (file.isReadable || QFile::exists(file.path)))
            others.append(file);
    }
    const auto isNew = [&](const Title& file) { return scan.ids.findByFile(file.id).isEmpty(); };
    // Files that already have a title come first. When old.epub is known and new.epub is an equal
    // copy, old.epub takes its title and the copy is passed over below.
    stableSort(others, {}, isNew);
    for (const Title& file : std::as_const(others)) {
        // A copy is the same title. Whoever moves a file may copy it, and delete the old one later.
        const bool hasOwnId = !isNew(file) && !scan.reservedIds.contains(scan.ids.findByFile(file.id));
        if (hasOwnId || !scan.addedContents.contains(file.sha256))
            addTitle(file, {}, scan);
    }
}

void CatalogFile::addTitle(Title title, QJsonObject entry, Scan& scan)
{
    // A file without an entry still carries the id from the index. With an entry, readMetadata()
    // may have overwritten it, so it is looked up again by path.
    const QString fileId = entry.isEmpty() ? title.id : fileIdOf(title, scan);
    title.id = scan.ids.identify(entry.value("id").toString(), fileId, scan.reservedIds, m_folder);
    title.alias = scan.ids.aliasOf(title.id);
    // Stands before the insertions, so that a refused duplicate leaves no trace in the listing or
    // among the contents added.
    require(!scan.addedIds.contains(title.id), "its id is already taken");
    scan.addedIds.insert(title.id);
    scan.addedContents.insert(title.sha256);
    scan.reservedIds.insert(title.id);
    scan.listing.add(title);

    // The id that was settled on and the path within the folder go back into the entry. Reading
    // the resolved form later then asks for the same id instead of working one out.
    entry["id"] = title.id;
    if (!title.path.isEmpty())
        entry["file"] = title.path.mid(m_folder.size() + 1);
    m_addedEntries.append(entry);
}

/// That of an equal file if only that one has been offered.
QString CatalogFile::fileIdOf(const Title& title, const Scan& scan) const
{
    // Empty for a title without a file, which is then answered as it is.
    const QString id = scan.files.value(title.path).id;
    if (id.isEmpty() || !scan.ids.findByFile(id).isEmpty())
        return id;
    // The file is new, but an equal one in this folder may have been offered before. If no entry
    // or earlier title has claimed that one's title, the new file continues it, as after a
    // renaming.
    for (const Title& file : scan.files) {
        const QString knownId = file.sha256 == title.sha256 ? scan.ids.findByFile(file.id) : QString();
        if (!knownId.isEmpty() && !scan.reservedIds.contains(knownId) && file.path.startsWith(m_folder + '/'))
            return file.id;
    }
    return id;
}

/// Whether a misspelt key may be what names the titles. A mere text is none.
bool CatalogFile::isTitleListInDoubt()
{
    const QJsonObject contents = m_file.contents().value_or(QJsonObject());
    const QJsonValue titles = contents.value("titles");
    // Something is there under the right name, but it is no list, so it cannot say which files it
    // means.
    bool isInDoubt = !titles.isUndefined() && !titles.isArray();
    for (const QString& key : contents.keys()) {
        if (catalogueKeys.contains(key))
            continue;
        // Such a key gets a remark, while any other unknown one is a mistake.
        if (contents.value(key).isString() && !mayRestrict(key)) {
            ignoreKey(key, key);
            continue;
        }
        m_file.addMistake(key, "there is no setting \"" + key + '"');
        // With "titels": [...] and no "titles", the list is probably the misspelt one, and no file
        // may be offered on the strength of its absence. If "titles" is there, the unknown key is
        // a mistake but puts the list in no doubt.
        isInDoubt |= titles.isUndefined();
    }
    return isInDoubt;
}

/// The file may have been renamed since.
QJsonObject CatalogFile::followFile(QJsonObject entry, const Scan& scan) const
{
    // Nothing to follow if the entry has no file or the index still has it at that path.
    if (!entry.contains("file") || scan.files.contains(m_folder + '/' + entry["file"].toString()))
        return entry;
    // Looks in the folder for the file that now belongs to the same title and puts its path into
    // this copy of the entry. If there is none, the old name stays and pathOf() accepts it.
    for (const Title& file : scan.files) {
        if (file.path.startsWith(m_folder + '/')
            && scan.ids.findByFile(file.id) == entry.value("id").toString())
            entry["file"] = file.path.mid(m_folder.size() + 1);
    }
    return entry;
}

void CatalogFile::addSettings(CatalogSettings& settings)
{
    const QJsonObject contents = m_file.contents().value_or(QJsonObject());
    // Each key is attempted by itself, so a mistake in one leaves the others in force. A key that
    // is absent keeps what an earlier folder has set.
    const auto attemptKey = [&](const char* key, const std::function<void(const QJsonValue&)>& read) {
        if (contents.contains(key))
            m_file.attempt(key, key, [&] { read(contents[key]); });
    };
    attemptKey("supportEmail", [&](auto) { read(contents, "supportEmail", settings.supportEmail); });
    attemptKey("practiceQuestions",
               [&](auto) { read(contents, "practiceQuestions", settings.practiceQuestions); });
    attemptKey("explore", [&](const QJsonValue& value) {
        // Starts from the present limit, so that an "explore" without borrowLimit changes nothing.
        int limit = settings.borrowLimit;
        read(settingsOf(value, "explore", {"borrowLimit"}), "borrowLimit", limit);
        settings.borrowLimit = limit;
    });
    attemptKey("instructor", [&](const QJsonValue& value) { settings.instructor = readInstructor(value); });
    attemptKey("release", [&](const QJsonValue& value) {
        const QJsonObject entry = settingsOf(value, "release", {"version", "notes", "file"});
        // A release may come without a file, but a name that is given must lead to one in the
        // folder.
        Release release{.path = entry.contains("file") ? pathOf(entry["file"]) : QString()};
        read(entry, "version", release.version);
        read(entry, "notes", release.notes);
        // The text must begin with a number: "v1.2" yields no version and is refused. Until this
        // has passed, the release set before stays in place.
        require(!QVersionNumber::fromString(release.version).isNull(), "version must be like 1.2.0");
        settings.release = release;
    });
}

/// A faulty note takes no other down.
Instructor CatalogFile::readInstructor(const QJsonValue& value)
{
    const QJsonObject entry =
        settingsOf(value, "instructor", {"email", "firstName", "lastName", "highlighter"});
    // Not optional: without a highlighter the whole instructor is refused, since settingsOf()
    // demands an object.
    const QJsonObject highlighter =
        settingsOf(entry["highlighter"], "instructor/highlighter", {"label", "color", "highlights"});
    // Begins without any notes, which are added one by one below once they have been checked.
    Instructor instructor{.highlighter = SharedHighlighter::withoutHighlights(highlighter)};
    read(entry, "email", instructor.email);
    read(entry, "firstName", instructor.firstName);
    read(entry, "lastName", instructor.lastName);
    require(!instructor.email.isEmpty() && !instructor.lastName.isEmpty(), "email or lastName is missing");

    // Empty if there is no list, so an instructor without notes is fine.
    const QJsonArray highlights = highlighter["highlights"].toArray();
    QSet<qint64> ids;
    for (qsizetype i = 0; i < highlights.size(); ++i) {
        const QString place = QString("instructor/highlighter/highlights/%1").arg(i);
        m_file.attempt(QString("the instructor's note %1").arg(i + 1), place, [&] {
            const QJsonObject highlight = SharedHighlighter::checkedHighlight(settingsOf(
                highlights[i], place, {"id", "title", "start", "end", "text", "around", "note", "modified"}));
            // The first note keeps its id and a later one with the same id is left out. A note
            // that fails an earlier check does not use up its id.
            require(!ids.contains(highlight["id"].toInteger()), "its id is already taken");
            ids.insert(highlight["id"].toInteger());
            instructor.highlighter.highlights.append(highlight);
        });
    }
    return instructor;
}

} // namespace publisher

#include "publisher/catalog/CatalogFile.h"

#include "publisher/catalog/FileIndex.h"
#include "publisher/catalog/Requirements.h"

#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>
#include <QRegularExpression>
#include <QVersionNumber>

namespace publisher {
namespace {

constexpr auto fileName = "catalog.json";
constexpr double secondsPerDay = 24 * 60 * 60;
constexpr double mostDays = 100 * 365;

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
    static const QRegularExpression safeId(R"(\A[A-Za-z0-9][A-Za-z0-9._-]{0,99}\z)");
    require(title.id.contains(safeId), "id must be made of letters, digits, '-', '_' and '.'");
    require(!title.metadata.title.isEmpty(), "title is missing");
    const bool isCodeOnly = title.kind == "Online Resource" || title.kind == "Access Code";
    require(isCodeOnly || !title.path.isEmpty(), "file is missing");
}

void readTerms(const QJsonObject& entry, Title& title)
{
    static const QMap<QString, Title::Access> accesses{{"everyone", Title::Access::Everyone},
                                                       {"explore", Title::Access::Explore},
                                                       {"code", Title::Access::Code}};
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
        const auto time = QDateTime::fromString(entry["expires"].toString(), Qt::ISODate);
        require(time.isValid(), "expires must be an ISO 8601 time");
        title.expires = time.toSecsSinceEpoch();
    }
    if (entry.contains("days")) {
        const double days = entry["days"].toDouble();
        require(days > 0 && days <= mostDays, "days must be a positive number");
        title.licenceSeconds = qRound64(days * secondsPerDay);
    }
}

Instructor readInstructor(const QJsonObject& entry)
{
    Instructor instructor{.highlighter = SharedHighlighter::from(entry["highlighter"].toObject())};
    read(entry, "email", instructor.email);
    read(entry, "firstName", instructor.firstName);
    read(entry, "lastName", instructor.lastName);
    require(!instructor.email.isEmpty() && !instructor.lastName.isEmpty(), "email or lastName is missing");
    return instructor;
}

void addCode(Listing& listing, const QJsonObject& entry)
{
    const QString text = AccessCode::normalized(entry["code"].toString());
    AccessCode code;
    read(entry, "titles", code.titles);
    read(entry, "accounts", code.accounts);
    require(!text.isEmpty() && !code.titles.isEmpty(), "code or titles is missing");
    for (const QString& id : std::as_const(code.titles))
        require(listing.titles.contains(id), "there is no title " + id);
    listing.codes.insert(text, code);
}

} // namespace

CatalogFile::CatalogFile(QString folder) : m_folder(std::move(folder))
{
    attempt("the whole folder", [this] { m_contents = readContents(); });
}

void CatalogFile::addTo(Listing& listing, const QMap<QString, Title>& files)
{
    if (!m_contents)
        return; // nothing says which of the titles are restricted
    addTitles(listing, files);
    const QJsonArray codes = m_contents->value("codes").toArray();
    for (qsizetype i = 0; i < codes.size(); ++i)
        attempt(QString("code %1").arg(i + 1), [&] { addCode(listing, codes[i].toObject()); });
    addSettings(listing.settings);
}

void CatalogFile::attempt(const QString& what, const std::function<void()>& read)
{
    try {
        read();
    } catch (const std::runtime_error& error) {
        m_problems.append(QString("%1/%2: skipped %3: %4").arg(m_folder, fileName, what, error.what()));
    }
}

QJsonObject CatalogFile::readContents() const
{
    QFile file(m_folder + '/' + fileName);
    if (!file.exists())
        return {};
    require(file.open(QIODevice::ReadOnly), "the file can't be opened");
    QJsonParseError error;
    const auto document = QJsonDocument::fromJson(file.readAll(), &error);
    require(document.isObject(), QString("no JSON object (at byte %1)").arg(error.offset));
    return document.object();
}

QString CatalogFile::pathOf(const QJsonValue& name) const
{
    const QString path = confinedPath(name.toString(), m_folder);
    require(!path.isEmpty(), '"' + name.toString() + "\" is not a file in the catalogue's folder");
    return path;
}

Title CatalogFile::readTitle(const QJsonObject& entry, const QMap<QString, Title>& files) const
{
    Title title;
    if (entry.contains("file")) {
        title = files.value(pathOf(entry["file"]));
        require(!title.path.isEmpty(), "its file is no readable EPUB or PDF");
    }
    if (entry.contains("cover")) {
        title.coverPath = pathOf(entry["cover"]);
        title.coverStamp = QString::number(QFileInfo(title.coverPath).lastModified().toMSecsSinceEpoch(), 16);
    }
    readMetadata(entry, title);
    readTerms(entry, title);
    return title;
}

void CatalogFile::attachQuestions(const QJsonValue& questions, Title& title)
{
    if (questions.isBool())
        title.allowsQuestions = questions.toBool();
    else if (!questions.isUndefined())
        attempt("the questions of " + title.id, [&] { title.questionsPath = pathOf(questions); });
}

void CatalogFile::addTitles(Listing& listing, const QMap<QString, Title>& files)
{
    const QJsonArray entries = m_contents->value("titles").toArray();
    QSet<QString> namedFiles;
    QSet<QString> ids;
    for (qsizetype i = 0; i < entries.size(); ++i) {
        const QJsonObject entry = entries[i].toObject();
        // A slip in an entry must not hand a restricted title to everyone.
        namedFiles.insert(confinedPath(entry["file"].toString(), m_folder));
        attempt(QString("title %1").arg(i + 1), [&] {
            Title title = readTitle(entry, files);
            attachQuestions(entry["questions"], title);
            require(!ids.contains(title.id), "its id is already taken");
            ids.insert(title.id);
            listing.titles.insert(title.id, title);
        });
    }
    for (const Title& file : files) {
        if (file.path.startsWith(m_folder + '/') && !namedFiles.contains(file.path) && !ids.contains(file.id))
            listing.titles.insert(file.id, file);
    }
}

void CatalogFile::addSettings(CatalogSettings& settings)
{
    const QJsonObject contents = m_contents.value_or(QJsonObject());
    settings.supportEmail = contents["supportEmail"].toString(settings.supportEmail);
    settings.practiceQuestions = contents["practiceQuestions"].toBool(settings.practiceQuestions);
    attempt("explore", [&] {
        int limit = settings.borrowLimit;
        read(contents["explore"].toObject(), "borrowLimit", limit);
        settings.borrowLimit = limit;
    });
    if (contents.contains("instructor"))
        attempt("instructor",
                [&] { settings.instructor = readInstructor(contents["instructor"].toObject()); });
    if (!contents.contains("release"))
        return;
    attempt("release", [&] {
        const QJsonObject entry = contents["release"].toObject();
        Release release{.path = entry.contains("file") ? pathOf(entry["file"]) : QString()};
        read(entry, "version", release.version);
        read(entry, "notes", release.notes);
        require(!QVersionNumber::fromString(release.version).isNull(), "version must be like 1.2.0");
        settings.release = release;
    });
}

} // namespace publisher

#include "publisher/practice/QuestionBank.h"

#include "formats/Chapter.h"
#include "formats/Decoder.h"
#include "formats/Epub.h"
#include "formats/Href.h"
#include "platform/StableSort.h"
#include "publisher/Refusal.h"
#include "publisher/catalog/Requirements.h"
#include "publisher/catalog/Title.h"

#include <QCryptographicHash>
#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>
#include <QRegularExpression>

namespace publisher {
namespace {

constexpr qint64 largestFile = 16 << 20;
constexpr qsizetype mostQuestions = 50;
constexpr qsizetype mostChoices = 12;

/// Finds the places that sets name, reading each chapter at most once.
class Anchors
{
public:
    explicit Anchors(const Title& title) : m_publication(formats::Publication::open(title.path)) {}

    formats::Cfi placeOf(const QJsonObject& set)
    {
        if (const auto* epub = dynamic_cast<const formats::Epub*>(m_publication.get()))
            return elementAt(*epub, set["at"].toString());
        const int page = set["page"].toInt();
        require(page >= 1 && page <= m_publication->sectionCount(), "page must be one of the title's");
        return formats::Cfi::inPdf(page - 1);
    }

private:
    formats::Cfi elementAt(const formats::Epub& epub, const QString& reference)
    {
        const auto href = formats::Href::resolve(epub.package().path, reference);
        const auto chapter = href ? epub.spineIndexOf(href->path) : std::nullopt;
        require(chapter.has_value(), "at must name one of the title's chapters");
        if (href->fragment.isEmpty())
            return formats::Cfi(*chapter);
        if (!m_ids.contains(*chapter))
            m_ids.insert(*chapter, epub.chapter(*chapter).anchors().ids);
        require(m_ids[*chapter].contains(href->fragment), "there is no " + reference);
        return m_ids[*chapter].value(href->fragment);
    }

    std::shared_ptr<formats::Publication> m_publication;
    QHash<int, QHash<QString, formats::Cfi>> m_ids;
};

QString textOf(const QJsonObject& entry, const QString& key)
{
    QString text = entry[key].toString();
    require(!text.isEmpty(), key + " is missing");
    return text;
}

Question readQuestion(const QJsonObject& entry)
{
    const QJsonValue answer = entry["answer"];
    Question question{.text = textOf(entry, "text"),
                      .takesSeveral = answer.isArray(),
                      .explanation = textOf(entry, "explanation")};
    read(entry, "choices", question.choices);
    const qsizetype count = question.choices.size();
    require(count >= 2 && count <= mostChoices, QString("a question needs 2 to %1 choices").arg(mostChoices));

    for (const QJsonValue number : question.takesSeveral ? answer.toArray() : QJsonArray{answer}) {
        const int choice = number.toInt() - 1;
        require(choice >= 0 && choice < count && !question.answer.contains(choice),
                "answer must count the choices from 1");
        question.answer.append(choice);
    }
    require(!question.answer.isEmpty(), "answer is missing");
    std::ranges::sort(question.answer);
    return question;
}

QuestionSet readSet(const QJsonObject& entry, Anchors& anchors)
{
    static const QRegularExpression safeId(R"(\A[A-Za-z0-9][A-Za-z0-9._-]{0,63}\z)");
    const QString kind = entry["kind"].toString("formative");
    require(kind == "formative" || kind == "summative", "kind must be formative or summative");
    QuestionSet set{.id = textOf(entry, "id"),
                    .title = textOf(entry, "title"),
                    .isSummative = kind == "summative",
                    .place = anchors.placeOf(entry)};
    require(set.id.contains(safeId), "id must be at most 64 letters, digits, '-', '_' and '.'");

    QJsonArray meaning;
    for (const QJsonValue question : entry["questions"].toArray()) {
        set.questions.append(readQuestion(question.toObject()));
        meaning.append(QJsonArray{question["text"], question["choices"], question["answer"]});
    }
    require(!meaning.isEmpty() && meaning.size() <= mostQuestions,
            QString("a set needs 1 to %1 questions").arg(mostQuestions));
    set.fingerprint =
        QCryptographicHash::hash(QJsonDocument(meaning).toJson(), QCryptographicHash::Sha256).toHex();
    return set;
}

QJsonArray entriesOf(const QString& path)
{
    QFile file(path);
    require(file.open(QIODevice::ReadOnly) && file.size() <= largestFile,
            "it can't be opened, or is too large");
    const QJsonValue sets = QJsonDocument::fromJson(file.readAll()).object().value("sets");
    require(sets.isArray(), "it is no JSON object with a list of sets");
    return sets.toArray();
}

} // namespace

QuestionBank QuestionBank::read(const Title& title)
{
    const auto attempt = [&](const QString& what, const auto& work) {
        try {
            work();
        } catch (const formats::DecoderUnavailable&) {
            throw Refusal(Refusal::Unavailable, tr("The questions are not available just now."));
        } catch (const std::runtime_error& error) {
            qCWarning(serviceLog).noquote()
                << QString("%1: skipped %2: %3").arg(title.questionsPath, what, error.what());
        }
    };

    QuestionBank bank{.modified = QFileInfo(title.questionsPath).lastModified()};
    QJsonArray entries;
    std::optional<Anchors> anchors;
    attempt("the file", [&] {
        entries = entriesOf(title.questionsPath);
        anchors.emplace(title);
    });
    QSet<QString> ids;
    for (qsizetype i = 0; anchors && i < entries.size(); ++i) {
        attempt(QString("set %1").arg(i + 1), [&] {
            const QuestionSet set = readSet(entries.at(i).toObject(), *anchors);
            require(!ids.contains(set.id), "its id is already taken");
            ids.insert(set.id);
            bank.sets.append(set);
        });
    }

    stableSort(bank.sets, [](const QuestionSet& a, const QuestionSet& b) { return a.place < b.place; });
    for (qsizetype i = 0; i < bank.sets.size(); ++i)
        bank.indexes.insert(bank.sets.at(i).id, i);
    return bank;
}

const QuestionSet* QuestionBank::find(const QString& id) const
{
    const auto index = indexes.find(id);
    return index == indexes.end() ? nullptr : &sets[*index];
}

} // namespace publisher

/*
 * Turns a title's JSON file of practice questions into a bank that is sorted by place and indexed
 * by id. Each entry passes through one Reader, which checks its head, then its questions, and then
 * derives the field names and the fingerprint. An entry that fails is replaced by the one with the
 * same id among the last entries, so a mistake in one set leaves the others alone. The Reader
 * remembers the ids taken and the anchors of chapters between sets, so one Reader has to serve the
 * whole bank.
 */
#include "publisher/practice/QuestionBank.h"

#include "formats/Chapter.h"
#include "formats/Decoder.h"
#include "formats/Epub.h"
#include "formats/Href.h"
#include "platform/StableSort.h"
#include "publisher/catalog/JsonFile.h"
#include "publisher/catalog/Requirements.h"
#include "publisher/catalog/Title.h"

#include <QCryptographicHash>
#include <QFileInfo>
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
    // Opens the title's own file once, and placeOf then uses it for all the sets of a bank.
    explicit Anchors(const Title& title) : m_publication(formats::Publication::open(title.path)) {}

    formats::Cfi placeOf(const QJsonObject& set)
    {
        // An EPUB is addressed by "at", anything else by "page". Pages count from 1 in the file
        // and from 0 in a Cfi, so page 1 becomes 0. A missing page reads as 0 and is refused.
        if (const auto* epub = dynamic_cast<const formats::Epub*>(m_publication.get()))
            return elementAt(*epub, set["at"].toString());
        const int page = set["page"].toInt();
        require(page >= 1 && page <= m_publication->sectionCount(), "page must be one of the title's");
        return formats::Cfi::inPdf(page - 1);
    }

private:
    formats::Cfi elementAt(const formats::Epub& epub, const QString& reference)
    {
        // The reference is relative to the package file. One that can't be resolved ends up
        // without a chapter and gets the same complaint as one that names no chapter.
        const auto href = formats::Href::resolve(epub.package().path, reference);
        const auto chapter = href ? epub.spineIndexOf(href->path) : std::nullopt;
        require(chapter.has_value(), "at must name one of the title's chapters");
        if (href->fragment.isEmpty())
            return formats::Cfi(*chapter);
        // Sets often share a chapter, so its ids are kept. A chapter without ids is kept too, as
        // an empty hash, and isn't read again.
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
    // The form of the answer decides the kind of question: 2 allows one choice, while [2] allows
    // several although one is right.
    const QJsonValue answer = entry["answer"];
    Question question{.text = textOf(entry, "text"),
                      .takesSeveral = answer.isArray(),
                      .explanation = textOf(entry, "explanation")};
    read(entry, "choices", question.choices);
    const qsizetype count = question.choices.size();
    require(count >= 2 && count <= mostChoices, QString("a question needs 2 to %1 choices").arg(mostChoices));

    // The file counts choices from 1 and the program from 0: with four choices, 4 becomes 3, and 5
    // is refused. Whatever is no whole number reads as 0, becomes -1 and is refused too, as is a
    // choice given twice.
    for (const QJsonValue number : question.takesSeveral ? answer.toArray() : QJsonArray{answer}) {
        const int choice = number.toInt() - 1;
        require(choice >= 0 && choice < count && !question.answer.contains(choice),
                "answer must count the choices from 1");
        question.answer.append(choice);
    }
    // Reached without an answer just for an empty list; a missing answer has already been refused
    // in the loop as -1.
    require(!question.answer.isEmpty(), "answer is missing");
    // Choices are in ascending order by definition, but the file may list them in any: [3, 1]
    // becomes 0, 2.
    std::ranges::sort(question.answer);
    return question;
}

QString hashOf(const QJsonArray& contents)
{
    return QCryptographicHash::hash(QJsonDocument(contents).toJson(), QCryptographicHash::Sha256).toHex();
}

void nameFields(QList<Question>& questions)
{
    constexpr int nameLength = 12;
    QSet<QString> names;
    for (Question& question : questions) {
        // The answer must stay out of this hash, since the name goes into the form. The
        // explanation is left out as well, so rewording it keeps the name.
        const QJsonArray visible{question.text, QJsonArray::fromStringList(question.choices),
                                 question.takesSeveral};
        question.field = 'q' + hashOf(visible).left(nameLength);
        // Names must differ within a set. Three equal questions get the names q…, q…q and q…qq. As
        // q is no hexadecimal digit, a lengthened name can't equal that of another hash.
        while (names.contains(question.field)) // the same question once more
            question.field += 'q';
        names.insert(question.field);
    }
}

class Reader
{
public:
    explicit Reader(const Title& title) : m_anchors(title) {}

    /// Notes every mistake in `file`. None when there is one.
    std::optional<QuestionSet> readSet(JsonFile& file, const QJsonObject& entry, qsizetype index)
    {
        const QString name = QString("set %1 (%2)").arg(index + 1).arg(entry["id"].toString());
        const QString place = QString("sets/%1").arg(index);
        QuestionSet set;
        // When the head fails, the set stays blank but its questions are still read, so that one
        // reading finds the mistakes in both.
        bool isSound = file.attempt(name, place, [&] { set = readHead(entry); });
        const QJsonArray questions = entry["questions"].toArray();
        QJsonArray meaning;
        for (qsizetype i = 0; i < questions.size(); ++i) {
            const QJsonObject question = questions[i].toObject();
            // &= doesn't short-circuit, so the questions after a bad one are checked as well.
            isSound &= file.attempt(QString("question %1 of %2").arg(i + 1).arg(name),
                                    QString("%1/questions/%2").arg(place).arg(i),
                                    [&] { set.questions.append(readQuestion(question)); });
            // Taken from the JSON as written, in the order of the questions. Titles and
            // explanations aren't part of it, so correcting them leaves old attempts valid, while
            // reordering questions or choices doesn't.
            meaning.append(QJsonArray{question["text"], question["choices"], question["answer"]});
        }
        if (!isSound)
            return std::nullopt;
        // An id is taken only once its set is sound. Otherwise the earlier version of a failed
        // set, which has the same id, would be refused as a duplicate.
        m_ids.insert(set.id);
        nameFields(set.questions);
        set.fingerprint = hashOf(meaning);
        return set;
    }

private:
    QuestionSet readHead(const QJsonObject& entry)
    {
        static const QRegularExpression safeId(R"(\A[A-Za-z0-9][A-Za-z0-9._-]{0,63}\z)");
        // A kind that is missing or isn't a string counts as formative.
        const QString kind = entry["kind"].toString("formative");
        require(kind == "formative" || kind == "summative", "kind must be formative or summative");
        QuestionSet set{.id = textOf(entry, "id"),
                        .title = textOf(entry, "title"),
                        .isSummative = kind == "summative",
                        .place = m_anchors.placeOf(entry)};
        require(set.id.contains(safeId), "id must be at most 64 letters, digits, '-', '_' and '.'");
        require(!m_ids.contains(set.id), "its id is already taken");
        const qsizetype count = entry["questions"].toArray().size();
        require(count >= 1 && count <= mostQuestions,
                QString("a set needs 1 to %1 questions").arg(mostQuestions));
        return set;
    }

    Anchors m_anchors;
    QSet<QString> m_ids;
};

// Gives an empty object when no entry has the id. Reading that fails for want of an id, so the
// caller needs no case of its own.
QJsonObject entryWithId(const QJsonArray& entries, const QJsonValue& id)
{
    const auto found =
        std::ranges::find_if(entries, [&](const QJsonValue& entry) { return entry["id"] == id; });
    return found == entries.end() ? QJsonObject() : found->toObject();
}

} // namespace

QuestionBank QuestionBank::read(const Title& title, const QJsonArray& lastEntries)
{
    Reader reader(title);
    JsonFile file(title.questionsPath, largestFile);
    // Takes the mistakes found in earlier entries. They are not copied to the bank, which reports
    // those of the current file alone.
    JsonFile lastFile(title.questionsPath, QJsonObject());
    const bool isThere = file.contents() && !file.isMissing();
    const bool hasSets = isThere && file.attempt("the file", {}, [&] {
        require(file.contents()->value("sets").isArray(), "it must have a list of sets");
    });
    // Without a readable list of sets, all of the last entries stand in for the file.
    const QJsonArray entries = hasSets ? file.listOf("sets") : lastEntries;

    QuestionBank bank{.modified = QFileInfo(title.questionsPath).lastModified()};
    for (qsizetype i = 0; i < entries.size(); ++i) {
        QJsonObject entry = entries[i].toObject();
        std::optional<QuestionSet> set = reader.readSet(hasSets ? file : lastFile, entry, i);
        if (!set) {
            // An earlier entry is checked in full again, since the title may have changed and lost
            // the place it names. If a set failed because its id was taken, its earlier version
            // fails likewise and is dropped.
            entry = entryWithId(lastEntries, entry["id"]);
            set = reader.readSet(lastFile, entry, i);
        }
        if (set) {
            bank.sets.append(*set);
            bank.entries.append(entry);
        }
    }
    bank.mistakes = file.mistakes();

    // Being stable, the sort keeps sets at the same place in the order of the file. The entries
    // aren't sorted, so sets[i] and entries[i] need not belong together.
    stableSort(bank.sets, [](const QuestionSet& a, const QuestionSet& b) { return a.place < b.place; });
    // Must follow the sort, as the indexes are positions in the sorted list.
    for (qsizetype i = 0; i < bank.sets.size(); ++i)
        bank.indexes.insert(bank.sets.at(i).id, i);
    return bank;
}

// The pointer leads into the bank's own list, so the caller must keep the bank for as long as it
// uses the set. Null for an unknown id.
const QuestionSet* QuestionBank::find(const QString& id) const
{
    const auto index = indexes.find(id);
    return index == indexes.end() ? nullptr : &sets[*index];
}

} // namespace publisher

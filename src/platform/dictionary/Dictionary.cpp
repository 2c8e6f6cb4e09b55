#include "platform/dictionary/Dictionary.h"

#include "platform/StableSort.h"
#include "platform/dictionary/MappedLines.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

using PartOfSpeech = Dictionary::PartOfSpeech;

/// An inflection's ending, and what the base form has in its place.
struct Suffix
{
    QByteArray inflected;
    QByteArray base;
};

struct WordClass
{
    PartOfSpeech partOfSpeech;
    QString fileName;
    QList<Suffix> suffixes;
};

const QList<WordClass>& wordClasses()
{
    static const QList<WordClass> classes{
        {PartOfSpeech::Noun,
         "noun",
         {{"s", ""},
          {"ses", "s"},
          {"xes", "x"},
          {"zes", "z"},
          {"ches", "ch"},
          {"shes", "sh"},
          {"men", "man"},
          {"ies", "y"}}},
        {PartOfSpeech::Verb,
         "verb",
         {{"s", ""}, {"ies", "y"}, {"es", ""}, {"ed", "e"}, {"ed", ""}, {"ing", "e"}, {"ing", ""}}},
        {PartOfSpeech::Adjective, "adj", {{"er", "e"}, {"est", "e"}, {"er", ""}, {"est", ""}}},
        {PartOfSpeech::Adverb, "adv", {}}};
    return classes;
}

struct Found
{
    Dictionary::Entry entry;
    /// None of its meanings turned up in WordNet's sample of texts.
    bool isRare;
};

} // namespace

/// The three files of one word class.
class Dictionary::WordFiles
{
public:
    WordFiles(const QString& folder, const WordClass& wordClass)
        : m_class(wordClass), m_index(folder + "/index." + wordClass.fileName),
          m_data(folder + "/data." + wordClass.fileName),
          m_exceptions(folder + '/' + wordClass.fileName + ".exc")
    {}

    /// The word itself and what it may be an inflection of: "glasses" and "glass".
    QByteArrayList formsOf(const QByteArray& word) const
    {
        QByteArrayList bases = m_exceptions.fieldsAfter(word);
        if (bases.isEmpty())
            bases = regularBaseOf(word);

        QByteArrayList forms{word};
        for (const QByteArray& base : std::as_const(bases)) {
            if (!forms.contains(base))
                forms.append(base);
        }
        return forms;
    }

    bool has(const QByteArray& form) const { return !m_index.fieldsAfter(form).isEmpty(); }

    /// An index line holds the class, the number of meanings and a list of pointers, and ends with the number
    /// of attested meanings and each meaning's place in the data file.
    std::optional<Found> find(const QByteArray& form) const
    {
        const QByteArrayList fields = m_index.fieldsAfter(form);
        const int count = fields.value(1).toInt();
        if (count <= 0 || count >= fields.size())
            return std::nullopt;

        Found found{{spelledOut(form), m_class.partOfSpeech, {}}, fields[fields.size() - count - 1] == "0"};
        for (const QByteArray& offset : fields.last(count))
            addMeaning(found.entry, m_data.lineAt(offset.toUInt()));
        return found.entry.meanings.isEmpty() ? std::nullopt : std::optional(found);
    }

private:
    QByteArrayList regularBaseOf(const QByteArray& word) const
    {
        if (word.size() <= 2 || word.endsWith("ss"))
            return {};
        for (const auto& [inflected, base] : m_class.suffixes) {
            if (!word.endsWith(inflected))
                continue;
            if (const QByteArray form = word.chopped(inflected.size()) + base; has(form))
                return {form};
        }
        return {};
    }

    /// "ready_to_hand(p)" is "ready to hand".
    static QString spelledOut(const QByteArray& form)
    {
        return QString::fromUtf8(form).section('(', 0, 0).replace('_', ' ');
    }

    /// The fourth field counts, in hexadecimal, the words of this meaning; they follow, each with a number.
    /// After a bar come the definition and, in quotes, the examples.
    static void addMeaning(Dictionary::Entry& entry, const QByteArray& line)
    {
        const qsizetype bar = line.indexOf('|');
        if (bar < 0)
            return;
        Dictionary::Meaning meaning;

        const QByteArrayList fields = line.first(bar).split(' ');
        const int wordCount = fields.value(3).toInt(nullptr, 16);
        for (int i = 0; i < wordCount && 4 + 2 * i < fields.size(); ++i) {
            const QString word = spelledOut(fields[4 + 2 * i]);
            if (word.compare(entry.word, Qt::CaseInsensitive) != 0)
                meaning.synonyms.append(word);
            else if (entry.meanings.isEmpty())
                entry.word = word; // the index knows no capitals
        }

        static const QRegularExpression startOfExamples(R"([;:]\s*")");
        static const QRegularExpression example(R"re("([^"]+)")re");
        const QString gloss = QString::fromUtf8(line.sliced(bar + 1)).trimmed();
        meaning.definition = gloss.left(gloss.indexOf(startOfExamples));
        for (const QRegularExpressionMatch& match : example.globalMatch(gloss, meaning.definition.size()))
            meaning.examples.append(match.captured(1));
        entry.meanings.append(meaning);
    }

    const WordClass& m_class;
    const MappedLines m_index;
    const MappedLines m_data;
    const MappedLines m_exceptions;
};

namespace {

/// The files are in lower case and have no accents, ligatures or typographer's marks.
QStringList spellingsOf(const QString& word)
{
    static const QRegularExpression unwritten(R"([\p{Mn}\p{Cf}])");
    static const QRegularExpression punctuation(R"(^\p{P}+|\p{P}+$)");
    static const QRegularExpression possessive("'s$");

    QString written = word.simplified().normalized(QString::NormalizationForm_KD).toLower();
    written.remove(unwritten).replace(u'’', '\'').replace(u'‐', '-').replace(' ', '_');
    const QString bare = QString(written).remove(punctuation);
    return {bare, bare + '.', QString(bare).remove(possessive), QString(bare).remove('-'),
            QString(bare).replace('-', '_')};
}

} // namespace

Dictionary::Dictionary() : Dictionary(WORDNET_FOLDER) {}

Dictionary::Dictionary(const QString& folder) : m_folder(folder)
{
    auto classes = std::make_shared<std::deque<WordFiles>>();
    for (const WordClass& wordClass : wordClasses())
        classes->emplace_back(folder, wordClass);
    m_classes = std::move(classes);
}

bool Dictionary::isInstalled() const
{
    return QFile::exists(m_folder + "/index.noun");
}

QList<Dictionary::Entry> Dictionary::lookUp(const QString& word) const
{
    QList<Found> found;
    for (const QString& spelling : spellingsOf(word)) {
        for (const WordFiles& files : *m_classes) {
            for (const QByteArray& form : files.formsOf(spelling.toUtf8())) {
                if (const auto one = files.find(form))
                    found.append(*one);
            }
        }
        if (!found.isEmpty())
            break;
    }
    stableSort(found, {}, &Found::isRare); // "was" is "be" before it is the plural of "WA"

    QList<Entry> entries;
    for (const Found& one : std::as_const(found))
        entries.append(one.entry);
    return entries;
}

bool Dictionary::knows(const QString& word) const
{
    const QStringList spellings = spellingsOf(word);
    return std::ranges::any_of(*m_classes, [&](const WordFiles& files) {
        return std::ranges::any_of(spellings, [&](const QString& spelling) {
            const QByteArrayList forms = files.formsOf(spelling.toUtf8());
            return std::ranges::any_of(forms, [&](const QByteArray& form) { return files.has(form); });
        });
    });
}

/*
 * Looks up words in the default dictionary and in small files written for the purpose. The first
 * two cases read the folder that Dictionary() uses by itself, so they need a real dictionary
 * there. The others fill a temporary folder, where they can leave files out, damage them or
 * arrange lines to suit MappedLines.
 */
#include "platform/dictionary/Dictionary.h"

#include "platform/dictionary/MappedLines.h"

#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace {

// ASSERT_TRUE leaves the function with a bare return, so this has to return void. The file closes
// on return and is complete for whoever opens it next.
void write(const QString& path, const QByteArray& text)
{
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(text);
}

TEST(DictionaryTest, FindsWordsAsTheyStandInRunningText)
{
    // The neighbours hoping and hopping show that a doubled consonant decides between hope and
    // hop. Marks around or inside a word are dropped, but e.g. keeps its dots because it is listed
    // that way.
    const std::pair<QString, QString> cases[] = {{"mice", "mouse"},
                                                 {"mitochondria", "mitochondrion"},
                                                 {"Cells,", "cell"},
                                                 {"“ponies”\n", "pony"},
                                                 {"boxes", "box"},
                                                 {"leaves", "leaf"},
                                                 {"hoping", "hope"},
                                                 {"hopping", "hop"},
                                                 {"was", "be"},
                                                 {"widest", "wide"},
                                                 {"cell’s", "cell"},
                                                 {"ﬁbre", "fibre"},
                                                 {"photo\u00ADsynthesis", "photosynthesis"},
                                                 {"café", "cafe"},
                                                 {"dna", "DNA"},
                                                 {"e.g.", "e.g."},
                                                 {"chloro-plast", "chloroplast"},
                                                 {"zyrian", "Zyrian"},
                                                 {"qwzx", {}},
                                                 {"—", {}},
                                                 {"", {}},
                                                 {"細胞", {}}};
    // value(0) of an empty list is a default entry with an empty word, so {} in the table means
    // that nothing was found.
    for (const auto& [word, base] : cases)
        EXPECT_EQ(Dictionary().lookUp(word).value(0).word, base) << word.toStdString();
}

TEST(DictionaryTest, PartsAMeaningIntoDefinitionExamplesAndSynonyms)
{
    const Dictionary::Entry handy = Dictionary().lookUp("handy").value(0);
    EXPECT_EQ(handy.partOfSpeech, Dictionary::PartOfSpeech::Adjective);
    ASSERT_EQ(handy.meanings.size(), 3);
    EXPECT_EQ(handy.meanings[0].definition, "easy to reach");
    EXPECT_EQ(handy.meanings[0].examples.size(), 1);
    // Only other words count as synonyms; handy itself is not in the list.
    EXPECT_EQ(handy.meanings[0].synonyms, QStringList{"ready to hand"});
}

TEST(DictionaryTest, MissingOrDamagedFilesKnowNoWords)
{
    const QTemporaryDir folder;
    const Dictionary missing(folder.path());
    EXPECT_FALSE(missing.isInstalled());
    EXPECT_TRUE(missing.lookUp("cell").isEmpty());

    // Each line is broken differently: cell ends before the places of its meanings, cut has
    // nothing after the word, and tide points far beyond the five bytes of data.noun.
    write(folder.filePath("index.noun"), "cell n 99 0\ncut\ntide n 1 0 1 1 99999999");
    write(folder.filePath("data.noun"), "short");
    const Dictionary damaged(folder.path());
    for (const char* word : {"cell", "cut", "tide"})
        EXPECT_TRUE(damaged.lookUp(word).isEmpty()) << word;
}

TEST(MappedLinesTest, FindsTheFirstTheLastAndRepeatedKeys)
{
    const QTemporaryDir folder;
    // Keys are in sorted order, with the indented notice first. Both ab lines count as one answer,
    // 2 3 4, with no empty fields from the extra spaces, and the last line has no line break.
    write(folder.filePath("list"), "  a notice\na 1\nab 2 3  \nab 4\nabc 5\nz 6");
    const MappedLines lines(folder.filePath("list"));
    // The empty key must not match the indented notice. The missing keys b and zz would stand
    // between two lines and after the last one.
    const std::pair<QByteArray, QByteArray> cases[] = {{"a", "1"}, {"ab", "2 3 4"}, {"abc", "5"}, {"z", "6"},
                                                       {"", ""},   {"b", ""},       {"zz", ""}};
    for (const auto& [key, fields] : cases)
        EXPECT_EQ(lines.fieldsAfter(key).join(' '), fields) << key.constData();
}

} // namespace

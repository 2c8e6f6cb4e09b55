#include "praxion/speech/Recording.h"

#include "fixtures/PdfBuilder.h"
#include "formats/Pdf.h"
#include "formats/text/SectionTextBuilder.h"

#include <QTemporaryDir>
#include <gmock/gmock.h>

namespace {

formats::SectionText paragraph(const QString& text)
{
    formats::SectionTextBuilder builder(0);
    builder.startBlock({.language = "en"});
    builder.append(text, formats::Cfi::inPdf(0));
    return builder.finish();
}

/// A second of sound at a sample to the millisecond, and then the sentence's pause.
Recording recordingOf(const QString& text, const QList<voices::Speech::Mark>& marks)
{
    const auto section = std::make_shared<SpokenSection>(paragraph(text), LXBookSpeechFilterOptions());
    return {1, {section}, {1000, QList<qint16>(1000, 5000), marks}};
}

TEST(Recording, AVoicesMarksAreFittedToOurWords)
{
    const Recording recording =
        recordingOf("Dr. Li of the 1999 era", {{0, 30}, {4, 100}, {7, 200}, {14, 340}, {16, 500}, {19, 800}});
    EXPECT_THAT(recording.wordStarts, testing::ElementsAre(0, 100, 200, 260, 340, 800));
}

TEST(SpokenSection, AWordThatIsBrokenOverAPagesEndIsSaidOnceAndWhole)
{
    const QTemporaryDir folder;
    PdfBuilder builder;
    builder.page("7", "Waves are es-\n7")
        .page("8", "pecially large.\n8")
        .page("9", "So are tides.\n9")
        .page("10", "Both are wet.\n10");
    const formats::Pdf pdf(builder.write(folder.filePath("waves.pdf")));
    EXPECT_EQ(SpokenSection(pdf.readText(0), {}).utterances.last().text, "Waves are especially");
    EXPECT_EQ(SpokenSection(pdf.readText(1), {}).utterances.first().text, " large.");
}

TEST(SpokenSection, AnAbbreviationDoesNotEndASentence)
{
    const auto sentences = [](const QString& text) {
        return SpokenSection(paragraph(text), {}).utterances.size();
    };
    for (const char* text : {"Ask Dr. Li.", "Ada Li, Ph.D. Oxford, spoke.", "The U.S. Senate met.",
                             "He read J. R. R. Li.", "See Li et al. Nature has it."})
        EXPECT_EQ(sentences(text), 1) << text;
    EXPECT_EQ(sentences("Ask Li. Ada knows."), 2);
}

TEST(SpokenSection, APowerIsSaidAsOneButANotesNumberIsNot)
{
    for (const auto& [text, said] : {std::pair("So S⁻¹AS is", "So S to the power −1 AS is"),
                                     {"10¹⁴ stars", "10 to the power 14  stars"},
                                     {"x² and word¹⁴", "x² and word¹⁴"}})
        EXPECT_EQ(SpokenSection(paragraph(text), {}).utterances.first().text, said);
}

TEST(Recording, AfterAPauseItGoesOnWithAWholeWord)
{
    Recording recording = recordingOf("So extraordinary", {{0, 0}, {3, 200}});
    for (const auto [paused, resumed] :
         {std::pair{60, 0}, {120, 200}, {700, 200}, {900, 1000}, {1200, 1200}}) {
        recording.clip.start = paused;
        recording.startBetweenWords();
        EXPECT_EQ(recording.clip.start, resumed) << paused;
    }
}

} // namespace

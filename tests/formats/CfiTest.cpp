/*
 * Checks how places in a book and ranges between them are read, written and ordered. The many
 * spellings of a place come down to one text, which matters because places are compared and stored
 * as such. The first argument of Cfi counts chapters from 0, and elements have even steps, so
 * chapter 1 is written /6/4.
 */
#include "formats/Cfi.h"
#include "formats/support/StrictDom.h"

using formats::Cfi;
using formats::CfiRange;

TEST(Cfi, EverySpellingOfAPlaceHasOneText)
{
    const std::pair<QString, QString> cases[] = {
        {"epubcfi(/6/4[ch^]1]!/4[body]/10/3:7[a^,b,c;s=b])", "epubcfi(/6/4!/4/10/3:7)"},
        {"#epubcfi(/6/4!/4/10/3)", "epubcfi(/6/4!/4/10/3:0)"},
        {"/6/4!/4/10:0", "epubcfi(/6/4!/4/10)"},
        {"epubcfi(/6/4!/4/10~2.5@10:20)", "epubcfi(/6/4!/4/10)"},
        {"epubcfi(/6/4!/4/10!/4/2)", "epubcfi(/6/4!/4/10)"},
        {"epubcfi(/6/4!/4/10,/1:2,/3:4)", "epubcfi(/6/4!/4/10/1:2)"},
        {"epubcfi(/6/4!)", "epubcfi(/6/4)"},
        {"epubcfi(/6/4!/4)", "epubcfi(/6/4)"},
        {"epubcfi(/6/4!/4/1:0)", "epubcfi(/6/4)"},
    };
    // A spelling that is refused becomes an empty Cfi, which fails the comparison instead of
    // ending the run.
    for (const auto& [spelling, canonical] : cases)
        EXPECT_EQ(Cfi::parse(spelling).value_or(Cfi()).toString(), canonical) << qPrintable(spelling);
    EXPECT_EQ(Cfi::inPdf(1, 17).toString(), "epubcfi(/6/4!/4/1:17)");
    EXPECT_EQ(Cfi::inPdf(1), Cfi(1));
}

TEST(Cfi, RefusesWhatIsNoCfi)
{
    for (const QString text :
         {"", "epubcfi()", "epubcfi(/6)", "epubcfi(/6/3!/4)", "epubcfi(/6/0)", "epubcfi(/6/4[open)",
          "epubcfi(/6/4!/4/1/2)", "epubcfi(/6/4!/4/1:)", "epubcfi(/6/4!/99999999999)", "epubcfi(/6/4!/4/-2)",
          "epubcfi(/6/4,/2)", "epubcfi(/6/4!/4');alert(1)"})
        EXPECT_FALSE(Cfi::parse(text)) << qPrintable(text);
}

TEST(Cfi, OrdersByNumberWithAnElementBeforeItsContent)
{
    // Written as text, 1:10 would come before 1:9 and /10 before /2. Comparing neighbours is
    // enough, as the order carries over.
    const QStringList ascending{"/6/2",          "/6/2!/4/2",   "/6/2!/4/2/1:9", "/6/2!/4/2/1:10",
                                "/6/2!/4/2/2/1", "/6/2!/4/2/3", "/6/2!/4/10",    "/6/10"};
    for (qsizetype i = 1; i < ascending.size(); ++i)
        EXPECT_LT(*Cfi::parse(ascending[i - 1]), *Cfi::parse(ascending[i]));
}

TEST(CfiRange, SharesItsParentAndSurvivesBeingWritten)
{
    // The shared parent stops one step early when an end is itself the parent: /4/2 and /4/2/1:9
    // share /4, so that the start keeps a step of its own.
    const std::pair<CfiRange, QString> cases[] = {
        {{Cfi(1, {4, 2, 1}, 3), Cfi(1, {4, 2, 1}, 9)}, "epubcfi(/6/4!/4/2,/1:3,/1:9)"},
        {{Cfi(1, {4, 2}), Cfi(1, {4, 2, 1}, 9)}, "epubcfi(/6/4!/4,/2,/2/1:9)"},
        {{Cfi::inPdf(0), Cfi::inPdf(1, 5)}, "epubcfi(/6,/2!/4/1:0,/4!/4/1:5)"},
    };
    for (const auto& [range, text] : cases) {
        EXPECT_EQ(range.toString(), text);
        EXPECT_EQ(CfiRange::parse(text), range);
    }
}

/*
 * Checks how the letters of a page become words: where a blank belongs, which letter an accent
 * goes to, and whether the hyphen at a line's end stays. The tests of blanks and accents set
 * letters on a Print at exact places, let joinAccents or joinSpacedWords change the page where
 * that is needed, and only then read it. Those of hyphens ask hyphenBetween and breaksWords
 * directly, build letters and lines by hand for readLines, or go through a whole page.
 */
#include "formats/support/Print.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/Wording.h"
#include "formats/pdf/letters/Accents.h"
#include "formats/pdf/letters/SpacedWords.h"

#include <gmock/gmock.h>

using namespace formats;

namespace {

TEST(PageLayout, KeepsTheNarrowBlanksWithinNumbers)
{
    Print page; // which Qt Pdf has no characters for
    // At 5 points a letter, the first words end at 130 and 300 ends at 146.35, so both gaps are
    // 1.35 and each has to give a blank. The last 12 is smaller and 4 points higher, which makes
    // it a power.
    page.at(100, 50, "for 12").at(131.35, 50, "300").at(147.7, 50, "000 people or 2").at(222.7, 46, "12", 7);
    EXPECT_EQ(read(page.end()), "for 12 300 000 people or 2¹²");
}

TEST(PageLayout, PutsTheAccentsOfFormulasOnWhatTheyStandOver)
{
    // The page comes by value, so joinAccents changes a copy.
    const auto readJoined = [](Print page) {
        joinAccents(page);
        return read(page.end());
    };
    // TeX draws those of its older fonts before their letters, or after the next.
    Print product;
    // The first accent comes before its letter. The second comes after βx but lies at 106, over β,
    // which reaches from 105 to 110: the place decides, not the order. The small i, 1.5 lower,
    // becomes an index.
    product.at(101, 50, "ˆ").at(100, 50, "θ").at(105, 50, "βx").at(106, 47.5, "ˆ").at(115, 51.5, "i", 7);
    EXPECT_EQ(readJoined(product), "θ̂β̂x_i");
    Print power;
    // The bar has the place and size of n, so it goes onto n within the power instead of becoming
    // a second sign there.
    power.at(100, 50, "e").at(105, 46, "n", 7).at(105, 46, "¯", 7);
    EXPECT_EQ(readJoined(power), "e^(n̄)");

    Print newer; // whose marks have no width
    newer.fonts = {"STIXMath"};
    newer.at(105, 50, "\u0302").at(100, 50, "θ").at(108, 50, "is");
    // The first letter added is the mark. It lies at 105, where θ ends, and without a width it has
    // to go to the letter that ends there.
    newer.letters[0].box.setWidth(0);
    EXPECT_EQ(readJoined(newer), "θ̂ is");
    Print web; // and where they have one, in the type of an index
    web.fonts = {""};
    // This mark is smaller and 4.5 points higher than θ, much like a power, but it has to be read
    // as an accent.
    web.at(100, 45.5, "\u0302", 8).at(100, 50, "θ").at(108, 50, "is");
    EXPECT_EQ(readJoined(web), "θ̂ is");
    Print vector;
    // The arrow comes in three pieces, 2 points apart. The last starts at 104, still over A, which
    // ends at 105, so they make one arrow on A and none on B.
    vector.at(100, 47, "\u20D7").at(102, 47, "\u20D7").at(104, 47, "\u20D7").at(100, 50, "AB");
    EXPECT_EQ(readJoined(vector), "A⃗B");

    Print signs;
    // A circle and the letter in it make one sign, whether the circle comes first, as with c, or
    // last, as with R.
    signs.at(100, 50, "◯").at(102, 50, "c").at(112, 50, "1986,").at(140, 50, "R").at(138, 50, "\u20DD");
    EXPECT_EQ(readJoined(signs), "© 1986, ®");

    Print below; // its letter, and right above the next line
    // The bar is 8 points below its own line and only 4 above the next, yet it has to go under o
    // and not over a.
    below.at(100, 50, "ho").at(105, 58, "¯").end().at(100, 62, "am");
    EXPECT_EQ(readJoined(below), "ho̱ am");
}

TEST(PageLayout, PutsAccentsThatAreDrawnByThemselvesOnTheLettersOfTheirWords)
{
    Print under, slanted, greek, stray, stacked, emphasised, ordinal, latvian, limits;
    // The first dot is 2.4 points lower than its line and at 105, where h starts, so it goes under
    // h. The last one is level with the words and stays a full stop.
    under.at(100, 50, "dh").at(105, 52.4, ".").end().at(110, 50, ", s").at(120, 52.4, ".").at(125, 50, " a.");
    // The bar starts 1.5 points before t does, below the end of i, but it belongs to t.
    slanted.at(100, 50, "it").at(103.5, 57, "¯");
    // A breathing before a capital goes onto it. The one that ends ἀλλ᾿ has only a blank behind it
    // and stays a sign of its own.
    greek.at(100, 50, "(῞Ομηρος) ἀλλ᾿ ᾿Οδυσσεύς");
    // An office program draws those that it raises or lowers after the rest.
    stray.at(100, 50, "tėvas p, ").at(106, 47.3, "\u0303").at(107, 50, " ").at(131, 52.9, "\u0323");
    // Both marks lie at the very place of o, one for below and one for above, and o has to keep
    // both.
    stacked.at(100, 50, "o").at(100, 50, "\u0323").at(100, 50, "\u0300").at(105, 50, "r");
    // Dots below Chinese characters only stress them and are no part of the words, so they drop
    // out.
    emphasised.at(100, 50, "之前").at(101.5, 53.5, ".").at(106.5, 53.5, ".");
    // This small comma, 2.5 points below k, becomes part of the letter. The one in limits, 6
    // points below its line, stands between two letters as small as itself and stays a comma.
    latvian.at(100, 50, "k").at(101, 52.5, ",", 7).at(105, 50, "is");
    // The bar lies 3 points below the raised letter and drops out, whereas a bar at the very
    // height of its letter, as over n in the test above, stays.
    ordinal.at(100, 50, "1").at(105, 46, "a", 7).at(105, 49, "¯", 7);
    limits.at(100, 50, "max").at(98, 56, "i", 7).at(101.5, 56, ",", 7).at(105, 56, "j", 7);
    for (const auto& [page, words] : {std::pair(&under, "dḥ, ṣ a."),
                                      {&slanted, "iṯ"},
                                      {&greek, "(Ὅμηρος) ἀλλ᾿ Ὀδυσσεύς"},
                                      {&stray, "tė̃vas p̣,"},
                                      {&stacked, "ọ̀r"},
                                      {&emphasised, "之前"},
                                      {&ordinal, "1^a"},
                                      {&latvian, "ķis"},
                                      {&limits, "max i,j"}}) {
        joinAccents(*page);
        EXPECT_EQ(read(page->end()), words);
    }
}

TEST(PageLayout, BelievesTheGapsBetweenLettersRatherThanTheBlanksOfTheText)
{
    Print page;
    // The first word ends at 120, so the 2.5 points before chunk make a blank that the text lacks.
    // In turn, sub ends at 182.5, just where jective starts, so the blank in the text between them
    // counts for nothing.
    page.at(100, 50, "Each")
        .at(122.5, 50, "chunk is sub")
        .at(182.5, 50, " ", 0)
        .at(182.5, 50, "jective")
        .end();
    EXPECT_EQ(read(page), "Each chunk is subjective");

    Print narrow;
    // The first word ends at 130, and the 1.2 points behind it are enough for a blank.
    narrow.at(100, 50, "worlds").at(131.2, 50, "because").end();
    EXPECT_EQ(read(narrow), "worlds because");

    Print tight;
    // The text has no blanks at all here. Steps of 1.3 points part the words, also beside
    // brackets, a full stop and a digit.
    for (double x = 100;
         const QString& word : {"of", "Tides", "(like", "ebb)", "or", "flow.", "On", "all", "7"}) {
        tight.at(x, 50, word);
        x += size / 2 * double(word.size()) + 1.3;
    }
    EXPECT_EQ(read(tight.end()), "of Tides (like ebb) or flow. On all 7");

    Print quoted;
    // Beside quotes even 0.6 points make a blank: from 115 to 115.6 before them, and from 145.6 to
    // 146.2 behind.
    quoted.at(100, 50, "are").at(115.6, 50, "“tied”").at(146.2, 50, "here").end();
    EXPECT_EQ(read(quoted), "are “tied” here");

    // One character stands for two letters, and the next one for nothing.
    Print shared;
    // The l now reaches from 105 to 117, where the next letters start, so no gap opens.
    shared.at(100, 50, "bl").letters.back().box.setWidth(12);
    // The character for nothing gets a copy of the box before it, as text and letters need an
    // entry each. Neither the character nor a blank may show in the word.
    shared.letters.push_back(shared.letters.back());
    shared.text += QChar(0x200B);
    shared.at(117, 50, "ck").end();
    EXPECT_EQ(read(shared), "blck");

    Print mark;
    // The raised letter has nothing before it whose power it could be, so it is read as a word,
    // with a blank behind it though the gap is only about half a point.
    mark.at(100, 46, "a", 7).at(104, 50, "University").end();
    EXPECT_EQ(read(mark), "a University");

    Print powers;
    // These small digits follow a letter without a gap and become its power and its index. AS
    // starts at 112, just where −1 ends, so no blank comes between.
    powers.at(100, 50, "S").at(105, 46, "−1", 7).at(112, 50, "AS and x").at(152, 53, "1", 7).end();
    EXPECT_EQ(read(powers), "S⁻¹AS and x₁");
}

TEST(PageLayout, ReadsWordsWholeWhoseLettersAreSetApart)
{
    // "_" is the space between two such letters, and "/" the end of a line.
    const struct
    {
        QString printed;
        // In points: spacing is the step for an underscore, blank that for a space, and where both
        // follow each other they add up, so T and O of PART ONE are 2.5 + 3 = 5.5 apart. A blank
        // may even be narrower than the spacing: with 2.5 against 3, the lone a before second
        // still has to stay a word.
        double spacing, blank;
        std::string words;
    } cases[] = {
        {"C_H_A_P_T_E_R", 2.5, 3, "CHAPTER"},
        {"P_A_R_T_ O_N_E", 2.5, 3, "PART ONE"},
        {"c_l_a_s_s T_a_s_k", 1.4, 6.4, "class Task"},
        {"c_l_a_s_s T_a_s_k", 1.4, 3.4, "class Task"},
        {"t_i_n_y, 8_5", 1, 2.2, "tiny, 85"},
        {"si apt falla con un error, usa \\_r_e_s_t_o_r_e_-_a_l_l y sigue", 1, 2.2,
         "si apt falla con un error, usa \\restore-all y sigue"},
        {"das ist s_e_h_r_ gut so, ja", 2.5, 2.5, "das ist sehr gut so, ja"},
        {"zwei W_ö_r_t_e_r_, die sie kennt", 2.5, 2.7, "zwei Wörter, die sie kennt"},
        {"mit Fa_h_r_l_ä_s_s_i_g_k_e_i_t_ und so", 1.2, 3, "mit Fahrlässigkeit und so"},
        {"now a s_e_c_o_n_d_ one", 3, 2.5, "now a second one"},
        // A short word goes by others, and so does each part of a broken one.
        {"ob d_u_ oder i_c_h_ das weiß/ist s_e_h_r_ gut", 2, 2.5, "ob du oder ich das weiß ist sehr gut"},
        {"eine i_n_-/d_i_v_i_d_u_e_l_l_e_ Art", 2, 2.5, "eine individuelle Art"},
        // These are lists of letters.
        {"A_B_C_D_E_F", 2.5, 3, "A B C D E F"},
        {"das ist s_e_h_r_ gut/und x z y w an der Wand", 2.5, 2.5,
         "das ist sehr gut und x z y w an der Wand"},
    };
    for (const auto& [printed, spacing, blank, words] : cases) {
        Print page;
        double x = 100, y = 50;
        for (const QChar letter : printed) {
            // The end of a line puts no blank into the text. The next letter starts again at 100,
            // 12 points lower.
            if (letter == u'/') {
                page.end();
                x = 100;
                y += 12;
            } else if (letter == u'_' || letter == u' ') {
                // Both signs put the same blank into the text, so only the width of the step tells
                // a gap within a word from one between words.
                page.at(x, y, " ");
                x += letter == u'_' ? spacing : blank;
            } else {
                page.at(x, y, letter);
                x += size / 2;
            }
        }
        // This changes the page itself, so it has to come before the page is read.
        joinSpacedWords(page.end());
        EXPECT_EQ(read(page), words);
    }
}

TEST(PageLayout, JoinsWhatALinesEndPartsWithoutABlank)
{
    const struct
    {
        const char *first, *second;
        // Tells whether the second line follows without a blank. What ends the first line stays
        // either way, hyphens and dashes too.
        bool isJoined;
    } cases[] = {
        {"the tables are all at www.tides.edu/", "harbours for whoever looks for them", true},
        {"the tables are all at https://www.", "tides.edu/harbours for all that look", true},
        {"the tables are all at https://www.", "Tide-tables.org/may for all that look", true},
        {"the tables for all ports are at (https:", "//tides.edu/) for whoever looks for", true},
        {"they are at www.tides.edu/the-high-", "water.html for whoever looks for them", true},
        {"H. Lind, Tides, 1998. doi:10.1016/s0167-9473(02)", "00366-3. All tables of the harbours", true},
        {"H. Lind, Tides, 1998, doi:10.1080/00031305.", "2000.10474549, all the tables", true},
        {"H. Lind, Tides and the moon, 1998, doi:", "10.1111/1467-9868.00187.", true},
        {"the tables are all at www.tides.edu.", "They tell when the water comes and goes", false},
        {"the water comes and goes with ebb /", "flood, which is twice a day, and so on", false},
        {"the harbour stayed closed from 1914\u2013", "1918, and the tables were forgotten", true},
        {"the water comes and goes with ebb \u2013", "and flood, which is twice a day, and so", false},
        {"nobody but the pilot had seen him come in--", "a boy of twelve--and he never told of it", true},
        {"the sails of those years were all black,-", "nobody knows why, and the oldest are grey", true},
        {"whoever sailed that year along the nor'-", "west coast saw no harbour that was open", true},
        {"the sails of those years were all black-", "and-white, and nobody knows who made them", true},
        {"nobody but the pilot had seen the stranger", "\u2014a boy of twelve\u2014who came with the tide",
         true},
        {"la marea sube dos veces cada d\u00eda, dijo Ana",
         "\u2014que era piloto\u2014 y baja otras dos veces", false},
        {"the first tables were made with 16-", "bit numbers, as machines had no others", true},
        {"whoever looks for the tables calls tide_", "table, which tells when the water comes", true},
        {"the harbour_ of the program and its tide_", "hold what the tables tell of the water", false},
        {"the clerks wrote down their day-to-", "day work, and nobody read it afterwards", true},
        {"รากของต้นไม้ดูดน้ำจากดินและส่งไป", "ยังใบซึ่งรับแสงจากดวงอาทิตย์ทุกวัน", true},
        {"밀물과 썰물은 달이 바닷물을 끌어당겨 생기는 현", "상이며 하루에 두 번씩 일어난다", true},
        {"밀물과 썰물은 달이 바닷물을 끌어당겨 생기는", "현상이며 하루에 두 번씩 일어난다", false}};
    // Cases that look alike go both ways. An address that ends in a full stop closes its sentence
    // when a capitalised word follows, but one that ends in a stroke goes on. A dash right behind
    // 1914 joins the years, while one behind a blank, as after ebb, needs a blank on its other
    // side too.
    for (const auto& [first, second, isJoined] : cases) {
        Print page;
        page.line(100, 50, first).line(100, 62, second);
        // The text from elsewhere has 현상이, the word that 현 and 상이 make across the line's end, so
        // no blank may part them. In the last case the line ends before that word, and the blank
        // is needed.
        const SectionText text =
            readLines(page, 0, layOut(page).lines(), {.elsewhere = "이 현상이 무엇인가"});
        EXPECT_EQ(text.text().toStdString(), first + std::string(isJoined ? "" : " ") + second);
    }
}

TEST(Hyphens, StayWhereTheyAreTheWordsOwn)
{
    // Some of the halves below meet again in this text: self-contained with its hyphen, dataset,
    // DataSet and befindet without one.
    const QString elsewhere =
        "A self-contained dataset, whose data set out to help with solving the problem by DataSet. Er "
        "befindet sich";
    const struct
    {
        // What comes between the halves: a hyphen that is the word's own, nothing where the word
        // was only broken, or a hyphen and a blank where the first half stands for a word of its
        // own, as in pre- and.
        const char *before, *after, *between;
    } cases[] = {{"self", "contained", "-"},  {"gov", "ernment", ""},    {"1990", "91", "-"},
                 {"data", "set", ""},         {"pre", "and", "- "},      {"Anglo", "Saxon", "-"},
                 {"problem", "solving", "-"}, {"infor", "mation97", ""}, {"some", "thing", ""},
                 {"Data", "Set", ""},         {"befind", "et", ""},      {"2Govern", "ment", ""},
                 {"PDF", "Format", "-"},      {"TI", "DES", ""},         {"so", "called", "-"},
                 {"of", "the", "-"},          {"son", "in", "-"},        {"harmless", "ness", ""},
                 {"know", "est", ""},         {"event", "fully", ""},    {"dimension", "less", ""},
                 {"SQL", "standard", "-"},    {"x", "axes", "-"},        {"pro", "grammatic", ""},
                 {"condition", "als", ""},    {"inter", "actively", ""}, {"in", "laws", "-"},
                 {"in", "line", ""},          {"or", "less", "-"},       {"cad", "dis", ""}};
    // Digits that cling to a half, as in 2Govern and mation97, must not keep the rest from being
    // known as one word.
    for (const auto& [before, after, between] : cases)
        EXPECT_EQ(hyphenBetween(before, after, elsewhere), between) << before;
    // With French around them, halves that are English words by themselves, such as vent and to,
    // still join without a hyphen. Two whole words such as window and manager keep theirs.
    const QString notEnglish = "Il se trouve que la mer monte";
    EXPECT_EQ(hyphenBetween("sou", "vent", notEnglish), "");
    EXPECT_EQ(hyphenBetween("aumenta", "to", notEnglish), "");
    EXPECT_EQ(hyphenBetween("window", "manager", notEnglish), "-");
    EXPECT_EQ(hyphenBetween("Start", "datum", notEnglish), "");
    // Such a first half waits for its other part, as in two- to threefold, so a blank follows
    // although the text has two-to.
    EXPECT_EQ(hyphenBetween("two", "to", "two-to"), "- ");
    // The text lacks the word itself, so others with the same beginning have to tell: non-zero
    // alone speaks for the hyphen, but with nonempty beside it the hyphen goes.
    EXPECT_EQ(hyphenBetween("non", "linear", "Only non-zero sums"), "-");
    EXPECT_EQ(hyphenBetween("non", "linear", "A nonempty set of non-zero sums"), "");
    // The text has this word both ways, twice with the hyphen and once without, and the hyphen
    // stays.
    EXPECT_EQ(hyphenBetween("pre", "image", "The pre-image, a pre-image and a preimage"), "-");
}

TEST(Hyphens, FollowTheGrammarOfTheLanguage)
{
    // These samples are passed as the text from elsewhere, and the language has to be told from
    // their few words.
    const char *french = "Il est tard et les enfants", *portuguese = "Depois vem uma pessoa",
               *german = "Die Software und der Verwaltungs-Server";
    // The same second half goes both ways. In French, leur is a pronoun after Assignez but the end
    // of couleur, and ci belongs to ceux-ci but ends merci. In Portuguese, se follows the verb
    // sugere but ends frase.
    const struct
    {
        const char *language, *before, *after, *between;
    } cases[] = {
        {french, "sont", "ils", "-"},      {french, "Assignez", "leur", "-"},
        {french, "cou", "leur", ""},       {french, "lui", "même", "-"},
        {french, "ceux", "ci", "-"},       {french, "mer", "ci", ""},
        {french, "allez", "y", "-"},       {french, "arrière", "plan", "-"},
        {french, "por", "te", ""},         {french, "vingt", "aine", ""},
        {french, "ci", "dessous", "-"},    {french, "clas", "se", ""},
        {portuguese, "sugere", "se", "-"}, {portuguese, "fra", "se", ""},
        {portuguese, "clas", "se", ""},    {portuguese, "carregá", "lo", "-"},
        {portuguese, "mode", "lo", ""},    {portuguese, "move", "o", "-"},
        {french, "sous", "titres", "-"},   {french, "sous", "traire", ""},
        {french, "avant", "age", ""},      {portuguese, "pré", "história", "-"},
        {portuguese, "pré", "dio", ""},    {german, "Verwaltungs", "software", ""},
    };
    // The German sample has Verwaltungs-Server, where a capital follows the hyphen. Before
    // software in small letters the hyphen goes, as the two make one compound.
    for (const auto& [language, before, after, between] : cases)
        EXPECT_EQ(hyphenBetween(before, after, language), between) << before;
}

TEST(Hyphens, StayBesideASmallWordWithinAWord)
{
    // In the last pair the hyphen holds the place of a word's other part, so a blank has to follow
    // it.
    const std::pair<QString, QString> cases[]{
        {"c’est", "à-dire"}, {"Aix", "en-Provence"}, {"chef", "d’œuvre"}, {"64-Bit", " als auch"}};
    for (const auto& [before, after] : cases) {
        // The blank before als is trimmed off here, so readLines has to supply it.
        const PageLetters page{.text = before + brokenWord + "\r\n" + after.trimmed()};
        // The mark of a broken word takes one place and the line's end two. For c’est the parts
        // are 0 to 6, with the mark, and 8 to 14, so the line's end lies in neither.
        const int rest = int(before.size()) + 3;
        const PageLine line{.parts = {{{0, rest - 2}}, {{rest, int(page.text.size())}, true}}};
        EXPECT_EQ(readLines(page, 0, {line}, {}).text(), before + u'-' + after);
    }
}

TEST(Hyphens, AreAllTheWordsOwnWhereTheProgramBreaksNone)
{
    const auto textWith = [](const QString& broken, int sentences = 500) {
        // The hyphens of a sample turn into the mark that a broken word has in a page's text.
        const QString words = QString(broken).replace(u'-', brokenWord);
        // A sentence has 24 characters with its line's end, so 500 of them make 12,000. They also
        // contain moderate, which one of the samples breaks.
        return QString("The wind was moderate.\r\n").repeated(sentences) + words;
    };
    // Both words have a hyphen of their own, so nothing here shows that the program breaks any. A
    // single mod-erate or net-work beside them is enough to show it.
    EXPECT_FALSE(breaksWords(textWith("a well-timed wind, une sous-direction")));
    EXPECT_TRUE(breaksWords(textWith("a well-timed wind, a mod-erate one")));
    EXPECT_TRUE(breaksWords(textWith("a well-timed wind, a net-work")));
    // This break is a hyphen character with a line's end behind it instead of the mark, and it
    // counts just the same.
    EXPECT_TRUE(breaksWords(textWith("a well-timed wind, a mod‐\r\nerate one")));
    EXPECT_TRUE(breaksWords(textWith(QString("as the sea ").repeated(2000) + "in a refor-mulation")));
    EXPECT_TRUE(breaksWords(textWith("eine Funk-tion, die Auf-lage")));
    // Twenty sentences are only 480 characters. With so little text, the answer has to be that
    // words may be broken, though the one sample has its own hyphen.
    EXPECT_TRUE(breaksWords(textWith("a well-timed wind", 20))) << "too short to tell";

    // With false as the last argument the hyphen stays in all three, since a program that breaks
    // no words leaves only hyphens of their own.
    EXPECT_EQ(hyphenBetween("well", "timed", "", false), "-");
    EXPECT_EQ(hyphenBetween("sous", "direction", "", false), "-");
    EXPECT_EQ(hyphenBetween("kind", "hearted", "", false), "-");
}

TEST(Hyphens, JoinAWordAlsoWhereBothOfItsLinesAreReadAsOne)
{
    const PageLetters page{.text = "val" + QString(brokenWord) + "\r\nues of"};
    // The ranges leave out their ends: 0 to 4 is val with its mark, 6 to 12 is the rest, and the
    // line's end at 4 and 5 belongs to neither. Both parts are in one PageLine, so the halves have
    // to join within it.
    const PageLine line{.parts = {{{0, 4}}, {{6, 12}, true}}};
    EXPECT_EQ(readLines(page, 0, {line}, {}).text(), "values of");
}

TEST(Hyphens, JoinAWordThoughSomethingStandsBesideItsEnd)
{
    Print label; // of two lines, the first of which touches the text
    // The label ends at 90, only 7 points before the text, which starts 3 points further left here
    // than in the lines below. The label's second line comes between sai- and lors on the page,
    // but must not come between them in the word.
    label.at(45, 50, "High tide").line(97, 50, "the water comes and goes twice a day, and sai-");
    label.at(45, 62, "(flood)").line(100, 62, "lors wait for it in their harbours, all of");
    label.lines(100, 74, tide);
    EXPECT_THAT(read(label), testing::HasSubstr("and sailors wait"));

    Print initial; // as it is recognised: no larger than the text
    // The initial is found at the start of the second line, before ter. It has to move in front of
    // AILORS, and only then do wa and ter meet.
    initial.line(108, 50, "AILORS wait in all harbours, and the wa-").line(100, 62, "S ter comes and goes.");
    initial.recognise();
    EXPECT_EQ(read(initial), "SAILORS wait in all harbours, and the water comes and goes.");
}

TEST(Hyphens, StayAtTheEndOfAParagraph)
{
    Print page;
    // The next line is 26 points lower instead of 12, so a paragraph ends here and no second half
    // follows. The hyphen is one of the signs printed and has to stay.
    page.lines(100, 50, tide).line(140, 100, ">&digit-").line(100, 126, "moves it.");
    EXPECT_THAT(read(page), testing::EndsWith("\n>&digit-\nmoves it."));
}

TEST(Hyphens, DropOutBehindAStrokeOrUnderscore)
{
    for (const auto& [before, after] : {std::pair("GNU/", "Linux"), {"MOST_", "LETTERS"}}) {
        Print page;
        // The line ends in GNU/- or MOST_-. The stroke or underscore already joins the parts of
        // the name, so the hyphen goes and no blank takes its place.
        page.lines(100, 50, tide).line(100, 86, "and is called by all who know it " + QString(before) + u'-');
        page.line(100, 98, after);
        EXPECT_THAT(read(page), testing::EndsWith(std::string(before) + after));
    }
}

} // namespace

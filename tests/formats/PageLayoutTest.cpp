#include "formats/pdf/PdfText.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/PrintedFormulas.h"
#include "formats/pdf/ReadingOrder.h"
#include "formats/pdf/SpacedWords.h"
#include "formats/pdf/Spelling.h"
#include "formats/pdf/SteppedWords.h"
#include "formats/pdf/UprightLetters.h"
#include "formats/pdf/Wording.h"

#include <gmock/gmock.h>

#include <functional>
#include <ranges>

using namespace formats;
using testing::ElementsAre;

namespace {

constexpr double size = 10;

/// Prints text in the order in which it is drawn. Each letter is half as wide as its type is large.
class Print : public PageLetters
{
public:
    enum Font { Plain, Typewriter, LargeSigns, Bold };

    Print() { fonts = {"Plain", "Typewriter", "CMEX10", "Bold"}; }

    /// `y` is the height of the line's foot.
    Print& at(double x, double y, const QString& words, double type = size, Font font = Plain)
    {
        for (const QChar letter : words) {
            text += letter;
            const bool isSeen = !letter.isSpace();
            if (font == LargeSigns)
                largeSigns.insert(int(letters.size()));
            const double width = letter == u'~' ? 0 : type / 2; // stands for a blank that isn't seen
            letters.push_back(isSeen ? Letter{{x, y - type, width, type}, font, type, 0, y} : Letter());
            x += width;
        }
        return *this;
    }
    Print& line(double x, double y, const QString& words, double type = size, Font font = Plain)
    {
        at(x, y, words, type, font);
        return end();
    }
    /// A term in a type of its own, with what it means.
    Print& entry(double y, const QString& term, const QString& meaning)
    {
        return at(100, y, term, size, Typewriter).line(100 + size / 2 * double(term.size() + 1), y, meaning);
    }
    /// From `right` on, as Hebrew runs.
    Print& leftward(double right, double y, const QString& words)
    {
        for (const QChar letter : words) {
            right -= size / 2;
            at(right, y, letter);
        }
        return *this;
    }
    /// From `y` down, as Japanese runs.
    Print& downward(double x, double y, const QString& words, double type = size)
    {
        for (const QChar letter : words) {
            text += letter;
            letters.push_back({{x, y, type, type}, Plain, type, 1});
            y += type;
        }
        return end();
    }
    Print& rule(double left, double right, double y)
    {
        rules.emplace_back(left, y, right - left, 0);
        return *this;
    }
    Print& wall(double x, double top, double bottom)
    {
        walls.emplace_back(x, top, 0, bottom - top);
        return *this;
    }
    /// Around that place.
    Print& dot(double x, double y)
    {
        dots.emplace_back(x - 2, y - 2, 4, 4);
        return *this;
    }
    /// As what was recognised in a picture.
    Print& recognise()
    {
        for (Letter& letter : letters)
            letter.stretch = 1;
        return *this;
    }
    Print& end()
    {
        text += "\r\n";
        letters.resize(text.size());
        return *this;
    }
    /// Of prose, from `y` down.
    Print& lines(double x, double y, const QStringList& all)
    {
        for (const QString& each : all) {
            line(x, y, each);
            y += 12;
        }
        return *this;
    }
};

const PdfHabits habits{size, {{"Typewriter", 0.5}}, {1}, {{"The Sea", 20}}};

PageLayout layOut(const PageLetters& page)
{
    return PageLayout(page, 0, habits);
}

std::string read(const PageLetters& page)
{
    return readLines(page, 0, layOut(page).lines(), {}).text().toStdString();
}

/// What a mark from the first of `words` to the last takes in.
std::string readFrom(const PageLetters& page, const QString& first, const QString& last)
{
    const CfiRange range{Cfi::inPdf(0, int(page.text.indexOf(first))),
                         Cfi::inPdf(0, int(page.text.indexOf(last) + last.size()))};
    return readLines(page, 0, layOut(page).linesIn(range), {}).text().toStdString();
}

/// All of the table's cell that has those words; empty if they are in none.
std::string cellWith(const PageLetters& page, const QString& words)
{
    const SectionText text = readLines(page, 0, layOut(page).lines(), {});
    const TextSpan* cell = text.spanAt(int(text.text().indexOf(words)), TextSpan::Kind::Cell);
    return cell ? text.textOf(*cell).toStdString() : std::string();
}

const QStringList tide{"the water comes and goes twice a day, and",
                       "the moon pulls at it from far away while it",
                       "turns about the earth, as it always did in"};

TEST(PageLayout, ReadsWhatIsBesideTheTextBetweenItsParagraphs)
{
    Print page;
    page.line(100, 25, "The Sea 1").lines(100, 50, tide).line(330, 62, "the moon");
    page.line(100, 86, "the past.").line(110, 98, "Ships wait for it in their harbours, all");
    page.line(100, 400, "1A note on ships and harbours", 7);
    const std::string first = tide.join(' ').toStdString() + " the past.";
    EXPECT_EQ(read(page), "The Sea 1\n" + first + "\nthe moon\n1A note on ships and harbours\n"
                              + "Ships wait for it in their harbours, all");

    // Words of the text that stand in the margin too are not read out.
    const SectionText text = readLines(page, 0, layOut(page).lines(), {});
    EXPECT_EQ(text.blocks().at(2).role, TextBlock::Role::Running);
    Print picture; // whose caption is
    picture.lines(100, 50, tide).line(100, 86, "the past (Figure 2).").line(330, 62, "Figure 2: the moon");
    EXPECT_EQ(readLines(picture, 0, layOut(picture).lines(), {}).blocks().at(1).role, TextBlock::Role::Note);

    // A note may be drawn between a line and the mark of its footnote.
    Print marked;
    marked.lines(100, 50, tide).line(100, 86, "the past.").at(330, 86, "the moon");
    marked.at(145, 82, "2", 7).end().line(110, 98, "Ships wait for it in their harbours, all");
    EXPECT_THAT(read(marked), testing::HasSubstr(" the past.²\n"));

    Print numbered;
    numbered.lines(100, 50, tide).line(180, 98, "a = b").line(330, 98, "(2)").lines(100, 120, tide);
    EXPECT_THAT(read(numbered), testing::HasSubstr("\na = b (2)\n"));

    // Notes drop out from between, but can be marked by themselves.
    EXPECT_EQ(readFrom(page, "always", "Ships"), "always did in the past.\nShips");
    EXPECT_EQ(readFrom(page, "the moon\r", "moon\r"), "the moon");
    page.line(330, 98, "a harbour");
    EXPECT_EQ(readFrom(page, "the moon\r", "a harbour"), "the moon\na harbour");
    EXPECT_EQ(readFrom(page, "note", "ships and"), "note on ships and");
}

TEST(PageLayout, KeepsWhatATablesRowHasBeyondTheText)
{
    Print page;
    page.lines(100, 50, tide);
    for (const double y : {100, 120, 140})
        page.at(100, y, "V").at(150, y, "3 dB").at(250, y, "14.5").at(340, y, "0.2").end();
    EXPECT_THAT(read(page), testing::EndsWith("\nV 3 dB 14.5 0.2\nV 3 dB 14.5 0.2\nV 3 dB 14.5 0.2"));
}

TEST(PageLayout, KeepsTheNotesBelowAPoemWholeThoughTheyReachBeyondItsVerses)
{
    Print page;
    page.lines(100, 50,
               {"The keeper counts the ships aloud,", "Their masts that lean against a cloud,",
                "And those who wait along the quay", "Look out for sails upon the sea."});
    page.line(100, 200, "1 keeper ] pilot A 2 lean ] are leaning B 3 wait ] are", 7);
    page.line(300, 200, "4 sails ]", 7).line(100, 208, "ships A", 7);
    EXPECT_THAT(read(page), testing::EndsWith(" 3 wait ] are 4 sails ]\nships A"));
}

TEST(PageLayout, KeepsTheChargeThatEndsTheLongestLine)
{
    Print page;
    page.lines(100, 50, tide).at(100, 98, "Barium sulphate falls out when the ions met SO");
    page.at(330, 100.5, "4", 7).at(333.5, 94, "2−", 7).at(340.5, 98, ".").end();
    EXPECT_THAT(read(page), testing::EndsWith("met SO₄²⁻."));
}

TEST(PageLayout, AMarkOverAWholePageTakesInItsNotes)
{
    const QString note = "1A note on ships and harbours";
    Print page;
    page.line(100, 25, "The Sea 1").lines(100, 50, tide).line(330, 62, "by Ada").line(100, 86, "the past.");
    page.line(110, 98, "Ships wait for it in their harbours, all").line(100, 400, note, 7);
    const std::string text = tide.join(' ').toStdString() + " the past.\n",
                      last = "Ships wait for it in their harbours, all";
    EXPECT_EQ(readFrom(page, "the water", note), text + "by Ada\n" + last + '\n' + note.toStdString());
    EXPECT_EQ(readFrom(page, "the water", "harbours, all"), text + last);
    EXPECT_EQ(readFrom(page, "the past", "A note"), "the past.\n" + last + "\n1A note");

    // It doesn't interrupt a sentence that goes on overleaf.
    Print sentence;
    sentence.lines(100, 50, tide).line(100, 400, note, 7);
    const std::vector<PageLine> lines = layOut(sentence).linesIn({Cfi::inPdf(0), Cfi::inPdf(1, 5)});
    EXPECT_EQ(readLines(sentence, 0, lines, {}).text(), tide.join(' '));
}

TEST(PageLayout, TellsAPagesNumberThoughItsTypeIsLarger)
{
    Print page;
    page.lines(100, 50, tide).line(200, 400, "1", 12);
    const PageLayout layout = layOut(page);
    EXPECT_EQ(layout.lines().back().kind, PageLine::Kind::Running);
    EXPECT_TRUE(layout.endsWithinBlock());
}

TEST(PageLayout, TellsAHeadThatNamesTheChapterBesideTheTitleFromTheFirstLineOfAForm)
{
    for (const auto& [repeated, kind] : {std::pair("All about tides", PageLine::Kind::Running),
                                         std::pair("Purpose:", PageLine::Kind::Text)}) {
        std::vector<std::shared_ptr<const PageLetters>> pages;
        for (const QString& chapter : {"Ebb and flood", "What the moon does", "Storms"}) {
            Print page;
            page.line(100, 25, repeated).line(300, 25, chapter).line(100, 37, tide[int(pages.size())]);
            pages.push_back(std::make_shared<PageLetters>(page));
        }
        const PdfHabits measured =
            PdfHabits::measure(int(pages.size()), [&](int page) { return pages[page]; });
        EXPECT_EQ(PageLayout(*pages.back(), 2, measured).lines().front().kind, kind) << repeated;
    }
}

TEST(PageLayout, KeepsTheFirstRowsOfTablesThatHaveNamesInCommon)
{
    const auto row = [](Print& page, double y, const QStringList& cells) {
        for (int index = 0; index < cells.size(); ++index)
            page.at(100 + 80 * index, y, cells[index]);
        page.end();
    };
    std::vector<std::shared_ptr<const PageLetters>> pages;
    for (const QString& height : {"0.7", "1.2", "4.9"}) {
        Print page;
        row(page, 25, {"Harbours", "Ebb tide", "Flood tide"});
        row(page, 37, {"Port Ellen", height, height + "1"});
        row(page, 49, {"Oban", height + "2", height + "3"});
        pages.push_back(std::make_shared<PageLetters>(page.line(100, 100, tide[int(pages.size())])));
    }
    const PdfHabits measured = PdfHabits::measure(int(pages.size()), [&](int page) { return pages[page]; });
    const PageLayout layout(*pages.back(), 2, measured);
    for (const PageLine& line : layout.lines())
        EXPECT_EQ(line.kind, PageLine::Kind::Text) << textOf(*pages.back(), line).toString().toStdString();
}

TEST(PageLayout, TellsAHeadThatTouchesThePagesNumber)
{
    std::vector<std::shared_ptr<const PageLetters>> pages;
    for (const QString& line : tide) {
        Print page;
        page.line(100, 25, QString::number(pages.size() + 8) + "WHAT THE MOON DOES").line(100, 50, line);
        pages.push_back(std::make_shared<PageLetters>(page));
    }
    const PdfHabits measured = PdfHabits::measure(int(pages.size()), [&](int page) { return pages[page]; });
    EXPECT_EQ(PageLayout(*pages.back(), 2, measured).lines().front().kind, PageLine::Kind::Running);
}

TEST(PageLayout, TellsAHeadThatNamesTheSectionFromAHeading)
{
    const QStringList sections{"Ebb and flood", "What the moon does", "Ships and harbours", "Storms"};
    for (const bool hasHeads : {true, false}) {
        std::vector<std::shared_ptr<const PageLetters>> pages;
        for (int index = 0; index < 3; ++index) { // each section but the first begins at the end of a page
            Print page;
            page.line(100, 25, sections[index]).line(100, 50, tide[index]);
            page.line(100, 80, hasHeads ? sections[index + 1] : "The sea rose.");
            pages.push_back(std::make_shared<PageLetters>(page));
        }
        const PdfHabits measured = PdfHabits::measure(3, [&](int page) { return pages[page]; });
        const PageLayout layout(*pages.back(), 2, measured);
        EXPECT_EQ(layout.lines().front().kind, hasHeads ? PageLine::Kind::Running : PageLine::Kind::Text);
        EXPECT_TRUE(layout.lines().at(1).isText());
    }
}

/// The second page of an article that has two.
PageLayout layOutSecond(const Print& first, const Print& second)
{
    const std::vector<std::shared_ptr<const PageLetters>> pages{std::make_shared<PageLetters>(first),
                                                                std::make_shared<PageLetters>(second)};
    return {second, 1, PdfHabits::measure(2, [&](int page) { return pages[page]; })};
}

TEST(PageLayout, TellsTheOnlyHeadOfAnArticleFromItsText)
{
    Print first;
    first.line(100, 60, "What the Moon Does", 1.4 * size).line(100, 90, "by Ada Marsh").lines(100, 120, tide);
    const QStringList paragraph{"Ships wait for it in their harbours, all",
                                "of them, and leave when it falls."};
    const struct
    {
        QString words;
        double x;
        QStringList below;
        PageLine::Kind kind;
    } rows[] = {{"Marsh", 300, paragraph, PageLine::Kind::Running},
                {"Sea and Coast 7 (1921)", 100, tide, PageLine::Kind::Running},
                {"What the Moon Does", 100, paragraph, PageLine::Kind::Text}, // a heading
                {"Ada Marsh.", 100, tide, PageLine::Kind::Text},              // the end of a paragraph
                {"Tide = Moon", 200, tide, PageLine::Kind::Text}};
    for (const auto& [words, x, below, kind] : rows) {
        const Print second = Print().line(x, 25, words).lines(100, 50, below);
        EXPECT_EQ(layOutSecond(first, second).lines().front().kind, kind) << words.toStdString();
    }
}

TEST(PageLayout, KeepsTheLineThatSeveralPagesBeginWithIfTheTextGoesOnFromIt)
{
    const auto beginning = [](const QString& rest) {
        return Print().lines(100, 50, {"The water comes and goes, and the sai-", rest});
    };
    const PageLayout layout = layOutSecond(beginning("lors wait for it."), beginning("lors leave with it."));
    EXPECT_TRUE(layout.lines().front().isText());
}

TEST(PageLayout, KeepsAFootnoteThatSeveralPagesHave)
{
    const auto endingWith = [](const QString& words) {
        return Print()
            .lines(100, 50, tide)
            .line(100, 86, words)
            .line(100, 392, "*The names of all ships were changed, since", 7)
            .line(100, 400, "their owners asked us for it.", 7);
    };
    const PageLayout layout = layOutSecond(endingWith("the past."), endingWith("the old days."));
    EXPECT_EQ(std::ranges::count(layout.lines(), PageLine::Kind::Footnote, &PageLine::kind), 2);
}

TEST(PageLayout, TellsAllRowsOfAHeadInABox)
{
    std::vector<std::shared_ptr<const PageLetters>> pages;
    for (int index = 0; index < 8; ++index) {
        const double top = index < 4 ? 25 : 30; // so that neither height is that of most pages
        Print page;
        page.line(300, top, "The sea").line(100, top + 12, "All about tides", 1.2 * size);
        page.line(300, top + 24, QString("Page %1/8").arg(index + 1));
        page.line(100, 80, tide.first().sliced(index));
        pages.push_back(std::make_shared<PageLetters>(page));
    }
    const PdfHabits measured = PdfHabits::measure(8, [&](int page) { return pages[page]; });
    const PageLayout layout(*pages.back(), 7, measured);
    EXPECT_EQ(std::ranges::count(layout.lines(), PageLine::Kind::Running, &PageLine::kind), 3);
}

TEST(PageLayout, MeasuresTheTypeOfTheTextThoughProgramsFillMostOfThePage)
{
    Print page;
    page.lines(100, 50, tide);
    for (int line = 0; line < 12; ++line)
        page.line(100, 100 + 10 * line, "for letter in word: print(letter)", 8, Print::Typewriter);
    for (int at = 0; at < page.text.size(); ++at) {
        Letter& letter = page.letters[at];
        if (letter.font == Print::Plain && page.text[at] == u't')
            letter.box.setWidth(2);
        if (letter.font == Print::Typewriter && page.text[at] == u'd') // which ends a word
            letter.box.setWidth(3.9);
    }
    EXPECT_EQ(PdfHabits::measure(1, [&](int) { return std::make_shared<PageLetters>(page); }).bodySize, size);
}

TEST(PageLayout, TellsTheNumberOfAPageFromOneThatEndsALine)
{
    Print page;
    page.line(100, 38, "The moon goes around the earth in 27 days, 1")
        .lines(100, 50, tide)
        .line(200, 400, "1");
    const PageLayout layout = layOut(page);
    EXPECT_EQ(layout.lines().front().kind, PageLine::Kind::Text);
    EXPECT_EQ(layout.lines().back().kind, PageLine::Kind::Running);
}

TEST(PageLayout, TellsTheNumbersOfTablesAndFormulasFromThatOfTheirPage)
{
    std::vector<std::shared_ptr<const PageLetters>> pages;
    for (const QString& number : {"I", "II", "III", "IV", "V"}) {
        Print page;
        page.line(100, 25, "Table " + number).line(100, 50, number + " " + tide.first());
        page.line(100, 400, "x = y (" + number + ")");
        pages.push_back(std::make_shared<PageLetters>(page));
    }
    const PdfHabits measured = PdfHabits::measure(int(pages.size()), [&](int page) { return pages[page]; });
    const PageLayout layout(*pages.back(), 4, measured);
    EXPECT_TRUE(std::ranges::all_of(layout.lines(), &PageLine::isText));
}

TEST(PageLayout, TellsTheNumberOfAFootnoteFromThatOfItsPage)
{
    std::vector<std::shared_ptr<const PageLetters>> pages;
    for (const QString& number : {"1", "2", "3"}) {
        Print page;
        page.lines(100, 50, tide).at(100, 86, "the past.").line(145, 82, number, 7);
        page.at(100, 396, number + " ", 7).line(110, 400, "See the map.");
        pages.push_back(std::make_shared<PageLetters>(page));
    }
    const PdfHabits measured = PdfHabits::measure(int(pages.size()), [&](int page) { return pages[page]; });
    EXPECT_EQ(PageLayout(*pages.back(), 2, measured).lines().back().kind, PageLine::Kind::Footnote);
}

TEST(PageLayout, KeepsTheItemsOfASlideThatIsShownStepByStep)
{
    const QStringList items{"Ships leave", "Water falls", "Sand dries", "Gulls come", "Ships return"};
    std::vector<std::shared_ptr<const PageLetters>> pages;
    for (int index = 0; index < 8; ++index) {
        Print page;
        page.line(100, 25, "Harbours and tides", 1.3 * size);
        if (index < 4)
            page.lines(100, 50 + 3 * index, tide)
                .line(100, 86 + 3 * index, QString(index + 3, u'a') + " day");
        else
            page.lines(100, 50, items);
        pages.push_back(std::make_shared<PageLetters>(page));
    }
    const PdfHabits measured = PdfHabits::measure(int(pages.size()), [&](int page) { return pages[page]; });
    const PageLayout layout(*pages.back(), 7, measured);
    EXPECT_EQ(layout.lines().front().kind, PageLine::Kind::Running) << "though its type is larger";
    EXPECT_TRUE(std::ranges::all_of(layout.lines() | std::views::drop(1), &PageLine::isText));
}

/// A presentation of 400 points' width, each slide with what others have as well.
class Slides
{
public:
    void add(Print page)
    {
        page.slideWidth = 400;
        m_pages.push_back(std::make_shared<PageLetters>(std::move(page)));
    }

    /// What is read of the last one.
    std::string readLast() const
    {
        const int last = int(m_pages.size()) - 1;
        const PdfHabits measured = PdfHabits::measure(last + 1, [this](int page) { return m_pages[page]; });
        std::vector<PageLine> lines = PageLayout(*m_pages[last], last, measured).lines();
        std::erase_if(lines, [](const PageLine& line) { return line.kind == PageLine::Kind::Running; });
        return readLines(*m_pages[last], 0, lines, {}).text().toStdString();
    }

private:
    std::vector<std::shared_ptr<const PageLetters>> m_pages;
};

const QStringList titles{"Ebb", "What the moon does", "Storms", "Ships and harbours", "Flood"};

TEST(PageLayout, ReadsNoSlidesSidebar)
{
    for (const auto& [sidebar, hasSections] : {std::pair(10, true), {330, true}, {10, false}}) {
        Slides slides;
        for (int index = 0; index < titles.size(); ++index) {
            Print page;
            page.line(sidebar, 24, "All about tides", 5).line(100, 25, titles[index], 14);
            page.line(sidebar, 40, "Ada Marsh", 5);
            if (hasSections) {
                page.line(sidebar, 50, "Causes", 5);
                page.line(sidebar + 3, 58, "Of " + titles[index], 4); // the current one
                page.line(sidebar, 70, "Tables", 5);
            }
            slides.add(page.line(100, 72, "Water " + titles[index]));
        }
        EXPECT_EQ(slides.readLast(), "Flood\nWater Flood") << sidebar << hasSections;
    }
}

TEST(PageLayout, KeepsTheWordsThatBeginTheParagraphsOfEachSlide)
{
    Slides slides;
    for (const QString& title : titles) {
        Print page;
        page.line(100, 25, title, 14).line(10, 50, "Before").line(100, 50, "Low " + title);
        slides.add(page.line(10, 80, "After").line(100, 80, "High " + title));
    }
    EXPECT_THAT(slides.readLast(), testing::AllOf(testing::HasSubstr("Before"), testing::HasSubstr("After")));
}

TEST(PageLayout, TellsTheSectionsAboveASlidesTitleFromItsText)
{
    Slides slides;
    for (int index = 0; index < titles.size(); ++index) {
        Print page;
        page.line(20, 10, "Causes", 6).line(20, 18, "Tables", 6).line(20, 26, "Of " + titles[index], 6);
        slides.add(page.line(20, 45, titles[index], 14).line(40, 100, "Water " + titles[index]));
    }
    EXPECT_EQ(slides.readLast(), "Flood\nWater Flood");
}

TEST(PageLayout, KeepsTheLastLineOfASlideThatReachesDownToItsFoot)
{
    Slides slides;
    for (const QString& title : titles) {
        Print page;
        page.line(20, 25, title, 14).lines(20, 270, {"Water comes", "with the " + title.toLower()});
        slides.add(page.line(320, 281, "All about tides", 5));
    }
    EXPECT_EQ(slides.readLast(), "Flood\nWater comes\nwith the flood");
}

TEST(PageLayout, KeepsTheTitleThatSomeSlidesShare)
{
    Slides slides;
    for (const QString& title : titles.first(4))
        slides.add(Print().line(20, 25, title, 1.09 * size).line(40, 60, "Tide"));
    for (const QString& words : titles.last(3))
        slides.add(Print().line(20, 25, "Sea", 1.09 * size).line(40, 60, words));
    EXPECT_EQ(slides.readLast(), "Sea\nFlood");
}

TEST(PageLayout, TakesTheItemsThatASlideAddsForNoPageNumbers)
{
    Slides slides;
    slides.add(Print().line(20, 25, "All about tides", 14));
    for (const int count : {2, 3, 4}) {
        Print page;
        page.line(20, 25, "Outline", 14);
        for (int item = 2; item <= count; ++item)
            page.line(40, 40 + 20 * item, QString("%1 ").arg(item) + titles[item]);
        slides.add(page);
    }
    EXPECT_EQ(slides.readLast(), "Outline\n2 Storms\n3 Ships and harbours\n4 Flood");
}

TEST(PageLayout, PartsTheItemsOfASlideWhoseBulletsAreDrawn)
{
    Print page;
    page.slideWidth = 400;
    page.line(20, 25, "Tides", 1.4 * size).line(100, 50, "They come twice a day");
    page.line(120, 62, "at about noon", 8)
        .line(120, 72, "and at night, when the moon has risen above", 8)
        .line(120, 82, "the harbour", 8);
    page.line(100, 102, "the sun pulls").line(100, 118, "harbours wait for the water");
    page.line(80, 140, "ebb The water goes.").line(70, 156, "high tide It is there.");
    EXPECT_EQ(read(page),
              "Tides\nThey come twice a day\nat about noon\nand at night, when the moon has risen above the "
              "harbour\n"
              "the sun pulls\nharbours wait for the water\nebb The water goes.\nhigh tide It is there.");
}

TEST(PageLayout, ReadsTheLinesOfASlideAsItemsIfTheyHadRoomForMore)
{
    struct Case
    {
        const char* reason;
        QStringList lines; ///< a blank before one for each step to the right
        double step;
        const char* text;
    };
    const Case cases[] = {
        {"short", {"wind", "waves"}, 12, "wind\nwaves"},
        {"a sentence beside a picture",
         {"The moon pulls at the sea while", "Earth turns, and the water", "comes and goes"},
         12,
         "The moon pulls at the sea while Earth turns, and the water comes and goes"},
        {"capitals",
         {"Tides of the North Sea", "Tides of the Baltic Sea"},
         12,
         "Tides of the North Sea\nTides of the Baltic Sea"},
        {"far apart",
         {"the water comes and goes", "the moon pulls at the sea"},
         16,
         "the water comes and goes\nthe moon pulls at the sea"},
        {"within an item as far apart",
         {"• The water comes and goes", "  as the moon pulls"},
         16,
         "• The water comes and goes as the moon pulls"},
        {"an item after the text",
         {"Result: both depend on the moon", "    ebb"},
         16,
         "Result: both depend on the moon\nebb"},
        {"a bibliography",
         {"[1] A. Berg. The Tides of the", "    North Sea. Bergen"},
         12,
         "[1] A. Berg. The Tides of the North Sea. Bergen"},
    };
    for (const auto& [reason, lines, step, text] : cases) {
        Print page;
        page.slideWidth = 400;
        for (int index = 0; const QString& line : lines) {
            const auto words = line.trimmed();
            page.line(40 + size / 2 * double(line.size() - words.size()), 50 + step * index++, words);
        }
        EXPECT_EQ(read(page), text) << reason;
    }
}

TEST(PageLayout, ReadsTheColumnsOfASlideOneAfterTheOther)
{
    const auto slide = [](const QStringList& left, const QStringList& right) {
        Print page;
        page.slideWidth = 400;
        return page.lines(50, 50, left).lines(250, 50 + 12 * double(left.size() - 1), right);
    };
    EXPECT_EQ(read(slide({"look at the water", "from a ship"}, {"repeat"})),
              "look at the water from a ship\nrepeat");
    const Print columns = slide({"ebb"}, {"flow", "spring tide"});
    EXPECT_EQ(read(columns), "ebb\nflow\nspring tide");
    EXPECT_EQ(layOut(columns).lines().front().formula, 0) << "or a drag would take in both";

    EXPECT_EQ(read(slide({"• ebb"}, {"• flow"})), "• ebb\n• flow");

    Print table;
    table.slideWidth = 400;
    table.line(50, 50, "ebb").line(250, 50, "noon").line(50, 62, "high tide").line(250, 62, "six");
    EXPECT_EQ(read(table), "ebb noon\nhigh tide six");
}

TEST(PageLayout, KeepsTheFormulasOfASlideThatReachFurtherThanItsItems)
{
    Print page;
    page.slideWidth = 600;
    page.line(50, 50, "Take the force of water").line(250, 66, "F = −pA");
    page.line(50, 82, "Divide it by the mass")
        .line(250, 98, "a = −g")
        .line(50, 114, "The mass drops out again");
    EXPECT_EQ(read(page), "Take the force of water\nF = −pA\nDivide it by the mass\na = −g\n"
                          "The mass drops out again");
}

TEST(PageLayout, ReadsTheSidebarOfASlideAfterItsText)
{
    Print page;
    page.slideWidth = 500;
    page.line(400, 74, "The Moon", 7).line(100, 50, "Ships wait for their tide");
    page.line(100, 80, "Ships sail with their tide")
        .line(85, 110, "3", 7)
        .line(100, 110, "All of them come back");
    EXPECT_EQ(read(page),
              "Ships wait for their tide\nShips sail with their tide\n3 All of them come back\nThe Moon");
}

TEST(PageLayout, PartsFootnotesThatAreEquallyLong)
{
    for (const QString marks : {"12", "①②", "⋆⋄"}) {
        const QString notes = marks.first(1) + "See volume 3.\n" + marks.last(1) + "See volume 5.";
        Print page;
        page.lines(100, 50, tide).line(100, 86, "the past.").line(100, 400, notes.section('\n', 0, 0), 7);
        page.line(100, 408, notes.section('\n', 1), 7);
        EXPECT_THAT(read(page), testing::EndsWith('\n' + notes.toStdString()));
    }
}

TEST(PageLayout, PartsTheNotesOfATable)
{
    Print page;
    page.at(100, 47, "a", 5).line(105, 50, "The water comes and goes twice a day, and", 7);
    page.at(100, 56, "b", 5).line(105, 59, "Tides of the moon and the sun, in metres.", 7);
    page.at(100, 65, "†", 5).line(105, 68, "No more than a guess, which nobody tested", 7);
    page.line(100, 77, "and which may be wrong.", 7).lines(100, 110, tide);
    EXPECT_THAT(read(page), testing::StartsWith(
                                "a The water comes and goes twice a day, and\nb Tides of the moon and the "
                                "sun, in metres.\n† No more than a guess, which nobody tested and which "
                                "may be wrong.\n"));
}

TEST(PageLayout, KeepsALineOfAFootnoteThatIsNothingButAnAddress)
{
    Print page;
    page.lines(100, 50, tide).line(100, 86, "the past.").line(110, 400, "1All tables: https://www.", 7);
    page.line(100, 408, "tides.edu/may", 7, Print::Typewriter).line(110, 416, "2See volume 5.", 7);
    EXPECT_THAT(read(page), testing::EndsWith("\n1All tables: https://www.tides.edu/may\n2See volume 5."));
}

TEST(PageLayout, PartsALineInTheMiddleFromTheTextBelow)
{
    Print page;
    page.lines(100, 50, tide).line(100, 86, "the past.").line(200, 102, "a = b + c + d");
    page.line(100, 114, "Notes: The water of the sea comes and goes twice a day,");
    page.line(100, 126, "and the moon pulls at it from far away while it turns it");
    EXPECT_THAT(read(page), testing::HasSubstr("\na = b + c + d\nNotes: The water"));
}

TEST(PageLayout, BeginsAColumnWithASmallHeadingAfterFootnotes)
{
    Print page;
    page.lines(100, 50, tide).line(100, 86, "the past.").line(100, 400, "* Not in May.", 8);
    page.line(400, 50, "B. Harbours", 8).line(400, 70, "Ships wait for it in their harbours, all");
    EXPECT_EQ(readFrom(page, "past", "Ships wait"), "past.\nB. Harbours\nShips wait");
}

TEST(PageLayout, KeepsAnUnmarkedNoteAtAColumnsFootOutOfASentence)
{
    Print page;
    page.lines(100, 50, tide).line(100, 400, "Ada Moon teaches at the School of Tides.", 8);
    page.line(400, 50, "the past, when nobody had sailed the sea.");
    EXPECT_EQ(readFrom(page, "always", "nobody"), "always did in the past, when nobody");

    Print goesOnOverleaf;
    goesOnOverleaf.lines(100, 50, tide).line(100, 400, "Ada Moon teaches at the School of Tides.", 8);
    EXPECT_EQ(layOut(goesOnOverleaf).lines().back().kind, PageLine::Kind::Footnote);
}

TEST(PageLayout, TellsTheRestOfAFootnoteByTheRuleAboveIt)
{
    const auto print = [](double rule, double left) {
        Print page;
        page.lines(100, 50, tide).line(100, 98, "“The sea is high.”", 8).rule(100, 180, rule);
        page.line(left, 400, "and so on, as the pilots tell.", 7).line(108, 408, "2See volume 5.", 7);
        return layOut(page).lines();
    };
    const auto isFootnote = [](const PageLine& line) { return line.kind == PageLine::Kind::Footnote; };
    for (const double left : {100., 112.}) // below words that hang in
        EXPECT_EQ(std::ranges::count_if(print(390, left), isFootnote), 2) << left;
    EXPECT_EQ(std::ranges::count_if(print(99, 100), isFootnote), 0) << "which underlines a word";
}

TEST(PageLayout, TellsNotesInTheTypeOfTheTextByTheirNumbers)
{
    // A sentence that goes on overleaf is read behind them.
    Print page;
    page.at(100, 38, "The sea rose.").line(165, 34, "1", 7).lines(100, 50, tide);
    page.at(100, 196, "1", 7)
        .line(106, 200, "See the map.")
        .at(100, 208, "2", 7)
        .line(106, 212, "Not in May.");
    EXPECT_EQ(read(page), "The sea rose.¹\n¹ See the map.\n² Not in May.\n" + tide.join(' ').toStdString());

    Print heading; // which is read with its paragraph
    heading.at(100, 38, "The sea rose.").line(165, 34, "1", 7).line(100, 64, "Ships", 14);
    heading.lines(100, 80, tide).at(100, 196, "1", 7).line(106, 200, "See the map.");
    EXPECT_THAT(read(heading), testing::StartsWith("The sea rose.¹\n¹ See the map.\nShips\nthe water"));

    Print law; // whose sentences are numbered
    law.at(100, 38, "(2)").at(120, 34, "1", 7).line(124, 38, "The sea may rise.").lines(100, 50, tide);
    law.at(100, 196, "1", 7).line(106, 200, "Ships shall wait.");
    EXPECT_THAT(read(law), testing::EndsWith("Ships shall wait."));

    Print paper; // whose authors' schools are numbered
    paper.at(100, 20, "Ada Moon").at(140, 16, "1", 7).end();
    paper.at(100, 33, "1", 5).line(104, 36, "School of Tides", 8).lines(100, 60, tide);
    Print abstract; // with which the page ends
    abstract.at(100, 20, "Ada Moon", 12).at(148, 14, "1", 7).end();
    abstract.at(100, 33, "1", 5).line(104, 36, "School of Tides", 8);
    abstract.line(100, 60, "Abstract", 8).line(100, 72, "We asked all the pilots of the coast.", 8);
    for (const Print& page : {paper, abstract})
        EXPECT_TRUE(std::ranges::all_of(layOut(page).lines(), &PageLine::isText));
}

TEST(PageLayout, ReadsASideColumnAsOne)
{
    Print page;
    page.line(100, 30, "Tides", 14).lines(100, 50, tide).line(100, 86, "the past.");
    page.line(110, 98, "Ships wait for it in their harbours, all").line(100, 110, "of them.");
    const QStringList words{"ebb: the water falls", "flood: it comes up", "tide: both of them",
                            "moon: it pulls at it"};
    for (double y = 50; const QString& word : words) {
        page.line(330, y, word, 8);
        y += 16;
    }
    EXPECT_EQ(read(page), "Tides\n" + words.join('\n').toStdString() + "\n" + tide.join(' ').toStdString()
                              + " the past.\nShips wait for it in their harbours, all of them.");
}

TEST(PageLayout, PartsAFootnotesNumberFromItsFirstWord)
{
    const struct
    {
        const char *mark, *words, *text;
    } cases[] = {{"1", "Also called ebb.", "¹ Also called ebb."},
                 {"a", "Up to the past.", "a Up to the past."},
                 {"b", "TV and papers tell.", "b TV and papers tell."}};
    for (const auto& [mark, words, text] : cases) {
        Print page;
        page.lines(100, 50, tide).line(100, 86, "the past.");
        page.at(100, 397, mark, 5).line(102.5, 400, words, 7);
        EXPECT_THAT(read(page), testing::EndsWith("\n" + std::string(text)));
    }

    Print source; // which begins with a number of its own
    source.lines(100, 50, tide).line(100, 86, "the past.");
    source.line(100, 397, "2", 5)
        .line(102.5, 400, "3 Ships 4:6.", 7)
        .line(400, 50, "Ships wait for the tide.");
    EXPECT_THAT(read(source), testing::EndsWith("\nShips wait for the tide.\n² 3 Ships 4:6."));
}

TEST(PageLayout, TellsTheNumberThatEndsAParagraphFromThatOfTheHeadingBelow)
{
    const auto headingFrom = [](const QString& number, double foot) {
        Print page;
        page.lines(100, 50, tide).line(100, foot, number).line(100, 130, "High water", 14);
        const TextExtent found{int(page.text.indexOf(number)), int(page.text.indexOf("water\r") + 5)};
        const SectionText text =
            readLines(page, 0, layOut(page).lines(), {.headings = {{found, TextBlock::Role::Heading, 1}}});
        return text.textOf(text.blocks().back());
    };
    EXPECT_EQ(headingFrom("1914.", 86), "High water");
    EXPECT_EQ(headingFrom("Chapter 2", 110), "Chapter 2 High water");
}

TEST(PageLayout, ReadsABoxBetweenParagraphsThoughItIsDrawnBeforeThemOrAfter)
{
    const std::string paragraph = tide.join(' ').toStdString() + " the past.\n",
                      box = "ebb = 6 // hours that the water\ntakes to go back\nText 2: Ebb\n",
                      next = "Ships wait for it in their harbours.";
    struct Case
    {
        const char* name;
        int linesAbove; ///< of the paragraph
    };
    for (const auto& [name, linesAbove] : {Case{"between", 4}, Case{"within a sentence", 2}}) {
        const auto printText = [&](Print& page) {
            const QStringList lines = tide + QStringList("the past.");
            page.lines(100, 50, lines.first(linesAbove));
            page.lines(100, 110 + 12 * linesAbove, lines.sliced(linesAbove));
            page.line(100, 180, QString::fromStdString(next));
        };
        const auto printBox = [&](Print& page) {
            const double y = 62 + 12 * linesAbove;
            page.at(110, y, "ebb = 6").at(200, y, "// hours that the water").end();
            page.line(110, y + 12, "takes to go back").line(150, y + 24, "Text 2: Ebb");
        };
        Print first, last;
        printBox(first);
        printText(first);
        printText(last);
        printBox(last);
        EXPECT_EQ(read(first), paragraph + box + next) << name;
        EXPECT_EQ(read(last), paragraph + box + next) << name;
    }
}

TEST(PageLayout, ReadsABoxAtTheTopOfAColumnThoughItIsDrawnLast)
{
    const QStringList next{"Ships wait for it in their harbours, and all", "leave as soon as it falls."};
    Print page;
    page.lines(100, 50, tide).line(100, 86, "the past.").lines(340, 74, next);
    page.line(340, 50, "Ebb: the water goes back.");
    EXPECT_EQ(read(page),
              (tide.join(' ') + " the past.\nEbb: the water goes back.\n" + next.join(' ')).toStdString());
}

TEST(PageLayout, ReadsABoxBetweenTheParagraphsThatRunAroundIt)
{
    const auto printText = [](Print& page) {
        page.lines(100, 50, tide.first(2)).line(100, 74, "turns about the earth, as");
        page.line(100, 86, "it always did.").line(110, 98, tide.last());
    };
    const auto printBox = [](Print& page) {
        page.line(240, 74, "Ebb: the water").line(240, 86, "goes back.");
    };
    Print first, last;
    printBox(first);
    printText(first);
    printText(last);
    printBox(last);
    for (const Print& page : {first, last})
        EXPECT_EQ(read(page), tide.first(2).join(' ').toStdString()
                                  + " turns about the earth, as it always did.\nEbb: the water goes back.\n"
                                  + tide.last().toStdString());
}

TEST(PageLayout, ReadsTheNumbersThatHangBesideTheirWords)
{
    Print page;
    page.lines(100, 50, tide).line(100, 86, "the past.").line(70, 110, "§ 2").line(10, 110, "Ships");
    page.at(70, 122, "(1)").line(100, 122, "They wait in harbours.");
    page.at(70, 134, "(2)").line(100, 134, "Some are lost.");
    page.at(70, 160, "3").line(100, 160, "Storms", 14).at(70, 175, "3.1").line(100, 175, "Their names");
    EXPECT_EQ(read(page), tide.join(' ').toStdString()
                              + " the past.\nShips\n§ 2\n(1) They wait in harbours.\n(2) Some are lost.\n"
                                "3 Storms\n3.1 Their names");

    // Programs that print web pages draw them last.
    Print late;
    late.lines(100, 50, tide).line(115, 98, "They wait in harbours.").line(115, 110, "Some are lost.");
    late.line(100, 98, "1.").line(100, 110, "2.");
    EXPECT_EQ(read(late), tide.join(' ').toStdString() + "\n1. They wait in harbours.\n2. Some are lost.");

    // Or each after its item, and all of them after what is below.
    Print steps;
    steps.line(100, 50, "All about tides", 14).line(100, 140, "Tip: Watch the moon over the harbour.");
    steps.line(120, 74, "Look at the water").line(120, 86, "from a ship.").line(100, 74, "1");
    steps.line(120, 104, "Wait for the moon.").line(100, 104, "2");
    EXPECT_EQ(read(steps), "All about tides\n1 Look at the water from a ship.\n2 Wait for the moon.\n"
                           "Tip: Watch the moon over the harbour.");
}

TEST(PageLayout, ReadsTheTermsThatHangBesideTheirMeanings)
{
    Print page;
    page.lines(100, 50, tide).line(100, 86, "the past.");
    page.at(75, 110, "Ebb")
        .line(100, 110, "The water falls.")
        .at(65, 122, "Flood")
        .line(100, 122, "It rises.");
    EXPECT_EQ(read(page), tide.join(' ').toStdString() + " the past.\nEbb The water falls.\nFlood It rises.");

    // Some stand in a row above, and short ones far away.
    Print above;
    above.lines(100, 50, tide).line(100, 86, "the past.").line(50, 110, "Flood");
    above.line(100, 122, "It rises.").at(50, 146, "--").line(100, 146, "It rests.");
    EXPECT_EQ(read(above), tide.join(' ').toStdString() + " the past.\nFlood\nIt rises.\n-- It rests.");

    // What names its text is a part of it, however far away.
    Print label;
    label.lines(100, 50, tide).line(100, 86, "the past.");
    label.at(10, 110, "Use:").line(100, 110, "Go by boat.").at(10, 134, "Time:").line(100, 134, "Go early.");
    EXPECT_THAT(read(label), testing::EndsWith("\nUse: Go by boat.\nTime: Go early."));

    // One may begin its line, and stand out between two paragraphs.
    Print out;
    out.line(120, 50, "The water comes and goes twice a day, always.")
        .at(100, 62, "eTide", size, Print::Bold);
    out.line(130, 62, "tells when, and how high it rises, for all").line(120, 74, "the harbours of the sea.");
    EXPECT_THAT(read(out), testing::HasSubstr("always.\neTide tells"));

    // Other pages may have text at a term's edge.
    Print single;
    single.lines(100, 50, tide).line(100, 86, "the past.").at(60, 110, "Ebb").line(100, 110, "It falls.");
    PdfHabits withEdges = habits;
    withEdges.edges[0] = {60, 310};
    EXPECT_EQ(readLines(single, 0, PageLayout(single, 0, withEdges).lines(), {}).text().toStdString(),
              tide.join(' ').toStdString() + " the past.\nEbb It falls.");

    // Notes may stand right before their lines, too, but no meaning begins within a sentence.
    Print notes;
    notes.at(75, 50, "Ebb").line(100, 50, "the water comes and goes twice a day, as the");
    notes.at(65, 62, "Flood").line(100, 62, "sailors know who wait for it in harbours all");
    notes.lines(100, 74, tide);
    EXPECT_EQ(read(notes),
              "the water comes and goes twice a day, as the sailors know who wait for it in harbours all "
                  + tide.join(' ').toStdString() + "\nEbb Flood");
}

TEST(PageLayout, ReadsAFigureAfterTheParagraphThatItStandsIn)
{
    for (const QString start : {"and so ", "(since ", "2019), when "}) {
        Print page;
        page.line(100, 50, "flood").line(100, 62, "FIG. 2: A day at the sea").line(100, 86, start + tide[0]);
        page.line(100, 98, "the past.").line(110, 110, "Ships wait for it in their harbours.");
        EXPECT_EQ(read(page),
                  (start + tide[0]).toStdString()
                      + " the past.\nflood\nFIG. 2: A day at the sea\nShips wait for it in their harbours.");
        EXPECT_EQ(readFrom(page, "the past", "Ships"), "the past.\nShips"); // which stand below it
    }

    // Or before it, if it goes on overleaf.
    Print within;
    within.lines(100, 50, tide)
        .line(100, 86, "the past.")
        .line(110, 98, "Ships wait for it in all of their harbours, and")
        .line(100, 110, "nobody can sail away before it comes, since");
    within.line(100, 150, "Figure 2: A day at the sea").lines(100, 180, tide);
    EXPECT_EQ(readFrom(within, "the past", "harbours"),
              "the past.\nShips wait for it in all of their harbours");

    // It stands above a short line, too, though not right above its words.
    Print aside;
    aside.line(250, 50, "flood").line(200, 62, "FIG. 2: A day at the sea").lines(100, 86, tide);
    aside.line(100, 122, "the past.").line(110, 134, "Ships wait for it in their harbours.");
    EXPECT_EQ(readFrom(aside, "past.", "Ships"), "past.\nShips");

    // What it says may be drawn first in the next column.
    Print label;
    label.lines(100, 50, tide).line(100, 86, "the past, when nobody sailed the sea.");
    label.line(450, 50, "quarter").line(350, 80, "Figure 2: A day at the sea");
    EXPECT_THAT(read(label), testing::EndsWith(" sea.\nquarter\nFigure 2: A day at the sea"));

    // Signs in the caption may hang lower than its letters.
    Print signs;
    signs.line(100, 50, "flood").line(100, 62, "FIG. 2: The water by day and by night,");
    signs.at(100, 74, "while the moon ")
        .at(175, 74, "−")
        .line(185, 74, "and the sun pass by")
        .lines(100, 98, tide);
    signs.letters[signs.text.indexOf(u'−')].box.adjust(0, 0, 0, 8);
    signs.line(100, 134, "the past.");
    EXPECT_EQ(read(signs), tide.join(' ').toStdString()
                               + " the past.\nflood\nFIG. 2: The water by day and by night, while the moon − "
                                 "and the sun pass by");

    // Nothing but what stands beside the text may be drawn before and after its caption.
    Print column;
    column.lines(100, 50, tide).line(60, 100, "metres").line(100, 112, "Figure 2: A day at the sea");
    column.line(100, 300, "* Not in May.", 7).line(400, 50, "the past, when nobody had sailed the sea.");
    EXPECT_THAT(read(column), testing::HasSubstr("did in the past, when"));

    // The text around one may seem to be smaller where it was scanned, and is no part of it.
    Print scan;
    scan.lines(100, 50, tide).line(100, 86, "the past, and will do", 9).line(150, 120, "flood");
    scan.line(100, 150, "Figure 2: A day at the sea")
        .line(100, 180, "ships wait for it in their harbours, and all", 9);
    scan.line(100, 192, "leave as soon as it falls.").recognise();
    EXPECT_THAT(read(scan), testing::HasSubstr("always did in the past, and will do"));

    // A line is no part of it because its first word is a little larger.
    Print slanted;
    slanted.lines(100, 50, tide).at(100, 86, "spring, ", 10.65);
    slanted.line(142.6, 86, "when all ships leave their harbours.", 10.03).line(150, 120, "flood");
    slanted.line(100, 150, "Figure 2: A day at the sea");
    EXPECT_THAT(read(slanted), testing::HasSubstr("always did in spring, when"));

    // A sentence may name one where its line begins.
    Print sentence;
    sentence.lines(100, 50, tide)
        .line(100, 86, "Figure 2. The moon is far away, and the sun")
        .lines(100, 98, tide);
    EXPECT_EQ(read(sentence), tide.join(' ').toStdString() + " Figure 2. The moon is far away, and the sun "
                                  + tide.join(' ').toStdString());

    Print foot;
    foot.lines(100, 50, tide).line(100, 86, "the past.").line(150, 200, "flood");
    foot.line(100, 300, "Figure 2: A day at the sea");
    EXPECT_EQ(readFrom(foot, "always", "past."), "always did in the past.");

    // A mark across a program and its caption takes in both, though a sentence goes on below them.
    Print program;
    program.line(100, 50, "print(tide)", size, Print::Typewriter).line(100, 74, "Figure 2: A day at the sea");
    program.lines(100, 98, tide);
    EXPECT_EQ(readFrom(program, "print", "sea"), "print(tide)\nFigure 2: A day at the sea");
    EXPECT_THAT(readFrom(program, "tide)", "comes"), testing::HasSubstr("\nFigure 2: A day at the sea\n"));
}

TEST(PageLayout, ReadsATableApartFromTheSentenceThatItInterrupts)
{
    const struct
    {
        QString end; ///< of the column before
        QString rest;
        std::string text;
    } columns[] = {
        {"it rises until noon, at some time in June", "or in May.",
         "it rises until noon, at some time in June or in May.\nTable 2: Tides\nShips"},
        {"it rises until noon, also in the month of", "May, as everyone who lives there can tell.",
         "it rises until noon, also in the month of May, as everyone who lives there can tell.\nTable 2: "
         "Tides"},
        {"it rises until noon, and then as follows:", "Nobody knows why it does so at that time.",
         "it rises until noon, and then as follows:\nTable 2: Tides\nNobody"},
    };
    for (const auto& [end, rest, text] : columns) {
        Print page;
        page.line(100, 120, tide[0]).line(100, 132, end).line(316, 50, "Table 2: Tides").line(316, 96, rest);
        page.line(326, 108, "Ships wait for it in a harbour, as they do");
        EXPECT_THAT(read(page), testing::HasSubstr(text));
    }

    Print within;
    within.line(100, 50, tide[0]).line(100, 62, tide[2]).line(150, 100, "Table 2: Tides");
    within.line(100, 140, "the past, when nobody had sailed any sea.");
    EXPECT_EQ(read(within), (tide[0] + ' ' + tide[2]).toStdString()
                                + " the past, when nobody had sailed any sea.\nTable 2: Tides");
}

TEST(PageLayout, ReadsAFormulaWhereItStandsThoughItIsDrawnLast)
{
    Print page;
    page.lines(100, 50, tide).line(100, 110, "so that nobody").at(230, 110, "knows why it does.").end();
    page.line(100, 122, "It is a long story that the sailors tell.").lines(100, 134, tide);
    page.at(180, 110, "x = y + z");
    EXPECT_THAT(read(page), testing::HasSubstr("so that nobody x = y + z knows why it does."));
    EXPECT_EQ(readFrom(page, "nobody", "knows"), "nobody x = y + z knows");
    EXPECT_EQ(readFrom(page, "nobody", "y + z"), "nobody x = y + z");

    // The page's number may be drawn before what stands above it.
    Print number;
    number.lines(100, 50, tide).line(250, 400, "9").lines(100, 200, {tide.first(), "the moon."});
    EXPECT_THAT(read(number), testing::HasSubstr("a day, and the moon."));
}

TEST(PageLayout, ReadsACellOfASpreadsheetWholeThoughItIsDrawnLast)
{
    Print page;
    page.line(100, 50, "A1").line(130, 50, "1 May").line(350, 50, "3.5").line(390, 50, "Tom and Mira");
    page.line(100, 86, "A2").line(130, 86, "1 May").line(190, 86, "Nothing yet").line(350, 86, "0");
    page.line(100, 120, "That is all that we have seen in this spring.");
    page.lines(190, 50, {"The first shoots have come up", "between the stones and were", "eaten at night."});
    const std::string cell = "The first shoots have come up between the stones and were eaten at night.";
    EXPECT_THAT(read(page), testing::HasSubstr(cell));
    EXPECT_EQ(readFrom(page, "The first", "at night."), cell);
}

TEST(PageLayout, ReadsASpreadsheetRowByRowThoughCellsWithSeveralLinesAreDrawnLast)
{
    const auto printCells = [](Print& page) {
        page.line(100, 50, "Date").line(150, 50, "Work").line(350, 50, "Hours");
        page.line(100, 74, "1 May").line(350, 74, "3.5");
        page.line(100, 86, "2 May").line(150, 86, "Nothing").line(350, 86, "0");
    };
    const auto printLongCell = [](Print& page) {
        page.lines(150, 62, {"The first shoots have come up", "between the stones"});
    };
    const std::string rows = "Date Work Hours\n1 May The first shoots have come up between the stones 3.5\n"
                             "2 May Nothing 0";
    Print ruled;
    for (const double y : {40, 53, 77, 89})
        ruled.rule(98, 400, y);
    printCells(ruled);
    printLongCell(ruled);
    EXPECT_EQ(read(ruled), rows);

    Print withFoot; // which is drawn first
    withFoot.rules = ruled.rules;
    withFoot.line(230, 700, "Sheet");
    printCells(withFoot);
    printLongCell(withFoot);
    EXPECT_EQ(read(withFoot), rows + "\nSheet");
}

TEST(PageLayout, ReadsAHeadingBeforeItsColumnsThoughItIsDrawnLast)
{
    Print page;
    page.line(100, 20, "The Sea 1").lines(100, 90, tide).lines(330, 90, tide);
    page.line(100, 50, "How the water comes and goes", 16);
    const QString text = tide.join(' ');
    EXPECT_EQ(read(page), "The Sea 1\nHow the water comes and goes\n" + (text + ' ' + text).toStdString());

    // Unlike the top of a second column, which a larger letter may raise above the first.
    Print columns;
    columns.lines(100, 90, tide).line(330, 84, "How the water comes and goes", 11).lines(330, 97, tide);
    EXPECT_THAT(read(columns), testing::StartsWith(text.toStdString()));
}

Print withBars(Print page, const std::vector<QRectF>& bars)
{
    findFormulaParts(page, bars);
    return page;
}

TEST(PageLayout, ReadsAFractionInItsLine)
{
    const struct
    {
        QString above, below;
        double type;
        const char* read;
    } cases[] = {{"3", "4", 7, "with 3/4 of it"},
                 {"a + b", "2c", size, "with (a + b)/(2c) of it"},
                 {"f(a + b)", "[HA]", size, "with f(a + b)/[HA] of it"},
                 {"∑x", "∑y", size, "with (∑x)/(∑y) of it"},
                 {"way", "time", size, "with way/time of it"},
                 {"1", "jωC", size, "with 1/(jωC) of it"}};
    for (const auto& [above, below, type, expected] : cases) {
        const double width = type / 2 * double(std::max(above.size(), below.size())), bar = 132 + width / 2;
        Print page;
        page.line(100, 50, "with").line(bar - type / 4 * double(above.size()), 47.5 - type / 3, above, type);
        page.line(bar - type / 4 * double(below.size()), 47.5 + 0.9 * type, below, type);
        page.line(135 + width, 50, "of it");
        if (below == u"jωC")
            page.fonts[Print::Plain] = "CMMI10"; // which has no words
        const Print whole = withBars(page, {{132, 47.5, width, 0.5}});
        EXPECT_EQ(read(whole), expected);
        if (type < size)
            EXPECT_EQ(readFrom(whole, below, "of"), "3/4 of");
        EXPECT_EQ(readFrom(whole, "with", above), std::string(expected).substr(0, strlen(expected) - 6));
        EXPECT_EQ(readFrom(whole, above, above), type < size ? "3" : above.toStdString());
        EXPECT_THAT(read(page), testing::Not(testing::HasSubstr("/")));
    }

    Print logarithm;
    logarithm.at(100, 50, "is log").at(130, 51.5, "10", 7).end().line(140, 44, "a").line(140, 57, "b");
    EXPECT_EQ(read(withBars(logarithm.line(150, 50, "of it"), {{140, 47.5, 5, 0.4}})),
              "is log₁₀ (a/b) of it");

    Print mixed; // which are no 21 thirds
    mixed.line(100, 50, "is 2").line(121, 45.2, "1", 7).line(121, 53.8, "3", 7).line(130, 50, "of it");
    EXPECT_EQ(read(withBars(mixed, {{121, 47.5, 3.5, 0.5}})), "is 2 1/3 of it");

    Print scripts; // which need no brackets
    scripts.at(100, 50, "is L").line(121, 46, "d", size).at(121, 57, "T", size).at(126, 58.5, "c", 7);
    EXPECT_EQ(read(withBars(scripts.end().line(135, 50, "of it"), {{121, 47.5, 8.5, 0.5}})),
              "is L d/T_c of it");

    Print root;
    root.line(100, 50, "is 2").line(121, 42, "1", 5).line(121, 47.5, "3", 5).line(130, 50, "of it");
    EXPECT_EQ(read(withBars(root, {{121, 43, 2.5, 0.5}})), "is 2^(1/3) of it");

    Print power; // whose own power is in the same type
    power.at(100, 50, "e").at(105, 46, "−", 7).line(109, 43.1, "x", 5).line(111.5, 41.3, "2", 5);
    power.at(110.2, 48.5, "2", 5).at(115, 50, " is").end();
    EXPECT_EQ(read(withBars(power, {{109, 44.2, 5, 0.4}})), "e^(−x²/2) is");

    Print indexed; // whose power is drawn first
    indexed.at(100, 46, "a")
        .at(105, 42, "2", 7)
        .at(105, 48, "1", 7)
        .at(102, 59, "b")
        .at(110, 52, " is")
        .end();
    EXPECT_EQ(read(withBars(indexed, {{100, 49.5, 9, 0.4}})), "a₁²/b is");

    for (const auto& [factor, expected] :
         {std::pair("X of it", "is (1/n)X of it"), std::pair("|x − y|", "is (1/n)|x − y|"),
          std::pair("Δx", "is (1/n)Δx"), std::pair("| of it", "is 1/n| of it")}) {
        Print page;
        page.at(100, 50, "is ").at(115, 46, "1", 7).end().at(115, 54.5, "n", 7).end().at(119.5, 50, factor);
        EXPECT_EQ(read(withBars(page.end(), {{115, 47.5, 3.5, 0.4}})), expected);
    }

    Print derivative; // behind a power within a power
    derivative.at(100, 50, "e")
        .at(105, 46, "x", 7)
        .at(108.5, 43, "2", 5)
        .line(113, 43, "d")
        .at(118, 39, "n", 7);
    derivative.end().at(114, 57, "dx").line(130, 50, "of it");
    EXPECT_EQ(read(withBars(derivative, {{113, 47.5, 11, 0.4}})), "e^(x²) dⁿ/dx of it");

    Print underlined; // with a bullet that stands higher than its words
    underlined.line(100, 50, "Tides").at(100, 61.8, "▶").line(105, 63, " Water comes and goes");
    EXPECT_EQ(read(withBars(underlined, {{100, 53, 25, 0.5}})), "Tides\n▶ Water comes and goes");
}

TEST(PageLayout, ReadsTheFractionsOfAPower)
{
    Print small; // close below a line, and with an index and a power that have no smaller type
    small.line(100, 38, "The sea is").at(100, 50, "e").at(105, 45.5, "−", 7).end().at(111, 41.6, "x", 5);
    small.at(113.5, 43.2, "i", 5).end().at(109.5, 48.9, "2σ", 5).at(114.5, 47.4, "2", 5).at(118, 50, " or");
    EXPECT_EQ(read(withBars(small.end(), {{109.5, 43.7, 7.5, 0.4}})), "The sea is\ne^(−x_i/(2σ²)) or");

    Print density; // whose brackets are as large as the letters of the line
    density.at(100, 50, "e").at(105, 45.7, "−", 7).end().at(109, 43, "1", 5).end().at(109, 48.1, "2", 5);
    density.end().at(112, 46.4, "(").end().at(117.5, 42.5, "x", 5).end().at(117.5, 48.1, "σ", 5).end();
    density.at(120.5, 46.4, ")").at(125.5, 41.4, "2", 5).end().at(128.5, 50, " is").end();
    EXPECT_EQ(read(withBars(density, {{109, 43.9, 2.5, 0.4}, {117.5, 43.9, 2.5, 0.4}})),
              "e^(−(1/2)(x/σ)²) is");

    Print utility; // far above an index, and with some room before it
    utility.at(100, 50, "of x").at(122, 42.3, "1", 6).end().at(122, 48.5, "2", 6).end();
    utility.at(120, 53.3, "i", 7).at(126, 50, " or y").at(153, 42.3, "1", 6).end().at(153, 48.5, "2", 6);
    EXPECT_EQ(
        read(withBars(utility.end().at(157, 50, " is").end(), {{122, 43.2, 3, 0.4}, {153, 43.2, 3, 0.4}})),
        "of x_i^(1/2) or y^(1/2) is");

    Print mean; // far above the line, behind a large bracket
    mean.at(100, 50, "as ").at(115, 50, "(", size, Print::LargeSigns).end().at(120, 43, "a").end();
    mean.at(120, 57, "b").end().at(125, 50, ")", size, Print::LargeSigns).at(130.5, 35.4, "1", 5).end();
    mean.at(130.5, 40.4, "p", 5).end().at(136, 50, "+ x is").end();
    EXPECT_EQ(read(withBars(mean, {{120, 47.3, 5, 0.4}, {130.5, 36.3, 2.5, 0.4}})), "as (a/b)^(1/p) + x is");

    Print index;
    index.at(100, 50, "of x").at(120, 48.6, "n", 5).end().at(120, 53.7, "2", 5).at(123.5, 50, " is").end();
    EXPECT_EQ(read(withBars(index, {{120, 49.5, 2.5, 0.4}})), "of x_(n/2) is");
}

TEST(PageLayout, ReadsWhatARootIsTakenOf)
{
    const struct
    {
        QString index, radicand;
        const char* read;
    } cases[] = {{"", "n", "where √n is"},  {"", "(n)", "where √(n) is"}, {"", "a + b", "where √(a + b) is"},
                 {"3", "n", "where ∛n is"}, {"n", "c", "where ⁿ√c is"},   {"q", "c", "where ^q√c is"}};
    for (const auto& [index, radicand, expected] : cases) {
        const double width = size / 2 * double(radicand.size());
        Print page; // TeX hangs the sign from its bar
        page.at(100, 50, "where ").at(130, 42, "√").end().at(130, 46, index, 5).at(135, 50, radicand);
        page.at(135 + width, 50, " is").end();
        EXPECT_EQ(read(withBars(page, {{135, 41.5, width, 0.4}})), expected);
    }

    Print density; // whose root comes before what it divides
    density.at(100, 50, "is ").at(115, 49, "√", 7).end().at(120, 46, "1", 7).end().at(118.5, 55, "2π", 7);
    density.at(126, 50, " of it").end();
    EXPECT_EQ(read(withBars(density, {{115, 47.5, 10.5, 0.4}, {118.5, 48.8, 7, 0.4}})), "is 1/√(2π) of it");

    Print apart; // likewise, and far below the fraction's bar
    apart.at(100, 50, "is ")
        .at(115, 50, "√")
        .end()
        .line(117, 46, "x−y")
        .line(120, 59.5, "a")
        .line(120, 71, "b");
    apart.line(125, 63.5, "+c").line(137, 50, " of it");
    EXPECT_EQ(read(withBars(apart, {{115, 47.5, 20, 0.4}, {120, 49.5, 15, 0.4}, {120, 61, 5, 0.4}})),
              "is (x−y)/√(a/b+c) of it");

    Print quotient; // whose bar begins where that of the root does, as browsers print it
    quotient.at(100, 50, "is 2").at(120, 51.8, "√").end().line(125.8, 42.3, "m").line(125.8, 58.8, "k");
    quotient.line(132, 50, ", and");
    EXPECT_EQ(read(withBars(quotient, {{125, 35.5, 6.6, 0.4}, {125.8, 47.5, 5, 0.4}})), "is 2√(m/k), and");

    Print zeros; // which are told by the room before the root
    zeros.at(100, 50, "is ").line(115, 43, "b ±").line(132.3, 43, "√").line(137.3, 43, "c");
    zeros.line(123, 57, "2a").line(145, 50, "of it");
    EXPECT_EQ(read(withBars(zeros, {{115, 47, 27.3, 0.4}, {137.3, 33.5, 5, 0.4}})), "is (b ± √c)/(2a) of it");

    Print next; // above another fraction
    next.at(100, 50, "is ").at(115, 50, "√").end().line(117, 46, "x−y").line(120, 59, "b+c");
    next.line(137, 50, " of it")
        .line(100, 76, "or")
        .line(120, 72, "a")
        .line(120, 83, "b")
        .line(130, 76, "of it");
    EXPECT_EQ(read(withBars(next, {{115, 47.5, 20, 0.4}, {120, 49.5, 15, 0.4}, {120, 73.5, 5, 0.4}})),
              "is (x−y)/√(b+c) of it or a/b of it");

    Print share; // and so does this sum
    share.at(100, 50, "is ").at(115, 55, "∑", 7).end().at(118.5, 46, "a", 7).end().at(118.5, 55, "2x", 7);
    share.at(126, 50, " of it").end();
    EXPECT_EQ(read(withBars(share, {{115, 48.8, 10.5, 0.4}})), "is a/(∑2x) of it");

    Print above; // another that is taken of less
    above.at(100, 50, "is ").at(115, 42, "√").end().line(120, 50, "a+b");
    above.at(100, 69, "or ").at(115, 61, "√").end().line(120, 69, "c");
    EXPECT_EQ(read(withBars(above, {{120, 41.5, 15, 0.4}, {120, 60.5, 5, 0.4}})), "is √(a+b)\nor √c");

    Print broken; // whose sign comes before the end of the line above
    broken.line(100, 50, "the water rises by").at(100, 54, "√").end().line(195, 50, "(1 +");
    broken.line(105, 62, "5) metres");
    EXPECT_EQ(read(withBars(broken, {{105, 53.5, 5, 0.4}})), "the water rises by (1 + √5) metres");
}

TEST(PageLayout, ReadsTheLimitsOfASumBesideItsSign)
{
    const struct
    {
        QString sign, above, below;
        double foot; ///< TeX hangs some signs from above their line
        const char* read;
    } cases[] = {{"∑", "n", "i=1", 40.5, "is ∑_(i=1)ⁿ x of"}, {"∏", "n", "i=1", 50, "is ∏_(i=1)ⁿ x of"},
                 {"⋃", "", "i∈I", 50, "is ⋃_(i∈I) x of"},     {"∑", "n", "", 50, "is ∑ⁿ x of"},
                 {"∬", "", "D", 50, "is ∬_D x of"},           {"=", "D", "", 50, "is =^D x of"},
                 {"→", "P", "n→∞", 50, "is →_(n→∞)^P x of"}};
    for (const auto& [sign, above, below, foot, expected] : cases) {
        Print page;
        page.at(100, 50, "is ").at(120, foot, sign).end();
        page.at(122.5 - 1.75 * double(above.size()), 37.5, above, 7).end();
        page.at(122.5 - 1.75 * double(below.size()), 62, below, 7).end().at(130, 50, "x of").end();
        EXPECT_EQ(read(withBars(page, {})), expected);
    }

    Print parted; // whose upper limit begins before the sign
    parted.at(100, 50, "is ").at(117, 37.5, "n", 7).at(120, 50, "∑").at(120.5, 37.5, "−1", 7).end();
    parted.at(117, 62, "i=1", 7).end().at(130, 50, "x of").end();
    EXPECT_EQ(read(withBars(parted, {})), "is ∑_(i=1)ⁿ⁻¹ x of");

    Print power; // in its upper limit, before the sign
    power.at(100, 50, "is ").at(119, 37.5, "2", 7).end().at(122.5, 34.4, "k", 5).end().at(120, 50, "∑").end();
    power.at(117, 62, "i=1", 7).end().at(130, 50, "x of").end();
    EXPECT_EQ(read(withBars(power, {})), "is ∑_(i=1)^(2^k) x of");

    Print first; // marked from its upper limit on, which the file has first
    first.at(122, 37.5, "n", 7).end().at(120, 50, "∑").end().at(117, 62, "i=1", 7).end();
    EXPECT_EQ(readFrom(withBars(first.at(130, 50, "x is").end(), {}), "n", "x"), "∑_(i=1)ⁿ x");
    EXPECT_EQ(readFrom(withBars(first, {}), "n", "1"), "∑_(i=1)ⁿ");

    Print arrow; // that TeX makes of two
    arrow.at(100, 50, "is ")
        .at(121, 44, "d", 7)
        .end()
        .at(117, 50, "←")
        .at(121, 50, "−")
        .at(132, 50, "of")
        .end();
    putSignsInLine(arrow, std::vector<quint32>(arrow.text.size()));
    EXPECT_EQ(read(withBars(arrow, {})), "is ←^d of");

    Print rows; // both below their sum
    rows.at(100, 50, "is ").at(120, 50, "∑").end().at(115, 62, "i<n", 7).end().at(115, 69, "j<m", 7).end();
    EXPECT_EQ(read(withBars(rows.at(130, 50, "x of").end(), {})), "is ∑_(i<n j<m) x of");

    Print constant; // at the foot of a bracket that is hardly taller than its line
    constant.at(100, 50, "as ").at(115, 50, "(", size, Print::LargeSigns).end().at(120, 46, "a", 7).end();
    constant.at(120, 54.5, "b", 7).end().at(123.5, 50, ")", size, Print::LargeSigns).at(128.5, 57, "T", 7);
    EXPECT_EQ(read(withBars(constant.at(132, 50, " is").end(), {{120, 47.5, 3.5, 0.4}})), "as (a/b)_T is");

    Print reciprocals; // beside whose fraction stands nothing but the sum
    reciprocals.at(120, 50, "∑").end().at(120.75, 62, "n", 7).end().line(130, 44, "1").line(130, 57, "n");
    EXPECT_EQ(read(withBars(reciprocals, {{130, 47.5, 5, 0.4}})), "∑ₙ 1/n");

    Print words;
    words.at(100, 50, "is max").at(113.75, 61, "all x", 7).end().at(135, 50, "y of").end();
    EXPECT_EQ(read(withBars(words, {})), "is max_(all x) y of");

    const QString brace = "\u2060 \u2060\u2060 \u2060";
    Print below, above, square, half, hidden;
    below.at(100, 50, "is ").at(115, 50, "a+a").end().at(0, 0, brace).end().at(120.75, 64, "n", 7).end();
    below.at(135, 50, "of").end();
    hidden.at(100, 50, "is ").at(115, 50, "a+a").end().at(0, 0, brace + brace).end();
    hidden.at(120.75, 64, "n", 7).end().at(135, 50, "of").end();
    above.at(100, 50, "is ").end().at(120.75, 34, "n", 7).end().at(0, 0, brace).end();
    above.at(115, 50, "a+a").at(135, 50, "of").end();
    square.at(100, 50, "is ").at(115, 50, "a+a").at(130, 46, "2", 7).end().at(0, 0, brace).end();
    square.at(122.5, 64, "n", 7).end().at(137, 50, "of").end();
    half.at(100, 50, "is ").line(115, 43, "a").line(115, 57, "b").at(122, 50, "mv").end().at(0, 0, brace);
    half.end().at(121.75, 68, "n", 7).end().at(137, 50, "of").end();
    const std::vector<QRectF> bar{{115, 47.5, 5, 0.4}};
    for (auto [page, bars, expected] : {std::tuple(below, std::vector<QRectF>(), "is (a+a)ₙ of"),
                                        {above, {}, "is (a+a)ⁿ of"},
                                        {square, {}, "is (a+a²)ₙ of"},
                                        {half, bar, "is ((a/b)mv)ₙ of"},
                                        {hidden, {}, "is a+a n of"}}) {
        for (int at = 0; at < page.text.size(); ++at) {
            if (page.text[at] == u'\u2060')
                page.letters[at] = {};
        }
        EXPECT_EQ(read(withBars(page, bars)), expected);
    }

    Print footnote; // which is read before the last line
    footnote.lines(100, 50, tide).line(100, 86, "the past.");
    footnote.line(110, 98, "Ships wait for it in their harbours, all").at(100, 400, "1A note on ", 7).end();
    footnote.at(151.5, 391.3, "n", 5).end().at(150, 400, "∑", 7).end().at(148, 408.4, "i=1", 5).end();
    footnote.at(157, 400, "x is", 7).end();
    EXPECT_EQ(readFrom(withBars(footnote, {}), "n\r\n∑", "x is"), "∑_(i=1)ⁿ x is");

    Print limit;
    limit.at(100, 50, "is lim").at(116, 56, "n→∞", 7).end().at(134, 50, "x of").end();
    EXPECT_EQ(read(withBars(limit, {})), "is lim_(n→∞) x of");
    EXPECT_EQ(readFrom(withBars(limit, {}), "∞", "x"), "lim_(n→∞) x");
    EXPECT_EQ(readFrom(withBars(limit, {}), "is", "lim"), "is lim_(n→∞)");
    EXPECT_EQ(readFrom(withBars(limit, {}), "lim", "lim"), "lim");

    Print formulas; // on a page without any other text
    for (const double y : {50, 90}) {
        formulas.at(100, y, "x").at(105, y + 1.5, "i", 7).at(110, y, "= ").at(119, y - 12.5, "n", 7);
        formulas.at(122.5, y - 11, "j", 5).end().at(120, y, "∑").end().at(117, y + 12, "i=1", 7).end();
        formulas.at(130, y, "x").at(135, y - 4, "2", 7).at(134.5, y + 2.5, "i", 7).end();
    }
    for (Letter& letter : formulas.letters)
        letter.box.setHeight(1.25 * letter.box.height());
    EXPECT_EQ(read(withBars(formulas, {})), "x_i = ∑_(i=1)^(n_j) x_i² x_i = ∑_(i=1)^(n_j) x_i²");

    Print integral; // which leans over its lower limit
    integral.at(100, 50, "so ∫")
        .at(120, 44.5, "1", 7)
        .end()
        .at(116.5, 55, "0", 7)
        .end()
        .at(125, 50, "f")
        .end();
    EXPECT_EQ(read(integral), "so ∫₀¹ f");

    Print mixed; // whose minus and sign are of other fonts, in other sizes, than the letters
    mixed.at(100, 50, "so ").at(115, 50, "∫", 9).at(120, 41, "1", 7.6).end();
    mixed.at(117, 58, "−", 7.9).at(121, 58, "x", 7.6).end().at(127, 50, "f").end();
    EXPECT_EQ(read(withBars(mixed, {})), "so ∫₋ₓ¹ f");
}

TEST(PageLayout, ReadsTheRowsInALargeBracketInOrder)
{
    Print matrix; // whose brackets are drawn in pieces
    matrix.at(100, 50, "B = ").at(120, 29.5, "⎡", size, Print::LargeSigns).end();
    matrix.at(120, 47.5, "⎣", size, Print::LargeSigns).end();
    matrix.at(125, 36, "1").line(140, 36, "2").at(125, 50, "3").line(140, 50, "4").at(125, 64, "5");
    matrix.line(140, 64, "6").at(145, 29.5, "⎤", size, Print::LargeSigns).end();
    matrix.at(145, 47.5, "⎦", size, Print::LargeSigns).line(155, 50, "is");
    putSignsInLine(matrix, std::vector<quint32>(matrix.text.size()));
    matrix = withBars(matrix, {});
    EXPECT_EQ(read(matrix), "B = [1 2; 3 4; 5 6] is");
    EXPECT_EQ(readFrom(matrix, "1", "4"), "1 2; 3 4");

    Print standing; // as LuaTeX draws them
    standing.at(100, 50, "B = ").at(120, 45.6, "⎡").at(120, 50, "⎢").end().line(120, 64.2, "⎣");
    standing.line(125, 36, "1 2").line(125, 50, "3 4").line(125, 64, "5 6");
    standing.at(145, 45.6, "⎤").at(145, 50, "⎥").end().at(145, 64.2, "⎦").line(155, 50, "is");
    standing.fonts[Print::Plain] = "LatinModernMath-Regular";
    putSignsInLine(standing, std::vector<quint32>(standing.text.size()));
    EXPECT_EQ(read(withBars(standing, {})), "B = [1 2; 3 4; 5 6] is");

    Print rotation; // with an entry whose sign stands apart from its word
    rotation.at(100, 50, "B = ").at(120, 50, "(", size, Print::LargeSigns).end();
    rotation.at(125, 43, "cos a ").at(162, 43, "− ").at(168.7, 43, "sin a").end();
    rotation.at(125, 57, "sin a ").at(165, 57, "cos a").end().line(195, 50, ")", size, Print::LargeSigns);
    EXPECT_EQ(read(withBars(rotation, {})), "B = (cos a −sin a; sin a cos a)");

    Print cases;
    cases.at(100, 50, "f = ").at(120, 50, "{", size, Print::LargeSigns).end();
    cases.line(125, 36, "1 if x = 0").line(125, 50, "2 if x = 1").line(125, 64, "3 if not");
    EXPECT_EQ(read(withBars(cases, {})), "f = {1 if x = 0\n2 if x = 1\n3 if not");

    Print binomial; // within a sentence
    binomial.at(100, 50, "is ").at(115, 50, "(", size, Print::LargeSigns).end().line(120, 46, "n", 7);
    binomial.line(120.5, 53.8, "k", 7).at(125, 50, ")", size, Print::LargeSigns).line(130, 50, "p");
    EXPECT_EQ(read(withBars(binomial, {})), "is (n; k)p");

    Print dots; // each drawn by itself
    dots.at(100, 50, "A = ").at(120, 41.9, "(", size, Print::LargeSigns).end().line(125, 43, "a b");
    for (const double x : {125, 135}) {
        for (int dot = 0; dot < 3; ++dot)
            dots.line(x + (x > 125 ? 4 * dot : 0), 52 + 3 * dot, ".");
    }
    dots.line(150, 41.9, ")", size, Print::LargeSigns);
    putSignsInLine(dots, std::vector<quint32>(dots.text.size()));
    EXPECT_EQ(read(withBars(dots, {})), "A = (a b; ⋮ ⋱)");
}

TEST(PageLayout, ReadsSignsThatOfficeProgramsAndBrowsersEnlarge)
{
    const auto readEnlarged = [](Print page, const QString& font) {
        page.fonts.push_back(font);
        for (int at = 0; at < page.text.size(); ++at)
            page.letters[at].font =
                QString("∑∫([])").contains(page.text[at]) ? int(page.fonts.size()) - 1 : Print::Plain;
        putSignsInLine(page, std::vector<quint32>(page.text.size()));
        return read(withBars(page, {}));
    };
    for (const QString& sign : {"∑", "∫"}) { // lower than their line, as they are drawn around its middle
        Print page;
        page.at(100, 50, "is ").at(117, 51.5, sign, 15).end().at(113.5, 60.5, "−100", 7).end();
        page.at(119, 36.5, "n", 7).end().at(130, 50, "x of").end();
        EXPECT_EQ(readEnlarged(page, "OpenSymbol"), "is " + sign.toStdString() + "₋₁₀₀ⁿ x of");
    }

    Print matrix;
    matrix.at(100, 50, "is ").at(115, 54, "[", 25).end().at(128, 43, "1").at(143, 43, "2").end();
    matrix.at(128, 57, "3").at(143, 57, "4").end().at(148, 54, "]", 25).end().at(164, 50, "of").end();
    EXPECT_EQ(readEnlarged(matrix, "OpenSymbol"), "is [1 2; 3 4] of");
    for (Letter& letter : matrix.letters) { // browsers have taller brackets in type of the same size
        letter.foot = letter.size > size ? 50 : letter.foot;
        letter.size = std::min(letter.size, size);
    }
    EXPECT_EQ(readEnlarged(matrix, ""), "is [1 2; 3 4] of");

    Print vector; // whose lower row is close to the line
    vector.at(100, 50, "is ").at(115, 50, "(").end().line(125, 44.3, "x").line(125, 52.5, "y");
    vector.at(135, 50, ")").at(145, 50, "of").end();
    EXPECT_EQ(readEnlarged(vector, ""), "is (x; y) of");
}

TEST(PageLayout, PartsADisplayedFormulaFromItsSentence)
{
    Print page;
    page.lines(100, 50, tide)
        .line(100, 86, "the past is")
        .line(180, 98, "x = a + b,")
        .line(180, 110, "y = a");
    page.line(100, 122, "where a is as high as").line(110, 134, "b = 2 is low.");
    EXPECT_EQ(read(page), tide.join(' ').toStdString()
                              + " the past is\nx = a + b,\ny = a\nwhere a is as high as b = 2 is low.");
}

TEST(PageLayout, ReadsASumWithLimitsBelowAFractionsBar)
{
    Print page;
    page.at(100, 50, "is ").at(123, 44, "a").end().at(115, 59, "∑").at(120, 52.8, "n", 7).end();
    page.at(120, 61.5, "i=1", 7).end().at(130.5, 59, "x").end().at(138, 50, " of it").end();
    EXPECT_EQ(read(withBars(page, {{115, 47.3, 20.5, 0.4}})), "is a/(∑_(i=1)ⁿx) of it");

    Print above; // where the limits are nearer to the bar than what is summed
    above.at(100, 50, "is ").at(116, 35, "∑").end().at(116, 45, "i", 7).end().at(122, 35, "x").end();
    above.at(119, 59, "a").end().at(131, 50, "of it").end();
    EXPECT_EQ(read(withBars(above, {{115, 47.3, 13, 0.4}})), "is (∑_i x)/a of it");
}

TEST(PageLayout, ReadsAFractionWithinAnothersFraction)
{
    Print page;
    page.at(100, 50, "is ").end().at(125, 45, "a").end().at(115, 57, "b+").end().at(133.2, 53, "c", 7).end();
    page.at(128, 62.5, "d+", 7).end().at(137.2, 59, "e", 5).end().at(137.2, 65.5, "f", 5).end();
    page.line(150, 50, "of it");
    EXPECT_EQ(read(withBars(page, {{115, 47.3, 26, 0.4}, {127, 54.5, 14, 0.4}, {136, 60.3, 5, 0.4}})),
              "is a/(b+c/(d+e/f)) of it");

    Print last; // with nothing beside the inner one
    last.at(100, 50, "is ").at(116, 44, "a").end().at(116.5, 54, "b", 7).end().line(116.5, 62, "c", 7);
    EXPECT_EQ(read(withBars(last, {{115, 47.3, 7, 0.4}, {116.5, 55.5, 4, 0.4}})), "is a/(b/c)");
}

TEST(PageLayout, ReadsAFractionWhoseSidesAreDrawnInTurns)
{
    // The index of the upper sum stands in the middle above the lower one, which comes next in the file.
    Print page;
    page.at(100, 50, "is 2").end().at(121, 43, "∑").at(126, 45.5, "i", 7).end().at(123.5, 57, "∑").end();
    page.at(131, 43, "x").at(136, 44.5, "i", 7).at(140, 43, "w").end().at(129, 58, "i", 7).end();
    page.at(134, 57, "w").end().at(148, 50, " of it").end();
    EXPECT_EQ(read(withBars(page, {{121, 47.3, 24, 0.4}})), "is 2(∑_i x_i w)/(∑_i w) of it");
}

TEST(PageLayout, ReadsTheNumberOfAnItemFirstThoughTheTextHasItAmidItsFormula)
{
    Print sum;
    sum.line(120, 45.2, "1", 7).at(120, 53.8, "2", 7).line(128, 50, "+").line(138, 45.2, "1", 7);
    sum.at(100, 50, "a) ").at(138, 53.8, "4", 7).at(146, 50, "=").end();
    const Print sums = withBars(sum, {{120, 47.5, 3.5, 0.4}, {138, 47.5, 3.5, 0.4}});
    EXPECT_EQ(read(sums), "a) 1/2 + 1/4 =");
    EXPECT_EQ(readFrom(sums, "a)", "="), "a) 1/2 + 1/4 =");

    Print roots; // TeX hangs the signs from their bars
    roots.at(120, 42, "√").end().at(125, 50, "9 + ").at(145, 42, "√").end();
    roots.at(100, 50, "b) ").at(150, 50, "4").end();
    EXPECT_EQ(read(withBars(roots, {{125, 41.5, 5, 0.4}, {150, 41.5, 5, 0.4}})), "b) √9 + √4");

    Print whole; // before the number, to which a mark from there to the end goes back
    whole.at(120, 50, "x = ").line(140, 45.2, "3", 7).line(140, 53.8, "4", 7).line(100, 50, "c)");
    EXPECT_EQ(readFrom(withBars(whole, {{140, 47.5, 3.5, 0.4}}), "4", "c"), "c) x = 3/4");

    Print angles;
    angles.line(120, 50, "2x = 90").at(100, 50, "I ").at(180, 50, "II ").line(200, 50, "x = y");
    EXPECT_EQ(read(withBars(angles, {})), "I 2x = 90 II x = y");

    Print current; // which is no number
    current.at(100, 50, "is ").line(115, 46, "U + V", 7).at(122, 54, "I", 7).at(135, 50, " of it").end();
    EXPECT_EQ(read(withBars(current, {{115, 47.8, 17.5, 0.4}})), "is (U + V)/I of it");
}

TEST(PageLayout, ReadsAFractionThatStandsAloneButNoNumbersThatAreAddedInWriting)
{
    const std::vector<QRectF> bar{{100, 47.5, 10, 0.4}};
    Print alone;
    alone.line(100, 44, "12").line(100, 57, "25");
    EXPECT_EQ(read(withBars(alone, bar)), "12/25");

    Print added;
    added.line(100, 32, "13").line(100, 44, "12").line(100, 57, "25");
    EXPECT_THAT(read(withBars(added, bar)), testing::Not(testing::HasSubstr("/")));

    Print framed;
    framed.line(100, 44, "12").line(100, 57, "25");
    EXPECT_THAT(read(withBars(framed, {bar[0], {100, 34.5, 10, 0.4}})),
                testing::Not(testing::HasSubstr("/")));

    Print next; // below a full line that goes on in it
    next.line(100, 30, "The ships that wait for the tide go at v =");
    next.line(100, 41, "a+b", 7).line(100, 49, "c+d", 7);
    EXPECT_EQ(read(withBars(next, {{100, 42.5, 10.5, 0.4}})),
              "The ships that wait for the tide go at v = (a+b)/(c+d)");
}

TEST(PageLayout, ReadsRootsAndFractionsWithOthersRightBelow)
{
    Print roots; // whose bars begin at the same place
    roots.at(100, 42, "√").end().line(105, 50, "49 is").at(100, 54, "√").end().line(105, 62, "9 is");
    EXPECT_EQ(read(withBars(roots, {{105, 41.5, 10, 0.4}, {105, 53.5, 5, 0.4}})), "√49 is √9 is");

    Print fraction; // between whose sides the text has the sign of the next line's root
    fraction.at(100, 50, "is ").line(115, 46, "3", 7).at(100, 56, "√").at(115, 54.5, "4", 7).end();
    fraction.line(105, 64, "2 is");
    EXPECT_EQ(read(withBars(fraction, {{115, 47.8, 3.5, 0.4}, {105, 55.5, 5, 0.4}})), "is 3/4 √2 is");
}

TEST(PageLayout, ReadsALineOverOrUnderLettersAsTheirs)
{
    Print mean;
    mean.line(100, 50, "The mean x of A and B is their");
    EXPECT_EQ(read(withBars(mean, {{145, 44, 5, 0.4}})), "The mean x̄ of A and B is their");
    EXPECT_EQ(read(withBars(mean, {{165, 42, 35, 0.4}})), "The mean x of A and B is their");
    EXPECT_EQ(read(withBars(mean, {{145, 53, 5, 0.4}})), "The mean x of A and B is their");

    Print wage;
    wage.fonts[Print::Bold] = "CMMI10";
    wage.at(100, 50, "The wage ").at(145, 50, "w", size, Print::Bold).at(150, 52, "st", 7);
    wage.line(157, 50, " of A");
    EXPECT_EQ(read(withBars(wage, {{145, 52, 5, 0.4}})), "The wage w̲ₛₜ of A");
    EXPECT_EQ(read(withBars(wage, {{145, 44, 5, 0.4}})), "The wage w̄ₛₜ of A");

    Print both;
    both.line(100, 50, "But A ∪ B is");
    EXPECT_EQ(read(withBars(both, {{120, 42, 25, 0.4}})), "But (A ∪ B)̄ is");
    EXPECT_EQ(read(withBars(both, {{120, 42, 25, 0.4}, {120, 53, 25, 0.4}})), "But A ∪ B is"); // in a frame
}

TEST(PageLayout, ReadsAnArrowOverLettersAsTheirs)
{
    Print page; // the second arrow is wider than its letter, and has an index behind it
    page.at(100, 50, "is ").at(115, 43, "→").at(115, 50, "AB +").at(140, 43, "→").at(142.5, 50, "v");
    page.at(150, 51.5, "i", 7).at(153.5, 50, " or").end();
    for (const int arrow : {3, 8})
        page.letters[arrow].box.setWidth(10);
    EXPECT_EQ(read(withBars(page, {})), "is (AB)⃗ + v⃗_i or");
}

TEST(PageLayout, ReadsWhatQtPdfHasInAnotherOrderFromLeftToRight)
{
    // Office programs draw the signs of another font last.
    Print signs;
    signs.at(100, 50, "Mark it with ")
        .at(171, 50, " or ")
        .at(198, 50, " here. ")
        .at(165, 50, "✓")
        .at(192, 50, "✗");
    EXPECT_EQ(read(signs.end()), "Mark it with ✓ or ✗ here.");

    Print wide; // with words that would pass for a note in the margin
    wide.lines(100, 50, tide)
        .at(100, 86, "the past, which is the reason why a tide")
        .at(314, 86, "32 lower.");
    wide.at(304, 86, "≈", size, Print::Typewriter).end().lines(100, 98, tide);
    EXPECT_THAT(read(wide), testing::HasSubstr("why a tide ≈ 32 lower."));

    Print hindi; // with marks that take no room, to the left of their letters' right edge
    hindi.at(100, 50, "म")
        .at(102, 50, "े")
        .at(105, 50, "टा (")
        .at(130, 50, " )")
        .at(125, 50, "AB")
        .at(140, 50, " है");
    for (int at = 0; at < hindi.text.size(); ++at) {
        if (hindi.text[at].isMark())
            hindi.letters[at].box.setWidth(0);
    }
    EXPECT_EQ(read(hindi.end()), "मेटा (AB) है");

    Print sounds;
    sounds.at(100, 50, "niño [ ni o]").at(130, 50, "ˈ").at(145, 50, "ɲ");
    EXPECT_EQ(read(sounds.end()), "niño [ˈniɲo]");
}

TEST(PageLayout, ReadsAnIndexBeforeThePowerAboveIt)
{
    Print sulphate; // as TeX draws it
    sulphate.at(100, 50, "An SO").at(125, 46, "2−", 7).at(125, 52.5, "4", 7).at(133, 50, " ion").end();
    EXPECT_EQ(read(sulphate), "An SO₄²⁻ ion");
    EXPECT_EQ(readFrom(sulphate, "SO", "4"), "SO₄²⁻"); // marked up to the index, which the file has last

    Print others;
    others.at(100, 50, "CO").at(110, 51, "2", 7).at(113.5, 50, " of x").at(138.5, 46, "2", 7);
    others.at(138.5, 52.5, "ij", 7).at(146, 50, "y").at(151, 52, "k", 7).at(154.5, 50, " is").end();
    EXPECT_EQ(read(others), "CO₂ of x_(ij)²yₖ is");

    Print sign; // as an index
    sign.at(100, 50, "as y").at(120, 46, "r", 7).at(120, 52.5, "−", 7).at(127, 50, " is").end();
    EXPECT_EQ(read(sign), "as y₋^r is");

    Print tight; // as in a fraction, which is wider than its room in the line
    tight.at(100, 50, "as x").at(120.3, 46, "2", 7).at(120, 52.5, "1 ", 7).at(125, 50, "+ y").end();
    EXPECT_EQ(read(tight), "as x₁² + y");

    Print slanted; // with a gap for what leans into it
    slanted.at(100, 50, "as V").at(121.5, 46, "−1", 7).at(128.5, 50, "and x").at(153.5, 52.5, "j", 7);
    slanted.at(157, 50.2, "′", 5).at(159.5, 50, " is").end();
    EXPECT_EQ(read(slanted), "as V⁻¹and x_(j′) is");
    for (const auto& [mark, text] : {std::pair("a", "packaging^a"), std::pair("12", "packaging¹²")}) {
        Print note; // behind a blank
        note.at(100, 50, "packaging ").at(147.5, 45.5, mark, 7).end();
        EXPECT_EQ(read(note), text);
    }
    Print word;
    word.at(100, 50, "as δP").at(127.8, 46, "n+k", 7).at(140, 50, "and ST").at(171.5, 52.5, "u", 7);
    word.at(175, 50, " of ε").at(201.5, 46, "n+1", 7).end();
    EXPECT_EQ(read(word), "as δP^(n+k) and ST_u of εⁿ⁺¹");
    Print mean;
    mean.at(100, 50, "The mean Y").at(150, 51.5, "··", 7).at(157, 50, " of ∇").at(182, 51.5, "θ", 7);
    mean.at(185.5, 50, " or Z").at(210.5, 51.5, "⋯", 7).end();
    EXPECT_EQ(read(mean), "The mean Y_(··) of ∇_θ or Z_⋯");

    Print typed; // as people type it
    typed.at(100, 50, "∗p of HbA").at(145, 51.5, "1c", 7).at(152, 50, " a ∗ b").end();
    EXPECT_EQ(read(typed), "*p of HbA1c a ∗ b");

    Print hyphen;
    hyphen.at(100, 50, "When noise is well-behaved, the p").at(265, 51.5, "1", 7).at(268.5, 50, "-").end();
    hyphen.line(100, 62, "regularized least squares are usual.");
    EXPECT_EQ(read(hyphen), "When noise is well-behaved, the p₁-regularized least squares are usual.");

    Print century; // the file has a line's end before the hyphen
    century.at(100, 50, "In the trade of the late and the early 19").at(305, 46, "th", 7).end();
    century.at(312, 50, "-").end().line(100, 62, "century, fol. 17").at(180, 58, "r", 7).end();
    EXPECT_EQ(read(century), "In the trade of the late and the early 19th-century, fol. 17r");
}

TEST(PageLayout, ReadsWhatIsRaisedAsAPower)
{
    const struct
    {
        QString before, raised, after;
        std::string text;
    } cases[] = {
        {"about 10", "5.0 − 4.76", " = 1.74", "about 10^(5.0 − 4.76) = 1.74"},
        {"on e", "−kt", " and x", "on e^(−kt) and x"},
        {"so θ", "(t)", "X is", "so θ^(t)X is"},
        {"as F", "∗n", " or", "as F^(∗n) or"},
        {"as F", "*n", " or", "as F^(*n) or"},
        {"as F", "∗2", " or", "as F^(∗2) or"},
        {"as in Lee", "∗2", " or", "as in Lee∗2 or"},
        {"は", "*2", "）", "は*2）"},
        {"as in Lee", "*,1", " or", "as in Lee*,¹ or"},
        {"a prime p", "k", "q", "a prime p^k q"},
        {"it was 5.4.", "2,4", " Then", "it was 5.4.²,⁴ Then"},
        {"the n", "th", " term", "the nth term"},
        {"all", "②", " of it", "all② of it"},
        {"as HO", "·", " is", "as HO· is"},
        {"to +", "m", "x", "to +mx"},
        {"to →", "m", "x", "to →^m x"},
        {"to ∂", "α", " f", "to ∂^α f"},
        {"", "14", "C decays", "¹⁴C decays"},
        {"at 45", "◦", " or", "at 45° or"},
        {"at 0 ", "◦", "C and", "at 0 °C and"},
        {"in (", "◦", "C) and", "in (°C) and"},
        {"at 37", "o", "C and", "at 37°C and"},
        {"", "14", "See the map", "¹⁴ See the map"},
        {"", "1", "/2 a cup", "1/2 a cup"},
    };
    for (const auto& [before, raised, after, text] : cases) {
        Print page;
        const double x = 100 + 5 * double(before.size());
        if (!before.isEmpty())
            page.at(100, 50, before);
        page.at(x, 46, raised, 7).at(x + 3.5 * double(raised.size()), 50, after).end();
        EXPECT_EQ(read(page), text);
    }
}

TEST(PageLayout, ReadsPowersBetweenLinesThatStandClose)
{
    Print page;
    for (const double y : {50, 60, 70})
        page.line(100, y, "the water comes and goes twice a day, and");
    page.at(100, 80, "so 1").at(120, 76, "1", 8).at(124, 80, "/").at(129, 82, "2", 8);
    page.at(133, 80, " of it fill 3 m").at(208, 76, "2", 8).end();
    EXPECT_THAT(read(page), testing::EndsWith("so 1 1/2 of it fill 3 m²"));
}

TEST(PageLayout, ReadsAReactionsArrowsAndCharges)
{
    const struct
    {
        std::vector<std::tuple<double, double, const char*>> pieces; ///< TeX's, which overlap
        const char* read;
    } cases[] = {{{{115, 50, "−"}, {119, 50, "→"}}, "so → is"},
                 {{{115, 50, "−"}, {117, 50, "−"}}, "so −− is"},
                 {{{115, 50, "←"}, {119, 50, "−"}, {123, 50, "→"}}, "so ↔ is"},
                 {{{115, 49, "−"}, {115, 51, "↽"}, {119, 51, "−"}, {119, 49, "⇀"}}, "so ⇌ is"},
                 {{{115, 50, ","}, {118, 50, "→"}}, "so ↪ is"},
                 {{{118, 49, "∼"}, {118, 51, "="}}, "so ≅ is"},
                 {{{120, 48, "–"}, {120, 50, "–"}, {120, 52, "–"}}, "so ≡ is"}};
    for (const auto& [pieces, expected] : cases) {
        Print page;
        page.at(100, 50, "so ");
        for (const auto& [x, y, piece] : pieces)
            page.at(x, y, piece);
        page.at(130, 50, " is").end();
        putSignsInLine(page, std::vector<quint32>(page.text.size()));
        EXPECT_EQ(read(page), expected);
    }

    Print ion;
    ion.at(100, 50, "so SO")
        .at(125, 52, "4", 7)
        .at(128.5, 46, "2", 7)
        .at(135.5, 46, "–", 7)
        .at(140, 50, " is")
        .end();
    EXPECT_EQ(read(ion), "so SO₄²⁻ is");

    Print state; // which stands behind the charge, not below it
    state.at(100, 50, "so SO").at(125, 52, "4", 7).at(128.5, 46, "2–", 7).at(136, 52, "(aq)", 7);
    EXPECT_EQ(read(state.at(150, 50, " is").end()), "so SO₄²⁻(aq) is");

    Print bond;
    bond.at(100, 50, "so CH").at(125, 52, "3", 7).at(130.3, 50, "–").at(136.3, 50, "OH is").end();
    EXPECT_EQ(read(bond), "so CH₃–OH is");

    Print nucleus; // behind the arrow, unlike its conditions
    nucleus.at(100, 50, "so C → ").at(135, 46, "14", 7).end().at(138.5, 52, "7", 7).at(142, 50, "N is").end();
    EXPECT_EQ(read(nucleus), "so C → ¹⁴₇N is");

    Print ions; // the first is no part of what stands above the arrow
    ions.at(100, 50, "so Hg").at(125, 46, "2+", 7).at(140, 44, "I", 7).at(143.5, 41.5, "−", 5).end();
    ions.at(138, 50, "→").at(150, 50, "HgI").end();
    EXPECT_EQ(read(withBars(ions, {})), "so Hg²⁺ →^(I⁻) HgI");

    Print filled; // up to what the arrow leads to
    filled.at(100, 50, "so A ").at(125, 50, "→").at(130, 44, "heat", 7).at(144, 50, "B").end();
    EXPECT_EQ(read(filled), "so A →^(heat) B");

    Print both; // whose arrow has as many pieces as a brace
    both.at(100, 50, "so ").at(120, 44, "k", 7).end();
    both.at(115, 49, "−").at(117, 49, "−").at(119, 49, "⇀");
    both.at(115, 51, "↽").at(117, 51, "−").at(119, 51, "−");
    both.end().at(115, 57, "r", 7).at(118.5, 58, "– ", 5).at(121.6, 58, "1", 5).end().at(130, 50, "is").end();
    putSignsInLine(both, std::vector<quint32>(both.text.size()));
    EXPECT_EQ(read(withBars(both, {})), "so ⇌_(r₋₁)^k is");
}

TEST(PageLayout, ReadsThePowersAndIndicesBeforeALetter)
{
    Print page; // whose shorter number begins below the other
    page.at(100, 50, "so ").at(115, 46, "235", 7).end().at(115, 52, "92", 7).end().at(125.5, 50, "U is");
    page.at(150, 52, "2", 7).at(153.5, 50, "F").at(158.5, 52, "1", 7).at(162, 50, " or").end();
    EXPECT_EQ(read(page), "so ²³⁵₉₂U is ₂F₁ or");

    Print thin; // the blanks before them
    thin.at(107, 46, "4", 7).end().at(107, 52, "2", 7).at(110.5, 50, "He + ");
    thin.at(139, 46, "0", 7).end().at(135.5, 52, "−1", 7).at(142.5, 50, "e + 3 ").at(169.5, 46, "1", 7).end();
    thin.at(169.5, 52, "0", 7).at(173, 50, "n").end();
    EXPECT_EQ(read(thin), "⁴₂He + ⁰₋₁e + 3 ¹₀n");

    Print tall; // as some fonts say that their letters are
    tall.at(107, 46, "4", 7).end().at(107, 52, "2", 7).at(110.5, 50, "He").at(122.5, 50, "+").end();
    for (Letter& letter : tall.letters) {
        if (!letter.box.isNull())
            letter.box.setTop(letter.box.top() + (letter.size == size ? -3 : 0.5));
    }
    EXPECT_EQ(read(tall), "⁴₂He +");
}

TEST(PageLayout, ReadsThePowersAndIndicesOfAPower)
{
    Print twice;
    twice.at(100, 50, "e").at(105, 46, "−t", 7).at(112, 43, "2", 5).at(114.5, 46, "/a", 7);
    EXPECT_EQ(read(twice.at(121.5, 50, "dt").end()), "e^(−t²/a)dt");

    Print both; // the power first, as TeX draws it
    both.at(100, 50, "e").at(105, 46, "x", 7).at(108.5, 43, "⊤", 5).end().at(108.5, 49, "i", 5).end();
    EXPECT_EQ(read(both.at(111.5, 46, "β", 7).at(115, 50, " or").end()), "e^(x_i^⊤ β) or");

    Print alone;
    alone.at(100, 50, "2").at(105, 46, "2", 7).at(108.5, 43, "n", 5).at(111, 50, " or x");
    alone.at(136, 51.5, "p", 7).at(139.5, 52.5, "i", 5).at(142, 50, " is").end();
    EXPECT_EQ(read(alone), "2^(2ⁿ) or x_(p_i) is");

    Print smallest; // there is no smaller type for the "k" and the "l"
    smallest.at(100, 50, "2").at(105, 46, "2", 7).at(108.5, 43, "n", 5).at(111, 44.7, "k", 5);
    smallest.at(113.5, 50, " or x").at(138.5, 51.5, "n", 7).at(142, 52.5, "k", 5).at(144.5, 54.3, "l", 5);
    smallest.at(147, 51.5, "+1", 7).at(154, 50, " is").end();
    EXPECT_EQ(read(smallest), "2^(2^(nₖ)) or x_(n_(kₗ)+1) is");

    Print below; // a power, where each is drawn by itself
    below.line(100, 50, "or x").line(120, 46, "2", 7).at(120, 52.4, "n", 7).at(123.5, 53.5, "k", 5);
    below.line(126, 55.2, "l", 5).line(130, 50, "and 2").at(155, 46, "ℵ", 7).line(158.5, 47, "0", 5);
    EXPECT_EQ(read(below), "or x_(n_(kₗ))² and 2^(ℵ₀)");

    for (const auto& [sign, text] : {std::pair("′", "of x_(j′)^r or"), std::pair("∗", "of x_(j*)^r or")}) {
        Print beside; // a power of the letter, not of its index
        beside.at(100, 50, "of x").at(120, 46, "r", 7).end().at(120, 52.5, "j", 7).at(123.5, 50.5, sign, 5);
        EXPECT_EQ(read(beside.at(126, 50, " or").end()), text);
    }

    Print amid; // drawn before the index ends, as in turned lines
    amid.at(100, 50, "of b").at(120, 52.5, "t−", 7).at(120, 45.5, "φ", 7).at(127, 52.5, "1", 7);
    EXPECT_EQ(read(amid.at(130.5, 50, " is").end()), "of bₜ₋₁^φ is");
}

TEST(PageLayout, ReadsAVariableApartFromTheWordBeforeIt)
{
    Print page; // in other type, behind a thin blank
    page.at(100, 50, "as deg").at(131.1, 50, "x", 10, Print::Typewriter).at(136.1, 50, " or q");
    page.at(161.1, 53, "rank", 7).at(175.9, 53, "M", 7, Print::Typewriter).at(179.4, 50, " is").end();
    EXPECT_EQ(read(page), "as deg x or q_(rank M) is");
}

TEST(PageLayout, ReadsEachEntryOfAListInColumnsByItself)
{
    const QStringList text{"Most people live in the largest of the towns, such as Paris and",
                           "Lyon. Learn these words:"},
        left{"la côte – the coast", "la vallée – the valley", "le désert – the desert", "il va, elle va"},
        right{"nous allons", "vous allez", "ils vont, elles vont"};
    Print page; // whose entries stand further apart than the lines of its only paragraph
    page.lines(100, 50, text);
    for (const auto& [x, column] : {std::pair(100, left), std::pair(260, right)}) {
        for (int index = 0; index < column.size(); ++index)
            page.line(x, 100 + 16 * index, column[index]);
    }
    EXPECT_EQ(read(page), (QStringList(text.join(' ')) + left + right).join('\n').toStdString());
}

TEST(PageLayout, ReadsEachEntryOfAnIndexByItselfWithAllOfItsPages)
{
    Print page;
    page.lines(100, 50, {"harbour, 3, 14", "haven, see harbour", "herring, 7, 12, 19, 21,"});
    page.line(120, 86, "27–30, 41").line(100, 98, "ice").line(110, 110, "in rivers, 9");
    page.line(110, 122, "in the harbours of the").line(120, 134, "north, 8 f.").line(100, 146, "island, 40");
    page.lines(260, 50, {"jetty, 5", "kelp, 16–18"});
    EXPECT_EQ(read(page),
              "harbour, 3, 14\nhaven, see harbour\nherring, 7, 12, 19, 21, 27–30, 41\nice\n"
              "in rivers, 9\nin the harbours of the north, 8 f.\nisland, 40\njetty, 5\nkelp, 16–18");
}

TEST(PageLayout, KeepsTheNarrowBlanksWithinNumbers)
{
    Print page; // which Qt Pdf has no characters for
    page.at(100, 50, "for 12").at(131.35, 50, "300").at(147.7, 50, "000 people or 2").at(222.7, 46, "12", 7);
    EXPECT_EQ(read(page.end()), "for 12 300 000 people or 2¹²");
}

TEST(PageLayout, TellsAPowerByTheLettersFeetRatherThanTheirBoxes)
{
    Print index; // behind a sign whose box reaches lower than its letter's
    index.at(100, 50, "N − x").at(125, 51.5, "i", 7).at(128.5, 50, " and").end();
    index.letters[2].box.setBottom(60);
    EXPECT_EQ(read(index), "N − x_i and");

    Print item; // behind a mark in larger type
    item.at(100, 50, "•", 11.5).at(110, 50, "x").at(115, 51.5, "i", 7).at(118.5, 50, " and").end();
    EXPECT_EQ(read(item), "• x_i and");

    Print mean; // with its accent
    mean.at(100, 50, "x").at(100, 47, "¯").at(105, 46.4, "2", 7).at(108.5, 50, " and").end();
    joinAccents(mean);
    EXPECT_EQ(read(mean), "x̄² and");

    // Large brackets hang from above.
    Print power, binomial;
    power.at(100, 50, "is ").at(115, 43, "(").at(120, 50, "1 + x").at(145, 43, ")").at(150, 45, "2", 7);
    EXPECT_EQ(read(power.end()), "is (1 + x)²");
    binomial.at(100, 50, "the").at(118, 43, "(").at(123, 45.5, "N", 7).at(123, 53, "n", 7).at(127, 43, ")");
    EXPECT_EQ(read(binomial.end()), "the (N n)");
    Print choice; // whose brackets are put into its line
    choice.at(100, 50, "is ").at(115, 50, "(", 9.5).at(120, 46, "m+n", 7).at(123.5, 54, "r", 7);
    choice.at(130.5, 50, ")(", 9.5).at(143.5, 46, "n", 7).at(140, 54, "r−k", 7).at(150.5, 50, ")", 9.5);
    EXPECT_EQ(read(choice.end()), "is (m+n r)(n r−k)");
    Print alone; // in a formula of its own, where the rows are lines
    alone.at(100, 50, "P(k) = (").at(140, 43, "n").end().at(140, 58, "k").end().line(145, 50, ")p");
    EXPECT_EQ(read(alone.line(100, 80, "is known.")), "P(k) = (n k)p\nis known.");
    Print units;
    units.at(100, 50, "of (Z/nZ)").at(145, 46, "×", 7).at(148.5, 50, ".").end();
    EXPECT_EQ(read(units), "of (Z/nZ)^×.");
    Print transposed;
    transposed.at(100, 50, "is (AB)").at(135, 46, "⊤", 7).at(138.5, 50, " or").end();
    EXPECT_EQ(read(transposed), "is (AB)^⊤ or");
    Print sum; // with its limits beside it
    sum.at(100, 50, "or ")
        .at(115, 42, "∑")
        .at(120, 46, "∞", 7)
        .at(120, 53, "i=1", 7)
        .at(130.5, 50, "x")
        .end();
    EXPECT_EQ(read(sum), "or ∑_(i=1)^∞ x");
    Print smaller; // in the same type as in any other document, here with larger letters
    smaller.at(100, 50, "or ").at(115, 49.5, "∑", 8.3).at(119.2, 46, "N", 6.6).end();
    smaller.at(119.2, 50.7, "i=1", 6.6).at(131, 50, "x is").end();
    EXPECT_EQ(read(smaller), "or ∑_(i=1)^N x is");
    Print large; // in larger type than what it is taken of
    large.at(100, 50, "or ").at(115, 52, "∑", 15).at(122.5, 50, "t").at(127.5, 46, "u", 7).end();
    EXPECT_EQ(read(large.at(127.5, 52.5, "1", 7).at(131, 50, " is").end()), "or ∑t₁^u is");
    Print integral; // in a line that a short word of the next one reaches
    integral.at(100, 50, "and ").at(120, 50, "∫").at(125, 44.5, "T", 7).end().at(123, 53.5, "0", 7).end();
    integral.at(131, 50, "f is").end().at(100, 62, "time T.").end();
    EXPECT_EQ(read(integral), "and ∫₀ᵀ f is time T.");
    Print bracket; // in much larger type, as some fonts have it
    bracket.at(100, 50, "t = ").at(120, 54, "(", 20).at(130, 50, "a − b").at(155, 54, ")", 20).end();
    EXPECT_EQ(read(bracket), "t = (a − b)");
}

TEST(PageLayout, PutsTheAccentsOfFormulasOnWhatTheyStandOver)
{
    const auto readJoined = [](Print page) {
        joinAccents(page);
        return read(page.end());
    };
    // TeX draws those of its older fonts before their letters, or after the next.
    Print product;
    product.at(101, 50, "ˆ").at(100, 50, "θ").at(105, 50, "βx").at(106, 47.5, "ˆ").at(115, 51.5, "i", 7);
    EXPECT_EQ(readJoined(product), "θ̂β̂x_i");
    Print power;
    power.at(100, 50, "e").at(105, 46, "n", 7).at(105, 46, "¯", 7);
    EXPECT_EQ(readJoined(power), "e^(n̄)");

    Print newer; // whose marks have no width
    newer.fonts = {"STIXMath"};
    newer.at(105, 50, "\u0302").at(100, 50, "θ").at(108, 50, "is");
    newer.letters[0].box.setWidth(0);
    EXPECT_EQ(readJoined(newer), "θ̂ is");
    Print web; // and where they have one, in the type of an index
    web.fonts = {""};
    web.at(100, 45.5, "\u0302", 8).at(100, 50, "θ").at(108, 50, "is");
    EXPECT_EQ(readJoined(web), "θ̂ is");
    Print vector;
    vector.at(100, 47, "\u20D7").at(102, 47, "\u20D7").at(104, 47, "\u20D7").at(100, 50, "AB");
    EXPECT_EQ(readJoined(vector), "A⃗B");

    Print signs;
    signs.at(100, 50, "◯").at(102, 50, "c").at(112, 50, "1986,").at(140, 50, "R").at(138, 50, "\u20DD");
    EXPECT_EQ(readJoined(signs), "© 1986, ®");

    Print below; // its letter, and right above the next line
    below.at(100, 50, "ho").at(105, 58, "¯").end().at(100, 62, "am");
    EXPECT_EQ(readJoined(below), "ho̱ am");
}

TEST(PageLayout, PutsAccentsThatAreDrawnByThemselvesOnTheLettersOfTheirWords)
{
    Print under, slanted, greek, stray, stacked, emphasised, ordinal, latvian, limits;
    under.at(100, 50, "dh").at(105, 52.4, ".").end().at(110, 50, ", s").at(120, 52.4, ".").at(125, 50, " a.");
    slanted.at(100, 50, "it").at(103.5, 57, "¯");
    greek.at(100, 50, "(῞Ομηρος) ἀλλ᾿ ᾿Οδυσσεύς");
    // An office program draws those that it raises or lowers after the rest.
    stray.at(100, 50, "tėvas p, ").at(106, 47.3, "\u0303").at(107, 50, " ").at(131, 52.9, "\u0323");
    stacked.at(100, 50, "o").at(100, 50, "\u0323").at(100, 50, "\u0300").at(105, 50, "r");
    emphasised.at(100, 50, "之前").at(101.5, 53.5, ".").at(106.5, 53.5, ".");
    latvian.at(100, 50, "k").at(101, 52.5, ",", 7).at(105, 50, "is");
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
    page.at(100, 50, "Each")
        .at(122.5, 50, "chunk is sub")
        .at(182.5, 50, " ", 0)
        .at(182.5, 50, "jective")
        .end();
    EXPECT_EQ(read(page), "Each chunk is subjective");

    Print narrow;
    narrow.at(100, 50, "worlds").at(131.2, 50, "because").end();
    EXPECT_EQ(read(narrow), "worlds because");

    Print tight;
    for (double x = 100;
         const QString& word : {"of", "Tides", "(like", "ebb)", "or", "flow.", "On", "all", "7"}) {
        tight.at(x, 50, word);
        x += size / 2 * double(word.size()) + 1.3;
    }
    EXPECT_EQ(read(tight.end()), "of Tides (like ebb) or flow. On all 7");

    Print quoted;
    quoted.at(100, 50, "are").at(115.6, 50, "“tied”").at(146.2, 50, "here").end();
    EXPECT_EQ(read(quoted), "are “tied” here");

    // One character stands for two letters, and the next one for nothing.
    Print shared;
    shared.at(100, 50, "bl").letters.back().box.setWidth(12);
    shared.letters.push_back(shared.letters.back());
    shared.text += QChar(0x200B);
    shared.at(117, 50, "ck").end();
    EXPECT_EQ(read(shared), "blck");

    Print mark;
    mark.at(100, 46, "a", 7).at(104, 50, "University").end();
    EXPECT_EQ(read(mark), "a University");

    Print powers;
    powers.at(100, 50, "S").at(105, 46, "−1", 7).at(112, 50, "AS and x").at(152, 53, "1", 7).end();
    EXPECT_EQ(read(powers), "S⁻¹AS and x₁");
}

TEST(PageLayout, KeepsTheLinesAndIndentsOfAProgramButNotOfASentenceWithAWordOfIt)
{
    Print page;
    page.lines(100, 50, tide).line(120, 90, "for letter in word:", size, Print::Typewriter);
    page.line(140, 102, "print(letter)", size, Print::Typewriter);
    page.line(120, 126, "end", size, Print::Typewriter);
    page.at(100, 150, "print", size, Print::Typewriter).at(130, 150, "writes a letter, and goes on to").end();
    page.line(100, 162, "the next one.");
    EXPECT_THAT(read(page), testing::EndsWith("\nfor letter in word:\n    print(letter)\n\nend\n"
                                              "print writes a letter, and goes on to the next one."));

    Print sentence;
    sentence.lines(100, 50, tide)
        .at(100, 86, "print(letter)", size, Print::Typewriter)
        .line(170, 86, "does.");
    sentence.line(120, 110, "print(letter)", size, Print::Typewriter);
    EXPECT_THAT(read(sentence), testing::EndsWith(" as it always did in print(letter) does.\nprint(letter)"));

    Print named; // in the margin
    named.lines(100, 50, tide).line(100, 90, "print(letter)", size, Print::Typewriter);
    named.at(70, 114, "print", size, Print::Typewriter)
        .at(100, 114, "print(letters)", size, Print::Typewriter);
    named.line(175, 114, "writes the letters of").line(100, 126, "a word.");
    EXPECT_THAT(read(named),
                testing::EndsWith("\nprint(letter)\nprint print(letters) writes the letters of a word."));
}

TEST(PageLayout, ReadsAProgramWithoutTheNumbersOfItsLines)
{
    Print page;
    page.lines(100, 50, tide);
    const double blank = 1.1 * size / 2; // wider than letters, as TeX sets it
    const QStringList program{"for tide in tides:", "    if tide:", "        print(\"high␣tide\")"};
    for (int index = 0; index < program.size(); ++index) {
        const QString words = program[index].trimmed();
        const double y = 100 + 12 * index, indent = blank * double(program[index].size() - words.size());
        page.at(93, y, QString::number(index + 1), 7).line(100 + indent, y, words, size, Print::Typewriter);
    }
    const std::string expected = program.join('\n').replace("␣", " ").toStdString();
    EXPECT_THAT(read(page), testing::HasSubstr("\n" + expected + "\n"));
    EXPECT_EQ(readFrom(page, "for tide", "\")"), expected);
}

TEST(PageLayout, ReadsAProgramThatGoesOnInTheNextColumn)
{
    Print page;
    page.at(90, 100, "1", 5).line(110, 100, "import tide", size, Print::Typewriter);
    page.line(110, 115, "1 Of the harbour, by night and by day.", 7);
    page.line(390, 50, "2", 5).at(390, 62, "3", 5).line(410, 62, "class Moon:", size, Print::Typewriter);
    page.at(390, 74, "4", 5).line(430, 74, "pass", size, Print::Typewriter);
    EXPECT_THAT(read(page), testing::HasSubstr("import tide\nclass Moon:\n    pass"));
}

TEST(PageLayout, KeepsTheNumbersOfTheRowsThatAProgramPrints)
{
    const QStringList output{"> head(tides)", "      harbour height", "1   Lighthaven    3.2",
                             "2     Saltford    2.9"};
    for (const QStringList& lines : {output, output.sliced(1)}) {
        Print page;
        page.lines(100, 50, tide);
        for (int index = 0; index < lines.size(); ++index)
            page.line(100, 100 + 12 * index, lines[index], size, Print::Typewriter);
        EXPECT_THAT(read(page), testing::EndsWith("\n" + lines.join('\n').toStdString()));
    }
}

TEST(PageLayout, JoinsTheLinesOfAProgramThatHadNoRoom)
{
    // TeX indents the rest of a line by a length of its own. Numbers may stand on either side.
    const struct
    {
        double indent;
        QString number, words;
    } lines[]{{0, "1", "def rise(tide):"},
              {22, "2", "height = tide.height +"},
              {20, "", "tide.wind"},
              {22, "3", "if height > 3:"},
              {44, "4", "return height"}};
    for (const bool isOnLeft : {true, false}) {
        Print page;
        page.lines(100, 50, tide);
        double y = 100;
        for (const auto& [indent, number, words] : lines) {
            if (isOnLeft && !number.isEmpty())
                page.at(90, y, number, 7);
            page.at(100 + indent, y, words, size, Print::Typewriter);
            if (!isOnLeft && !number.isEmpty())
                page.at(350, y, number, 7);
            page.end();
            y += 12;
        }
        PdfHabits withEdges = habits;
        withEdges.edges[0] = {100, 330};
        const SectionText text = readLines(page, 0, PageLayout(page, 0, withEdges).lines(), {});
        EXPECT_THAT(text.text().toStdString(),
                    testing::HasSubstr("\ndef rise(tide):\n    height = tide.height + tide.wind\n"
                                       "    if height > 3:\n        return height"));
    }
}

TEST(PageLayout, KeepsTheBlanksAndCommentsOfAProgram)
{
    Print page;
    page.lines(100, 50, tide).at(100, 100, "+", size, Print::Typewriter);
    page.line(120, 100, "print(’tide’ − 1)", size, Print::Typewriter);
    page.at(110, 112, "ebb", size, Print::Typewriter).line(150, 112, "// when the water goes and");
    page.line(110, 124, "// comes back");
    page.line(110, 136, "/* twice").line(110, 148, "a day */");
    page.line(110, 160, "flood = the_highest_water_of_all_days *", size, Print::Typewriter);
    page.at(130, 172, "↪", 7).line(145, 172, "tide", size, Print::Typewriter);
    EXPECT_THAT(
        read(page),
        testing::EndsWith(
            "\n+   print('tide' - 1)\n  ebb     // when the water goes and\n"
            "  // comes back\n  /* twice\n  a day */\n  flood = the_highest_water_of_all_days * tide"));
}

TEST(PageLayout, KeepsTheBracketsBesideTheIndentedLinesOfAProgram)
{
    Print page;
    const QStringList program{"    tide.height = tide.height + wind.speed * 3;",
                              "    tide.time = tide.time + moon.day / 28 + 1;", "}",
                              "    print(tide.height, tide.time, wind.speed, 1);"};
    for (int index = 0; index < program.size(); ++index)
        page.line(100, 100 + 12 * index, program[index], size, Print::Typewriter);
    EXPECT_EQ(read(page), program.join('\n').toStdString());
}

TEST(PageLayout, KeepsTheNamesOfPrintedRowsBesideTheirIndentedHeads)
{
    Print page;
    const QString heads = "            State 1 State 2 State 3 State 4";
    const QStringList output{"$`Percentages foretold`", heads, heads, heads, "low         74.50"};
    for (int index = 0; index < output.size(); ++index)
        page.line(100, 100 + 12 * index, output[index], size, Print::Typewriter);
    EXPECT_EQ(read(page), output.join('\n').toStdString());
}

TEST(PageLayout, KeepsAnArrowInATableOfSignsThatLooksLikeThatOfABrokenLine)
{
    Print page;
    page.at(100, 100, "↦").line(115, 100, "\\mapsto", size, Print::Typewriter);
    page.at(100, 112, "↪").line(115, 112, "\\hookrightarrow", size, Print::Typewriter);
    EXPECT_THAT(read(page), testing::EndsWith("↪ \\hookrightarrow"));
}

TEST(PageLayout, JoinsWhatASignTellsToBeBroken)
{
    Print page;
    page.lines(100, 50, tide).at(100, 86, "the past. It turns on the variable tide_").line(300, 86, "↩", 7);
    page.line(100, 98, "height of the harbour.");
    page.at(100, 122, "print(tide", size, Print::Typewriter).line(150, 122, "↩", 7);
    page.line(120, 134, "_height)", size, Print::Typewriter);
    EXPECT_THAT(read(page),
                testing::EndsWith("the variable tide_height of the harbour.\nprint(tide_height)"));
}

TEST(PageLayout, TellsAProgramsLastLineFromThePagesFoot)
{
    std::vector<std::shared_ptr<const PageLetters>> pages;
    for (const QString& chapter : {"Ebb and flood", "What the moon does", "Storms"}) {
        Print page;
        page.lines(100, 50, tide).line(100, 86, chapter);
        page.line(100, 110, "if tide:", size, Print::Typewriter);
        page.line(120, 122, "return", size, Print::Typewriter);
        pages.push_back(std::make_shared<PageLetters>(page));
    }
    PdfHabits measured = PdfHabits::measure(int(pages.size()), [&](int page) { return pages[page]; });
    measured.programFonts = habits.programFonts;
    EXPECT_EQ(PageLayout(*pages.back(), 2, measured).lines().back().kind, PageLine::Kind::Program);
}

TEST(PageLayout, ReadsAProgramWhoseLettersTeXSetsApart)
{
    Print page;
    page.lines(100, 50, tide);
    for (int at = 0; at < page.text.size(); ++at) {
        if (page.text[at] == u't')
            page.letters[at].box.setWidth(2);
    }
    // All but a word's last letter reach to the next one. Qt Pdf has a blank for each gap.
    for (double y = 100;
         const QStringList& line : {QStringList{"for", " ", "tide", " ", "in", " ", "tides", ":"},
                                    {" ", " ", " ", " ", "print", "(", "tide", ")"}}) {
        double x = 120;
        for (const QString& word : line) {
            for (const QChar letter : word) {
                page.at(x, y, letter, size, Print::Typewriter).letters.back().box.setWidth(6);
                x += 6;
            }
            page.letters.back().box.setWidth(word == " " ? 0 : 5);
            page.at(x, y, " ");
            x += 0.3;
        }
        page.end();
        y += 12;
    }
    const PdfHabits measured =
        PdfHabits::measure(1, [&](int) { return std::make_shared<PageLetters>(page); });
    EXPECT_THAT(readLines(page, 0, PageLayout(page, 0, measured).lines(), {}).text().toStdString(),
                testing::EndsWith("\nfor tide in tides:\n    print(tide)"));
}

/// Prints each word as wide as so many steps of 6 points, with its letters evenly in it. The file seems to
/// have a blank after each.
void printOnSteps(Print& page, double y, int indent, const QStringList& words,
                  const std::function<double(QChar)>& widthOf)
{
    constexpr double step = 6;
    double x = 100 + indent * step;
    for (const QString& word : words) {
        const double room = double(word.size()) * step;
        double width = 0;
        for (const QChar letter : word)
            width += widthOf(letter);
        const double gap = (room - width) / double(word.size() + 1);
        double left = x + gap;
        for (const QChar letter : word.trimmed()) {
            page.at(left, y, letter).letters.back().box.setWidth(widthOf(letter));
            left += widthOf(letter) + gap;
        }
        page.at(x, y, " ");
        x += room;
    }
    page.end();
}

TEST(PageLayout, ReadsAProgramInTheTypeOfTheTextWhoseWordsFillColumns)
{
    const auto widthOf = [](QChar letter) { return QStringView(u"fijlt.:()”").contains(letter) ? 3. : 5.; };
    Print page;
    page.lines(100, 50, tide);
    printOnSteps(page, 100, 0, {"def", " ", "tide", "(", "self", ",", "  ", "fill", "):"}, widthOf);
    printOnSteps(page, 112, 4, {"if", " ", "fill", ":"}, widthOf);
    printOnSteps(page, 124, 8, {"self", ".", "low", "  ", "=", " ", "”", "wide", "”"}, widthOf);
    page.lines(100, 150, tide);
    page.fonts.front() = "2015";                              // a bitmap font
    placeOnSteps(page, {{100 + 15 * 6 + 1.5, 99.5, 3, 0.1}}); // the "_"
    EXPECT_THAT(read(page), testing::HasSubstr("\ndef tide(self, _fill):\n    if fill:\n"
                                               "        self.low  = \"wide\"\nthe water comes and goes"));

    Print dotted; // names, and signs that are set one by one
    printOnSteps(dotted, 100, 0, {"tide", "(", "”", "low", "”", ",", " ", "list.files", "(", ")", ")"},
                 widthOf);
    placeOnSteps(dotted, {});
    EXPECT_EQ(read(dotted), "tide(\"low\", list.files())");
}

TEST(PageLayout, KeepsTheNumbersOfPrintedRowsWhoseWordsFillColumns)
{
    Print page;
    page.lines(100, 50, tide);
    const auto print = [&](double y, int indent, const QStringList& words) {
        printOnSteps(page, y, indent, words, [](QChar letter) { return letter == u'l' ? 3. : 4.5; });
    };
    print(100, 4, {"harbour", "  ", "tide", "  ", "moon", "  ", "wind"});
    print(112, 0, {"1", "   ", "Saltend", "  ", "high", "  ", "full", "  ", "west"});
    print(124, 0, {"2", "   ", "Norwick", "  ", "low", "   ", "new", "   ", "east"});
    placeOnSteps(page, {});
    EXPECT_THAT(read(page),
                testing::EndsWith("\n    harbour  tide  moon  wind\n1   Saltend  high  full  west\n"
                                  "2   Norwick  low   new   east"));
}

TEST(PageLayout, ReadsTheDrawnUnderscoresOfAProgramWhoseWordsFillColumns)
{
    const auto widthOf = [](QChar letter) {
        return letter == u'_' ? 3.6 : QStringView(u"filt(),").contains(letter) ? 3 : 5.4;
    };
    Print page;
    printOnSteps(page, 100, 0, {"low_tide_of", "(", "__init__", ",", " ", "high_", ")", " ", "=", " ", "_x_"},
                 widthOf);
    std::vector<QRectF> bars;
    for (int at = 0; at < page.text.size(); ++at) {
        if (page.text[at] == u'_') {
            bars.emplace_back(page.letters[at].box.left() + 0.6, 99.8, 3, 0);
            page.text[at] = u' ';
            page.letters[at] = {};
        }
    }
    placeOnSteps(page, bars);
    EXPECT_EQ(read(page), "low_tide_of(__init__, high_) = _x_");
}

TEST(PageLayout, ReadsWordsWholeWhoseLettersAreSetApart)
{
    // "_" is the space between two such letters, and "/" the end of a line.
    const struct
    {
        QString printed;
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
            if (letter == u'/') {
                page.end();
                x = 100;
                y += 12;
            } else if (letter == u'_' || letter == u' ') {
                page.at(x, y, " ");
                x += letter == u'_' ? spacing : blank;
            } else {
                page.at(x, y, letter);
                x += size / 2;
            }
        }
        joinSpacedWords(page.end());
        EXPECT_EQ(read(page), words);
    }
}

TEST(PageLayout, ReadsATypewritersLettersThatFillWiderColumns)
{
    Print page;
    printOnSteps(page, 100, 0, {"fill", " ", "<-", " ", "new", "(", "\"", "tide", "\"", ",", " ", "low", ")"},
                 [](QChar) { return 4.7; });
    for (size_t at = 1; at < page.letters.size(); ++at) { // within words, their boxes touch
        if (page.text[int(at)].isLetter() && page.text[int(at) - 1].isLetter())
            page.letters[at - 1].box.setRight(page.letters[at].box.left());
    }
    printOnSteps(page, 112, 0, {"f", " ", "i", " ", "l", " ", "n", " ", "e", " ", "t", " ", "d", " ", "o"},
                 [](QChar) { return 4.7; });
    placeOnSteps(page, {});
    joinSpacedWords(page);
    EXPECT_THAT(read(page), testing::StartsWith("fill <- new(\"tide\", low)"));
}

TEST(PageLayout, KeepsTheStepsAndIndentsOfAnAlgorithm)
{
    Print page;
    // Key words stand between asterisks.
    const auto print = [&](double y, const QStringList& steps, const QStringList& numbers = {}) {
        for (int index = 0; index < steps.size(); ++index) {
            const QString words = steps[index].trimmed();
            double x = 120 + size / 2 * double(steps[index].size() - words.size());
            page.at(110, y, numbers.value(index), 7);
            Print::Font font = Print::Plain;
            for (const QString& piece : words.split(u'*')) {
                page.at(x, y, piece, size, font);
                x += size / 2 * double(piece.size());
                font = font == Print::Plain ? Print::Bold : Print::Plain;
            }
            page.end();
            y += 12;
        }
    };
    page.lines(100, 50, tide).line(100, 86, "the past.");
    print(100, {"look at the moon", "*if* the tide is low *then*", "   wait for it", "*end if*"});
    page.lines(100, 150, tide);
    print(200,
          {"*while* the tide is low *do*", "   wait for the water in", "   a harbour", "   look at the moon",
           "*return* the tide"},
          {"1", "2", "", "3", "4"});
    EXPECT_THAT(read(page), testing::HasSubstr(" the past.\nlook at the moon\nif the tide is low then\n"
                                               "   wait for it\nend if\nthe water comes"));
    EXPECT_THAT(read(page), testing::EndsWith("\n1 while the tide is low do\n"
                                              "2    wait for the water in a harbour\n"
                                              "3    look at the moon\n4 return the tide"));
    EXPECT_EQ(readFrom(page, "wait for it", "end if"), "   wait for it\nend if");
}

TEST(PageLayout, PartsParagraphsItemsAndRowsAsThePageDoes)
{
    const QString full = "A line that is as long as lines are here, ";
    const struct
    {
        const char* what;
        Print page;
        std::string expected;
    } cases[] = {
        {"an indent",
         Print().lines(100, 50, {full + "full."}).line(115, 62, full + "a.").line(100, 74, "And on."),
         (full + "full.\n" + full + "a. And on.").toStdString()},
        {"an indent after a Japanese full stop",
         Print().lines(100, 50, {full + "full．"}).line(115, 62, full + "a.").line(100, 74, "And on."),
         (full + "full．\n" + full + "a. And on.").toStdString()},
        {"an indent after a footnote's mark",
         Print()
             .at(100, 50, full + "full.")
             .line(335, 46, "2", 7)
             .line(115, 62, full + "a.")
             .line(100, 74, "And on."),
         (full + "full.²\n" + full + "a. And on.").toStdString()},
        {"an indent each, though one stands below the other",
         Print().lines(115, 50, {full + "a.", full + "b.", full + "and"}).line(100, 86, "so on."),
         (full + "a.\n" + full + "b.\n" + full + "and so on.").toStdString()},
        {"speeches that fill their lines", Print().lines(100, 50, {"“" + full + "so.”", "“" + full + "no.”"}),
         ("“" + full + "so.”\n“" + full + "no.”").toStdString()},
        {"speeches behind dashes that fill their lines",
         Print().lines(100, 50, {"—" + full + "a.", "—" + full + "b.", "—as they —all— say."}),
         ("—" + full + "a.\n—" + full + "b. —as they —all— say.").toStdString()},
        {"speeches that stand apart, each line of which begins with a capital",
         Print()
             .line(100, 50, "—The moon is full.")
             .line(100, 66, "—Who says so?")
             .line(100, 82, "—" + full + "a.")
             .line(100, 94, "Go and ask them.")
             .line(100, 110, "—Yes."),
         ("—The moon is full.\n—Who says so?\n—" + full + "a. Go and ask them.\n—Yes.").toStdString()},
        {"a short line", Print().lines(100, 50, {full + "one", "ends.", full + "two", "ends."}),
         (full + "one ends.\n" + full + "two ends.").toStdString()},
        {"a short line that ends where a name in the middle does",
         Print()
             .line(200, 50, "Ann Okafor.")
             .lines(100, 62, {"Tick one or two of these boxes.", full + "two", "ends."}),
         ("Ann Okafor.\nTick one or two of these boxes.\n" + full + "two ends.").toStdString()},
        {"paragraphs of one line each, with more room between them than within the last",
         Print()
             .line(100, 50, "I know the tides.")
             .line(100, 72, "I know the moon.")
             .line(100, 94, full + "a.")
             .line(100, 116, "Now go and ask me.")
             .lines(100, 138, {full + full + "one", "ends there and then."}),
         ("I know the tides.\nI know the moon.\n" + full + "a.\nNow go and ask me.\n" + full + full
          + "one ends there and then.")
             .toStdString()},
        {"a little room after a sentence that almost fills its line",
         Print()
             .lines(100, 50, {full + "one", full + "a."})
             .lines(100, 77, {full + "two", full + "and", "on."}),
         (full + "one " + full + "a.\n" + full + "two " + full + "and on.").toStdString()},
        {"a little room before a speech",
         Print()
             .lines(100, 50, {full + "one", full + "a."})
             .lines(100, 77, {"—" + full + "two", full + "and", "on."}),
         (full + "one " + full + "a.\n—" + full + "two " + full + "and on.").toStdString()},
        {"entries whose other lines hang in, one of which ends with an address",
         Print()
             .line(100, 30, "Sources")
             .line(100, 50, full + "as the pilots told us.")
             .line(115, 62, full + "http://ebb.uk/12345")
             .line(100, 74, full + "as the pilots tell us.")
             .line(115, 86, "Yes."),
         ("Sources\n" + full + "as the pilots told us. " + full + "http://ebb.uk/12345\n" + full
          + "as the pilots tell us. Yes.")
             .toStdString()},
        {"a heading", Print().line(100, 50, "On Tides", 14).lines(100, 70, {full + "one", "ends."}),
         ("On Tides\n" + full + "one ends.").toStdString()},
        {"an indent after a full last line",
         Print().lines(100, 50, {full + "one", full + "two", full + "a."}).lines(110, 86, {"Yours,", "Ann"}),
         (full + "one " + full + "two " + full + "a.\nYours,\nAnn").toStdString()},
        {"a signature at the right edge",
         Print()
             .lines(100, 50, {full + "one", "ends."})
             .line(265, 74, "Yours truly,")
             .line(285, 86, "Ann Pell"),
         (full + "one ends.\nYours truly,\nAnn Pell").toStdString()},
        {"items", Print().lines(100, 50, {"1. Cells are the units of life", "2. Membranes decide"}),
         "1. Cells are the units of life\n2. Membranes decide"},
        {"items as long as lines are", Print().lines(100, 50, {"– " + full + "one", "– " + full + "two"}),
         ("– " + full + "one\n– " + full + "two").toStdString()},
        {"items whose last line is a sentence",
         Print()
             .line(100, 50, "[1] " + full)
             .lines(115, 62, {full + "a.", "And on."})
             .line(100, 86, "[2] Ebb."),
         ("[1] " + full + full + "a. And on.\n[2] Ebb.").toStdString()},
        {"boxes to tick", Print().lines(100, 50, {"☐ " + full + "one", "☐ " + full + "two"}),
         ("☐ " + full + "one\n☐ " + full + "two").toStdString()},
        {"a sentence with dashes, two of which begin a line",
         Print().lines(100, 50, {full + "and", "– " + full + "a", "– as it is."}),
         (full + "and – " + full + "a – as it is.").toStdString()},
        {"items that stand further apart than their lines",
         Print().lines(100, 50, {"Sea water is salty"}).lines(100, 65, {"All of the harbours are", "full"}),
         "Sea water is salty\nAll of the harbours are full"},
        {"items whose small numbers stand in balls",
         Print()
             .at(100, 48.4, "1", 6)
             .line(108, 50, "Each ship waits for the tide there.")
             .at(100, 60.4, "2", 6)
             .line(108, 62, "Sails dry."),
         "1 Each ship waits for the tide there.\n2 Sails dry."},
        {"items, one of which goes on with a dash",
         Print()
             .line(100, 50, "• " + full + "a")
             .line(110, 62, "– as it is;")
             .line(100, 74, "• " + full + "b")
             .line(115, 86, "– one"),
         ("• " + full + "a – as it is;\n• " + full + "b\n– one").toStdString()},
        {"a line below an item that it doesn't go on with, as another one does",
         Print()
             .line(100, 50, "• " + full + "one")
             .line(110, 62, "and on.")
             .line(100, 74, "• " + full + "a.")
             .line(100, 86, "Ships wait."),
         ("• " + full + "one and on.\n• " + full + "a.\nShips wait.").toStdString()},
        {"an item after those within the one before it, which end where it does",
         Print()
             .line(100, 50, "1. " + full + "one")
             .line(120, 62, "• ships that have sails")
             .line(100, 74, "2. all of the harbours here")
             .line(100, 100, full + "two"),
         ("1. " + full + "one\n• ships that have sails\n2. all of the harbours here\n" + full + "two")
             .toStdString()},
        {"items whose bullets are drawn",
         Print()
             .line(100, 50, full + full + "one")
             .lines(120, 62, {"ships with sails", "quays"})
             .dot(110, 59)
             .dot(110, 71),
         (full + full + "one\nships with sails\nquays").toStdString()},
        {"ingredients, of which the longest comes before one in lower case",
         Print().lines(
             100, 50,
             {"1 kg potatoes", "2 carrots", "¾ l stock", "1 onion", "200 ml cream (30 %)", "salt, pepper"}),
         "1 kg potatoes\n2 carrots\n¾ l stock\n1 onion\n200 ml cream (30 %)\nsalt, pepper"},
        {"the last two ingredients, above text that is far wider",
         Print().lines(100, 50, {"50 g sugar", "cinnamon"}).line(100, 80, full + full + "a."),
         "50 g sugar\ncinnamon\n" + (full + full).toStdString() + "a."},
        {"items below a full line", Print().lines(100, 50, {full + "and"}).lines(110, 62, {"– one", "– two"}),
         full.toStdString() + "and\n– one\n– two"},
        {"short columns",
         Print().lines(100, 50, {"Passive", "• needs none"}).lines(250, 50, {"Active", "• needs it"}),
         "Passive\n• needs none\nActive\n• needs it"},
        {"answers to choose from",
         Print()
             .line(100, 50, full + "but why?")
             .lines(115, 62, {"A. It is.", "B. It was.", "C. It will be."}),
         full.toStdString() + "but why?\nA. It is.\nB. It was.\nC. It will be."},
        {"verse, where no line is full",
         Print().lines(100, 50,
                       {"He climbs at dusk the stair", "and counts aloud;",
                        "the harbour is cold and sto" + QString(brokenWord), "rmy"}),
         "He climbs at dusk the stair\nand counts aloud;\nthe harbour is cold and stormy"},
        {"long verses, which each begin with a capital",
         Print().lines(100, 50,
                       {"He climbs the winding stair at dusk, and counts aloud,", "Alone with all the lamps,",
                        "While far below the harbour lies asleep and cold", "And stormy waters rise."}),
         "He climbs the winding stair at dusk, and counts aloud,\nAlone with all the lamps,\n"
         "While far below the harbour lies asleep and cold\nAnd stormy waters rise."},
        {"a poem on a page without prose, with two stanzas and an indent",
         Print()
             .lines(100, 50,
                    {"Above the bay the lantern turns and sweeps",
                     "Across the water where the harbour sleeps;",
                     "The keeper counts each passing ship aloud,"})
             .line(112, 86, "And every mast that leans against a cloud.")
             .lines(100, 110,
                    {"Then comes the tide with all its heavy freight,",
                     "And those who wait for ships must wait"}),
         "Above the bay the lantern turns and sweeps\nAcross the water where the harbour sleeps;\n"
         "The keeper counts each passing ship aloud,\nAnd every mast that leans against a cloud.\n"
         "Then comes the tide with all its heavy freight,\nAnd those who wait for ships must wait"},
        {"a poem whose last verse goes on far in",
         Print()
             .lines(100, 50,
                    {"Above the bay the lantern turns and sweeps",
                     "Across the water where it sleeps all day;", "The keeper counts each ship aloud,",
                     "And every mast that leans against a heavy"})
             .line(130, 98, "cloud."),
         "Above the bay the lantern turns and sweeps\nAcross the water where it sleeps all day;\n"
         "The keeper counts each ship aloud,\nAnd every mast that leans against a heavy cloud."},
        {"a poem with the numbers of its lines, after the last two lines of another",
         Print()
             .lines(100, 50, {"The lamps are lit along the pier,", "And every sail is drawing near."})
             .lines(100, 110,
                    {"Above the bay the lantern turns,", "And all night long its candle burns;",
                     "The keeper counts the ships aloud,", "Their masts that lean against a cloud,"})
             .at(100, 158, "And those who wait along the quay")
             .line(310, 158, "5")
             .lines(100, 170,
                    {"Look out for sails upon the sea.", "Then comes the tide,",
                     "And brings them home with all their freight,", "While others wait"})
             .at(100, 218, "Until the night is very late.")
             .line(310, 218, "10"),
         "The lamps are lit along the pier,\nAnd every sail is drawing near.\n"
         "Above the bay the lantern turns,\nAnd all night long its candle burns;\n"
         "The keeper counts the ships aloud,\nTheir masts that lean against a cloud,\n"
         "And those who wait along the quay\nLook out for sails upon the sea.\n"
         "Then comes the tide,\nAnd brings them home with all their freight,\n"
         "While others wait\nUntil the night is very late.\n5\n10"},
        {"prose whose lines happen to begin with capitals",
         Print().lines(100, 50,
                       {"A harbour in the north has room for ships of all the",
                        "Baltic towns, and those that come from Norway to the",
                        "Danish islands and beyond wait for the high tide in", "Malmo."}),
         "A harbour in the north has room for ships of all the Baltic towns, and those that come from "
         "Norway to the Danish islands and beyond wait for the high tide in Malmo."},
        {"words with what they mean, of which one takes two lines",
         Print()
             .entry(50, "ebb", "falling water")
             .entry(62, "flood", "rising water, also one that comes with storms and covers all the")
             .line(100, 74, "land")
             .entry(86, "quay", "landing"),
         "ebb falling water\nflood rising water, also one that comes with storms and covers all the "
         "land\nquay landing"},
        {"words of a language, of which one takes two lines",
         Print().lines(100, 50,
                       {"se rendre compte de quelque chose – to notice something, also late", "and by chance",
                        "avoir l'habitude de quelque chose – to be used to something",
                        "faire semblant de faire quelque chose – to pretend to do it",
                        "tenir à quelque chose – to set great store by something"}),
         "se rendre compte de quelque chose – to notice something, also late and by chance\n"
         "avoir l'habitude de quelque chose – to be used to something\n"
         "faire semblant de faire quelque chose – to pretend to do it\n"
         "tenir à quelque chose – to set great store by something"},
        {"words with leaders to what they mean",
         Print().lines(100, 50,
                       {"la mer ................. the sea", "le quai .............. the quay",
                        "le port ........... the harbour", "la marée ............. the tide"}),
         "la mer ................. the sea\nle quai .............. the quay\n"
         "le port ........... the harbour\nla marée ............. the tide"},
        {"prose with as many dashes",
         Print().lines(100, 50,
                       {"the ships wait – as they must – while the tide is",
                        "low – nobody knows for how long they have to be",
                        "there – and the men sit in the sun that warms it",
                        "all – as it did before – until the water is back", "again – which it always is."}),
         "the ships wait – as they must – while the tide is low – nobody knows for how long they have to be "
         "there – and the men sit in the sun that warms it all – as it did before – until the water is back "
         "again – which it always is."},
        {"a dictionary's column, in which one entry is longer than the others",
         Print()
             .entry(50, "hub", "the middle of a wheel")
             .entry(62, "hue", "a colour")
             .entry(74, "hull", "the body of a ship without its masts; whatever covers a seed, as")
             .line(110, 86, "that of a pea")
             .entry(98, "hum", "to sing with closed lips")
             .entry(110, "hut", "a small house"),
         "hub the middle of a wheel\nhue a colour\nhull the body of a ship without its masts; whatever "
         "covers a seed, as that "
         "of "
         "a pea\nhum to sing with closed lips\nhut a small house"},
        {"verses in lower case that are as long as each other, set in from the text",
         Print()
             .lines(100, 50, {full + full + "a", full + full + "b", full + full + "c"})
             .lines(130, 98,
                    {"sing, goddess, of the anger that will bring him there,",
                     "where nobody has told them of the war to come and",
                     "they wait for ships that nobody has sent for yet"}),
         (full + full + "a " + full + full + "b " + full + full + "c").toStdString()
             + "\nsing, goddess, of the anger that will bring him there,\nwhere nobody has told them of the "
               "war "
               "to come and\n"
               "they wait for ships that nobody has sent for yet"},
        {"stanzas that begin in lower case, whose lines are about as long",
         Print()
             .lines(100, 50,
                    {"the boats lie still beside the wall", "and wait there for a fall of rain",
                     "that nobody has sent for yet."})
             .lines(100, 98,
                    {"at night they knock against the stones", "as if the sea had sent for them by name,",
                     "and nobody will let them in."}),
         "the boats lie still beside the wall\nand wait there for a fall of rain\n"
         "that nobody has sent for yet.\nat night they knock against the stones\n"
         "as if the sea had sent for them by name,\nand nobody will let them in."},
        {"prose that leaves room for a picture",
         Print().lines(100, 50,
                       {"he climbs at dusk the stair and counts", "aloud in a cold harbour, where all the",
                        "boats lie very still", "and wait for a storm", "to come from the sea",
                        "so that they may all", "sail."}),
         "he climbs at dusk the stair and counts aloud in a cold harbour, where all the boats lie very still "
         "and wait for a storm to come from the sea so that they may all sail."},
        {"prose in a narrow column",
         Print().lines(100, 50, {"he climbs at dusk the", "stair and counts aloud", "in the cold harbour"}),
         "he climbs at dusk the stair and counts aloud in the cold harbour"},
        {"justified prose in a column so narrow that blanks are as wide as gaps",
         Print()
             .lines(100, 38, {"he climbs at dusk the", "stair and counts them", "for the cold harbour,"})
             .at(100, 74, "aloud")
             .line(180, 74, "while")
             .at(100, 86, "boats")
             .line(180, 86, "knock")
             .at(100, 98, "beside")
             .line(180, 98, "their")
             .line(100, 110, "pier."),
         "he climbs at dusk the stair and counts them for the cold harbour, aloud while boats knock beside "
         "their pier."},
        {"prices in such a column",
         Print()
             .lines(100, 38, {"Cakes are made of the", "best flour we can buy", "in the whole old town"})
             .at(100, 74, "Coffee")
             .line(185, 74, "2.50")
             .at(100, 86, "Tea")
             .line(185, 86, "2.00")
             .at(100, 98, "Milk")
             .line(185, 98, "1.50"),
         "Cakes are made of the best flour we can buy in the whole old town\nCoffee 2.50\nTea 2.00\nMilk "
         "1.50"},
        {"rows",
         Print().at(100, 50, "Mars").line(200, 50, "2 moons").at(100, 62, "Venus").line(200, 62, "no moons"),
         "Mars 2 moons\nVenus no moons"},
        {"rows whose cells stand close",
         Print()
             .at(100, 50, "Ebb and flood")
             .at(177, 50, "0.12")
             .line(209, 50, "3.41")
             .at(100, 62, "Spring floods")
             .at(177, 62, "0.13")
             .line(209, 62, "0.29"),
         "Ebb and flood 0.12 3.41\nSpring floods 0.13 0.29"},
        {"rows whose first cells look like numbers, below their title",
         Print()
             .line(100, 50, "The codes of harbours")
             .at(100, 62, "OB")
             .line(122, 62, "Oban")
             .at(100, 74, "PE")
             .line(122, 74, "Port Ellen"),
         "The codes of harbours\nOB Oban\nPE Port Ellen"},
        {"a table's last row, below one whose long word almost closes the gap",
         Print()
             .at(100, 33, "IS")
             .line(129, 33, "Islay")
             .at(100, 50, "OBN")
             .line(129, 50, "Oban")
             .at(100, 67, "PE")
             .line(129, 67, "Port Ellen")
             .at(100, 84, "TBRMR")
             .line(129, 84, full + "and")
             .at(100, 101, "STW")
             .line(129, 101, "eastern Stornoway, on the Isle of Lewis"),
         ("IS Islay\nOBN Oban\nPE Port Ellen\nTBRMR " + full
          + "and\nSTW eastern Stornoway, on the Isle of Lewis")
             .toStdString()},
        {"an item behind a letter that looks like a circle",
         Print()
             .lines(100, 50, {full + "and so on", full + "and this:"})
             .at(118, 74, "o", size, Print::Typewriter)
             .line(134, 74, "when the sea falls, and how far it does so"),
         (full + "and so on " + full + "and this:\no when the sea falls, and how far it does so")
             .toStdString()},
        {"items behind long dashes",
         Print()
             .line(100, 50, full + "and those;")
             .line(118, 62, "— when the moon is new")
             .line(118, 74, "— when it is full again"),
         (full + "and those;\n— when the moon is new\n— when it is full again").toStdString()},
        {"items in lower case that stand a little further apart than lines",
         Print()
             .lines(100, 50, {full + "one", full + "two", full + "three", full + "a."})
             .line(100, 101, "ebb is when the sea falls as far as it does.")
             .line(100, 116, "flood is when it rises as far as it does."),
         (full + "one " + full + "two " + full + "three " + full
          + "a.\nebb is when the sea falls as far as it does.\nflood is when it rises as far as it does.")
             .toStdString()},
        {"commands with what they do",
         Print()
             .entry(50, "mv moon", "moves it on, as long as the lines are.")
             .entry(62, "cp tide", "copies all of that, up to the very end"),
         "mv moon moves it on, as long as the lines are.\ncp tide copies all of that, up to the very end"},
        {"an abstract with a name for each part",
         Print()
             .entry(50, "Aims:", "Storms fill the harbours of the coast.")
             .at(100, 62, "Methods:", size, Print::Typewriter)
             .at(145, 62, "Pilots told. ")
             .at(210, 62, "Results:", size, Print::Typewriter)
             .line(255, 62, "All are full."),
         "Aims: Storms fill the harbours of the coast. Methods: Pilots told. Results: All are full."},
        {"boxes to tick",
         Print()
             .line(100, 50, "Load all of the modules: [ ]")
             .at(100, 62, "Find disks:")
             .line(225, 62, "[ ]"),
         "Load all of the modules: [ ]\nFind disks: [ ]"},
        {"entries of contents",
         Print().lines(100, 50, {"Preface ............. ix", "the sea ............. 14"}),
         "Preface ix\nthe sea 14"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(read(each.page), each.expected) << each.what;
}

TEST(PageLayout, PartsLinesThatStandFurtherApartThanThoseOfTheFilesText)
{
    Print text, list;
    for (int line = 0; line < 8; ++line)
        text.line(100, 50 + 12 * line, "and so the sea goes on and on, as far as anybody can see from here");
    list.line(100, 50, "v1.0, the first of all of them")
        .line(100, 67, "v1.1, in which the tides are mended, and all that hangs on them")
        .line(100, 84, "v1.2, with a moon");
    const PdfHabits measured =
        PdfHabits::measure(3, [&](int) { return std::make_shared<PageLetters>(text); });
    const PageLayout layout(list, 0, measured);
    EXPECT_EQ(readLines(list, 0, layout.lines(), {}).text().count(u'\n'), 2);
}

TEST(PageLayout, PartsTheLastVersesOfAPoemThatHaveAPageToThemselves)
{
    PdfHabits withEdges = habits;
    withEdges.edges[1] = {100, 400}; // of the page before
    const QStringList verses{"when all the ships are in?", "A cat upon the staircase,",
                             "a whisker on his chin."};
    const Print page = Print().lines(130, 50, verses);
    EXPECT_EQ(readLines(page, 0, PageLayout(page, 0, withEdges).lines(), {}).text(), verses.join('\n'));
}

TEST(PageLayout, CopiesAnEmptyLineBetweenStanzasButNotWithinListsAddressesOrPlays)
{
    const struct
    {
        QStringList first, second;
        bool isPoem = false;
    } cases[] = {
        {{"The lamps are lit along the pier,", "And every sail is drawing near."},
         {"Then comes the tide,", "And brings them home with all their freight,", "While others wait."},
         true},
        {{"the boats lie still beside the wall", "and wait there", "for a fall of rain."},
         {"at night,", "they knock against the stones,", "as if at home."},
         true},
        {{"Ebb", "Flood", "Harbours of the north"}, {"Moon", "Quays", "Ships that wait for it"}},
        {{"• ropes,", "• sails,", "• masts,"}, {"• lamps,", "• oars."}},
        {{"Ada Quay,", "14 Harbour Street,", "Northport"}, {"Dear Ada,", "The boats are in."}},
        {{"ADA. Come.", "BEN. Where?", "ADA. To the boats by the quay."},
         {"BEN. Now?", "ADA. Now, or never."}},
    };
    for (const auto& [first, second, isPoem] : cases) {
        const double below = 50 + 12 * double(first.size()) + 8;
        const Print page = Print().lines(100, 50, first).lines(100, below, second);
        const QString gap = isPoem ? "\n\n" : "\n";
        const auto lines = layOut(page).lines();
        EXPECT_EQ(readLines(page, 0, lines, {.partsStanzas = true}).text(),
                  first.join('\n') + gap + second.join('\n'));
        EXPECT_EQ(readLines(page, 0, lines, {}).text(), (first + second).join('\n'));
    }
}

TEST(PageLayout, ReadsATableWhoseCellsTakeSeveralLinesCellByCell)
{
    const struct
    {
        QStringList cells[3];
        std::string expected;
    } rows[] = {{{{"Start of", "a word"}, {"Meaning"}, {"Example"}}, "Start of a word Meaning Example"},
                {{{"pre-"}, {"what comes before some", "other thing"}, {"a preface"}},
                 "pre- what comes before some other thing a preface"},
                {{{"inter- or", "intra-"}, {"between"}, {"an inter" + QString(brokenWord), "national game"}},
                 "inter- or intra- between an international game"}};
    for (const bool isCentred : {false, true}) {
        Print page;
        std::string expected;
        for (double top = 50; const auto& [cells, words] : rows) {
            const double height = 12. * double(std::ranges::max(cells, {}, &QStringList::size).size());
            for (double x = 100; const QStringList& cell : cells) {
                const double free = height - 12. * double(cell.size());
                page.lines(x, top + (isCentred ? free / 2 : 0), cell);
                x += x == 100 ? 60 : 130;
            }
            top += height;
            expected += (expected.empty() ? "" : "\n") + words;
        }
        EXPECT_EQ(read(page), expected) << isCentred;
        EXPECT_EQ(readFrom(page, "before", "other"), "before some other");

        EXPECT_EQ(cellWith(page, "comes"), "what comes before some other thing");
    }

    Print typed; // with words of a program, which seem to be larger
    for (double y = 50; y < 150; y += 36) {
        typed.line(100, y, "text").line(160, y, "mode").line(220, y, "It has the word");
        typed.line(220, y + 12, "input or output", 1.08 * size).line(220, y + 24, "and shows it.");
    }
    EXPECT_THAT(read(typed), testing::EndsWith("\ntext mode It has the word input or output and shows it."));
}

TEST(PageLayout, ReadsASentenceInOneLineThoughEachWordStandsAboveItsMeaning)
{
    const auto printWords = [](Print& page, double y, const std::vector<QStringList>& words) {
        for (double x = 100; const QStringList& rows : words) {
            page.lines(x, y, rows);
            x += size / 2 * double(std::ranges::max(rows, {}, &QString::size).size()) + 3;
        }
    };
    Print latin;
    latin.at(75, 50, "(1)");
    printWords(latin, 50, {{"puella", "girl"}, {"poetae", "poet.DAT"}, {"rosam", "rose.ACC"}});
    printWords(latin, 76, {{"dat", "gives"}}); // for which there was no room
    latin.line(100, 104, "The girl gives the poet a rose.");
    EXPECT_EQ(read(latin), "(1) puella poetae rosam\ngirl poet.DAT rose.ACC\ndat\ngives\n"
                           "The girl gives the poet a rose.");
    EXPECT_EQ(readFrom(latin, "puella", "rosam"), "puella poetae rosam");

    Print affixes; // of which one has less below it
    printWords(affixes, 50,
               {{"k" + QString(brokenWord), "CL"}, {"wapm", "V", "see"}, {"-uk", "AGR", "them"}});
    EXPECT_EQ(read(affixes), "k- wapm -uk\nCL V AGR\nsee them");

    Print cells; // of a narrow table
    printWords(cells, 50, {{"matches any", "account"}, {"Choose", "accounts"}});
    EXPECT_EQ(read(cells), "matches any account\nChoose accounts");
}

TEST(PageLayout, ReadsATableOfNumbersByItsHeadWhoseCellsStandAtItsFoot)
{
    const std::string head = "Harbour Ships Highest flood Tides",
                      rows[] = {"\nWick 40 3.5 12", "\nLeith 37 2.8 11"};
    Print page;
    page.line(100, 62, "Harbour").line(170, 62, "Ships").lines(240, 50, {"Highest", "flood"});
    page.line(310, 62, "Tides");
    page.line(100, 80, "Wick").line(170, 80, "40").line(240, 80, "3.5").line(310, 80, "12");
    EXPECT_EQ(read(page), head + rows[0]);
    page.line(100, 98, "Leith").line(170, 98, "37").line(240, 98, "2.8").line(310, 98, "11");
    EXPECT_EQ(read(page), head + rows[0] + rows[1]);
}

TEST(PageLayout, ReadsEachRowOfATableByItself)
{
    // A cell may belong to two rows, and stand beside their middle.
    Print coasts;
    coasts.line(110, 50, "Coast").line(200, 50, "Harbour").line(310, 50, "Known for");
    coasts.line(100, 76, "North").line(190, 70, "Wick").line(270, 70, "herring, and the boats for it");
    coasts.line(190, 82, "Leith").line(270, 82, "ships");
    coasts.line(100, 100, "South").line(190, 94, "Rye").line(270, 94, "sand");
    coasts.line(190, 106, "Dover").line(270, 106, "white cliffs");
    EXPECT_EQ(read(coasts), "Coast Harbour Known for\nNorth Wick herring, and the boats for it\nLeith ships\n"
                            "South Rye sand\nDover white cliffs");

    Print errors;
    errors.line(171, 50, "Tide").line(200, 50, "0.12**").line(240, 50, "0.11**").line(280, 50, "0.14**");
    errors.line(202.5, 62, "(.03)").line(242.5, 62, "(.03)").line(282.5, 62, "(.04)");
    EXPECT_EQ(read(errors), "Tide 0.12** 0.11** 0.14**\n(.03) (.03) (.04)");

    Print votes; // whose head has no word for the first column
    votes.line(145, 50, "Yes")
        .line(170, 50, "No")
        .line(100, 62, "Sailors")
        .line(150, 62, "12")
        .line(170, 62, "30");
    EXPECT_EQ(read(votes), "Yes No\nSailors 12 30");

    Print narrow;
    narrow.line(100, 50, "Ship").line(145, 50, "Built").line(180, 50, "Lost");
    narrow.line(100, 62, "Anna R").line(145, 62, "1815").line(180, 62, "1852").lines(94, 74, tide);
    EXPECT_EQ(read(narrow), "Ship Built Lost\nAnna R 1815 1852\n" + tide.join(' ').toStdString());
}

TEST(PageLayout, ReadsATableThatHasRulesRowByRow)
{
    Print merged; // each cell has rules of its own, and those at both ends belong to two rows
    for (const double y : {40, 54, 68, 82}) {
        for (double x = y == 54 ? 150 : 100; x < (y == 54 ? 350 : 400); x += 50)
            merged.rule(x, x + 49.5, y);
    }
    merged.line(105, 58, "Age").line(190, 51, "Men").line(285, 51, "Women").line(365, 58, "All");
    merged.line(170, 65, "n").line(220, 65, "%").line(270, 65, "n").line(320, 65, "%");
    merged.line(105, 79, "15-24").line(165, 79, "120").line(210, 79, "14.2");
    merged.line(265, 79, "131").line(310, 79, "15.0").line(365, 79, "251");
    EXPECT_EQ(read(merged), "Age Men Women All\nn % n %\n15-24 120 14.2 131 15.0 251");

    Print printed; // with its title close above, and a name beside the middle of two rows
    printed.line(120, 40, "Table 1: Tides").rule(100, 300, 44).line(205, 55, "Height");
    printed.line(100, 67, "Coast").line(150, 67, "Port").line(200, 67, "high").line(250, 67, "low");
    printed.rule(100, 300, 71).line(100, 88, "North").line(150, 82, "Wick").line(200, 82, "3.5");
    printed.line(250, 82, "0.4").line(150, 94, "Leith").line(200, 94, "5.6").line(250, 94, "0.8");
    printed.rule(100, 300, 98);
    EXPECT_EQ(read(printed),
              "Table 1: Tides\nHeight\nCoast Port high low\nNorth Wick 3.5 0.4\nLeith 5.6 0.8");

    Print elements; // with empty cells, and short lines in the others
    elements.rule(100, 400, 40).lines(105, 50, {"3", "Li", "6.94"}).lines(155, 50, {"4", "Be", "9.012"});
    elements.lines(305, 50, {"5", "B", "10.81"}).lines(355, 50, {"6", "C", "12.01"}).rule(100, 400, 80);
    elements.lines(105, 90, {"11", "Na", "22.99"}).lines(305, 90, {"13", "Al", "26.98"});
    elements.lines(355, 90, {"14", "Si", "28.09"}).rule(100, 400, 120);
    EXPECT_EQ(read(elements),
              "3 Li 6.94 4 Be 9.012 5 B 10.81 6 C 12.01\n11 Na 22.99 13 Al 26.98 14 Si 28.09");

    Print named; // beside its rules
    named.lines(100, 50, {"Ships and", "harbours"}).rule(160, 300, 40);
    for (const double y : {50, 72, 86})
        named.line(170, y, "ebb").line(220, y, "flood").line(260, y, "tide").rule(160, 300, y + 4);
    EXPECT_EQ(read(named), "Ships and harbours ebb flood tide\nebb flood tide\nebb flood tide");

    Print overleaf; // where the first line of its head comes again
    overleaf.rule(100, 400, 13).lines(105, 25, {"The", "first"}).lines(205, 25, {"Sea", "second"});
    overleaf.rule(100, 400, 41);
    for (const double y : {53, 81, 109}) {
        overleaf.lines(105, y, {"Open", "harbour"}).line(205, y, "40").lines(305, y, {"Rising", "tide"});
        overleaf.rule(100, 400, y + 16);
    }
    EXPECT_EQ(cellWith(overleaf, "harbour"), "Open harbour");

    Print readings; // some of which are still to be written in
    const QString rows = "Load Up Down\n0.5 2.31 2.32\n1.0 2.54 2.56\n1.5\n2.0";
    readings.lines(100, 30, tide).rule(195, 300, 70);
    for (double y = 80; const QString& row : rows.split('\n')) {
        for (double x = 200; const QString& cell : row.split(' ')) {
            readings.line(x, y, cell);
            x += 40;
        }
        readings.rule(195, 300, y + 4);
        y += 14;
    }
    readings.lines(100, 160, tide);
    EXPECT_EQ(read(readings), (tide.join(' ') + "\n" + rows + "\n" + tide.join(' ')).toStdString());

    Print columns; // of text, between the page's rules
    const QStringList text =
        tide + QStringList{"the past.", "Ships wait for it in their harbours, all", "day."};
    columns.rule(100, 560, 40).lines(100, 52, text).lines(340, 52, text).rule(100, 560, 130);
    columns.lines(100, 142, text).lines(340, 142, text).rule(100, 560, 220);
    EXPECT_THAT(read(columns), testing::StartsWith(tide.join(' ').toStdString() + " the past.\nShips wait"));
}

TEST(PageLayout, PartsTheCellsOfATableWhereALineIsDrawnBetweenThem)
{
    Print doses; // whose numbers are set to the right
    doses.rule(95, 300, 40).at(100, 52, "Medicine").at(160, 52, "Dose").at(205, 52, "Remarks").end();
    doses.rule(95, 300, 56);
    for (double y = 68; const auto& [medicine, dose, remark] :
                        {std::tuple("Syrup", "1.2 g", "with food"), {"Drops", "3 g", "not at night"}}) {
        doses.at(100, y, medicine).at(196 - size / 2 * double(strlen(dose)), y, dose);
        doses.line(203, y, remark).rule(95, 300, y + 4);
        y += 16;
    }
    doses.wall(150, 40, 88).wall(199, 40, 88);
    EXPECT_EQ(read(doses), "Medicine Dose Remarks\nSyrup 1.2 g with food\nDrops 3 g not at night");
    EXPECT_EQ(cellWith(doses, "3 g"), "3 g");
    EXPECT_EQ(cellWith(doses, "not"), "not at night");

    Print commands; // each of which is drawn amid what it does
    std::string expected;
    commands.rule(95, 400, 40);
    for (double y = 52; const QString& command : {"ebb", "flood"}) {
        commands.line(180, y, tide[0]).line(180, y + 12, tide[1]).line(100, y, command);
        commands.line(180, y + 24, tide[2]).wall(175, y - 12, y + 28).rule(95, 400, y + 28);
        expected += (expected.empty() ? "" : "\n") + (command + ' ' + tide.join(' ')).toStdString();
        y += 40;
    }
    EXPECT_EQ(read(commands), expected);

    Print terms; // in smaller type than what they mean, as notes in the margin are
    terms.lines(100, 30, tide);
    for (double y = 90; y < 200; y += 36)
        terms.line(100, y, "flood tide", 7).lines(150, y, tide).wall(143, y - 10, y + 26);
    EXPECT_THAT(read(terms), testing::EndsWith("\nflood tide " + tide.join(' ').toStdString()));

    Print sentence; // that has such a line in it, and is no table
    sentence.at(100, 50, "the water comes and").at(202, 50, "goes twice a day,").end().wall(199, 38, 54);
    EXPECT_EQ(read(sentence), "the water comes and goes twice a day,");
}

TEST(PageLayout, ReadsEachRowOfAScannedTableThoughTheNextSeemsToReachIntoIt)
{
    Print scan;
    for (double y = 50; const double type : {5, 9, 5, 12}) {
        for (double x = 100; const char* cell : {"Wick", "1.53", "0.77"}) {
            scan.at(x, y, cell, type);
            x += 40;
        }
        scan.end();
        y += 8;
    }
    for (Letter& letter : scan.letters)
        letter.stretch = 1;
    EXPECT_EQ(read(scan), "Wick 1.53 0.77\nWick 1.53 0.77\nWick 1.53 0.77\nWick 1.53 0.77");
}

TEST(PageLayout, ReadsATableCellByCellThoughItsLinesAreJustified)
{
    for (const bool hasRules : {false, true}) {
        SCOPED_TRACE(hasRules);
        Print page;
        page.line(100, 50, "Phrase").line(200, 50, "Meaning").line(300, 50, "Example");
        page.line(100, 66, "to").line(125, 66, "make").line(160, 66, "up").line(100, 78, "ones mind");
        page.line(200, 66, "decide").line(300, 66, "She").line(335, 66, "made").line(300, 78, "up hers.");
        page.line(100, 90, "to let go").line(200, 90, "drop").line(300, 90, "He let go.");
        if (hasRules)
            page.rule(100, 400, 40).rule(100, 400, 54).rule(100, 400, 94);
        EXPECT_EQ(read(page), "Phrase Meaning Example\nto make up ones mind decide She made up hers.\n"
                              "to let go drop He let go.");
    }

    Print glossary; // whose narrow lines have many such blanks
    glossary.rule(100, 300, 40).line(100, 52, "Ebb").line(160, 52, "It goes out.").rule(100, 300, 56);
    for (double y = 68; y < 110; y += 40) {
        glossary.line(100, y, "Tide").line(160, y, "The").line(190, y, "way").line(220, y, "of");
        glossary.line(245, y, "all").line(275, y, "water");
        glossary.line(160, y + 12, "that").line(192, y + 12, "the").line(225, y + 12, "moon");
        glossary.line(270, y + 12, "pulls").line(160, y + 24, "back.").rule(100, 300, y + 28);
    }
    const std::string entry = "\nTide The way of all water that the moon pulls back.";
    EXPECT_EQ(read(glossary), "Ebb It goes out." + entry + entry);
}

TEST(PageLayout, ReadsColumnsOfProseWholeThoughTheirLinesAreDrawnInTurns)
{
    const QStringList left = tide
                             + QStringList{"the past.", "Ships wait for it in their harbours, and all",
                                           "leave as soon as it falls."};
    const QStringList right{
        "el agua sube y baja dos veces al día, y la",  "luna tira de ella desde muy lejos mientras",
        "gira alrededor de la tierra, como siempre",   "ha hecho. Todos los barcos la esperan en su",
        "puerto, y salen cuando baja hasta que sube",  "otra vez, por la noche o por la mañana, con",
        "el viento que entonces sopla desde la costa", "hacia las islas, donde viven los pescadores",
        "que conocen cada una de las rocas, y saben",  "cuándo hay que volver."};
    const QString heading = "A sentence about tides, in two languages that have many words for them.";
    Print page;
    page.line(100, 30, heading);
    for (int index = 0; index < right.size(); ++index) {
        const double y = 50 + 12 * index;
        if (index < left.size())
            page.line(100, y, left[index]);
        page.line(340, y, right[index]);
        if (index % 5 == 4)
            page.line(575, y, QString("%1R").arg(index + 1), 7);
    }
    page.line(100, 182, "Both are old.");
    const QString text = tide.join(' ') + " the past.\n" + left.mid(4).join(' ') + '\n' + right.join(' ');
    EXPECT_EQ(read(page), (heading + '\n' + text + "\nBoth are old.\n5R\n10R").toStdString());
    EXPECT_EQ(readFrom(page, "always", "past"), "always did in the past");

    Print tasks; // with numbers, whose lines a program took for those of one text
    const QStringList sums{"25. A baker has sold 120 rolls by 8,", "and as many again until noon. So how",
                           "many are that?", "26. A ship takes 2 hours, and 3 with",
                           "the wind against it. How far is it?"};
    for (double y = 50; const QString& line : sums) {
        tasks.at(100, y, line).at(300, y, line).end();
        y += 12;
    }
    const std::string both = (sums.first(3).join(' ') + '\n' + sums.sliced(3).join(' ')).toStdString();
    EXPECT_EQ(read(tasks.recognise()), both + '\n' + both);

    Print phrases; // each with its translation
    for (double y = 50; const auto& [phrase, translation] :
                        {std::pair("the water comes and goes", "el agua sube y baja"),
                         {"as it always did", "como siempre ha hecho"},
                         {"far away from the harbour", "lejos del puerto"},
                         {"as soon as it falls again", "en cuanto baja otra vez"},
                         {"by night or in the morning", "por la noche o por la mañana"}}) {
        phrases.line(100, y, phrase).line(340, y, translation);
        y += 12;
    }
    EXPECT_THAT(read(phrases), testing::StartsWith("the water comes and goes el agua sube y baja\nas it"));
}

TEST(PageLayout, ReadsALineWholeThoughTheStartsOfSeveralWereRecognisedFirst)
{
    const std::pair<QString, QString> lines[] = {
        {"Tides", "The water comes and goes twice a day, as the moon"},
        {"pulls at it. Ships", "Nobody leaves a harbour before noon,"},
        {"since the water is low. Moon", "It turns about the earth,"}};
    const auto restAt = [](const QString& start) { return 112 + size / 2 * double(start.size()); };
    Print page;
    std::string text;
    for (double y = 50; const auto& [start, rest] : lines) {
        page.line(100, y, start);
        text += (start + ' ' + rest + ' ').toStdString();
        y += 12;
    }
    for (double y = 50; const auto& [start, rest] : lines) {
        page.line(restAt(start), y, rest);
        y += 12;
    }
    page.line(100, 86, tide[2]);
    EXPECT_EQ(read(page), text + tide[2].toStdString());
}

TEST(PageLayout, ReadsTheTopOfAColumnWhereASentenceGoesOnThereThoughItIsDrawnLast)
{
    const QStringList next{"Ships wait for it in their harbours, and all", "leave as soon as it falls."};
    Print page;
    page.lines(100, 50, tide)
        .lines(340, 86, next)
        .lines(340, 50, {"the past, when nobody had sailed", "it."});
    EXPECT_EQ(read(page),
              (tide.join(' ') + " the past, when nobody had sailed it.\n" + next.join(' ')).toStdString());
}

TEST(PageLayout, PartsAParagraphFromWhatIsDrawnAfterItFarAbove)
{
    Print page;
    page.lines(100, 200, tide).line(150, 100, "Metres above the sea");
    EXPECT_EQ(read(page), "Metres above the sea\n" + tide.join(' ').toStdString());
}

TEST(PageLayout, KeepsTheNarrowColumnOfATableThatFillsThePage)
{
    Print page;
    for (double y = 50; const auto& [word, meaning] : {std::pair("ebb", "the water goes back to the sea"),
                                                       {"flood", "it comes up the beach"},
                                                       {"anchor", "a heavy thing that holds a ship"}}) {
        page.line(100, y, word).line(160, y, meaning);
        y += 12;
    }
    EXPECT_EQ(read(page), "ebb the water goes back to the sea\nflood it comes up the beach\n"
                          "anchor a heavy thing that holds a ship");
}

TEST(PageLayout, ReadsAListOfSymbolsByRowThoughHeadingsPartIt)
{
    Print page;
    for (double y = 50; const auto& [symbol, meaning, unit] :
                        {std::tuple("h", "height of the tide at noon", "m"),
                         {"g", "pull of the moon", "N/kg"},
                         {"t", "time since the last flood", "s"},
                         {"Other symbols", "", ""},
                         {"u", "speed of the water", "m/s"},
                         {"k", "number of days", ""},
                         {"p", "weight of the water above, which grows with the depth", "Pa"},
                         {"q", "heat that the sea takes up", "kJ/(m² s K)"}}) {
        page.line(60, y, symbol);
        if (*meaning != 0)
            page.line(90, y, meaning);
        if (*unit != 0)
            page.line(420 - size / 2 * double(QString(unit).size()), y, unit);
        y += 20;
    }
    EXPECT_EQ(readFrom(page, "pull", "heat that"),
              "pull of the moon N/kg\nt time since the last flood s\nOther symbols\n"
              "u speed of the water m/s\nk number of days\np weight of the water above, which grows with the "
              "depth Pa\nq heat that");
}

TEST(PageLayout, TakesNotesBesideParagraphsForNoTable)
{
    Print page;
    page.line(100, 30, "Tides", 14);
    std::string expected = "Tides\n";
    for (double y = 50; const QString& note : {"ebb", "flood", "spring"}) {
        page.line(40, y, note, 8).lines(100, y, tide).line(100, y + 36, "the past.");
        y += 48;
        expected += note.toStdString() + "\n" + tide.join(' ').toStdString() + " the past.\n";
    }
    EXPECT_EQ(read(page) + "\n", expected);

    Print broken;
    for (double y = 50; const QString& note : {"ebb", "flood", "spring"}) {
        broken.line(40, y, note)
            .lines(100, y,
                   {"on pulls at the water of the seas, which",
                    "comes and goes twice a day, and the mo" + QString(brokenWord)});
        y += 24;
    }
    EXPECT_THAT(read(broken), testing::HasSubstr("the moon pulls"));
}

TEST(PageLayout, KeepsAParagraphWhole)
{
    Print open;
    open.line(100, 50, "the water comes and goes twice a day, as [").lines(100, 62, tide);
    EXPECT_EQ(read(open), "the water comes and goes twice a day, as [ " + tide.join(' ').toStdString());

    Print hanging, pushed, headed, wide, initial, mixed;
    hanging.lines(100, 50, tide);
    hanging.letters[hanging.text.indexOf("moon")].box.adjust(0, 0, 0, size / 2);
    pushed.lines(100, 50, tide.first(2)).line(100, 80, tide.last());
    headed.at(100, 50, "Tides. Of all the water in the sea ", 8).line(240, 50, "some comes");
    headed.line(100, 62, "and goes twice a day, and the");
    wide.line(100, 50, QString::fromUcs4(U"\U0001D440 is the mass"));
    for (const int half : {0, 1})
        wide.letters[half].box = {88, 40, 12, size};
    initial.at(100, 74, "T", 34)
        .line(118, 50, "he water comes and goes and")
        .line(118, 62, "the moon pulls at it from so");
    initial.line(118, 74, "far away while it turns and");
    Print sentence;
    sentence.at(100, 62, "T", 28).line(115, 50, "he water comes and goes all day.");
    sentence.line(119, 62, "It is salty, as sailors tell us.").line(100, 74, "All of them do.");
    for (int line = 0; line < 12; ++line)
        mixed.line(100, 50 + 12 * line, "and so the water comes and goes", line < 6 ? 6 : size);
    Print meaning, indented, lowered;
    meaning.at(85, 50, "flood")
        .line(160, 50, "the water that goes back to the sea, and")
        .line(160, 62, "the time");
    indented.at(45, 50, "flood")
        .line(115, 50, "the water that goes back to the sea, and")
        .line(100, 62, "the time");
    lowered.lines(100, 50, tide)
        .at(100, 86, "the past, as they say in T")
        .at(230, 92, "E")
        .at(235, 86, "X, and nobody")
        .end();
    lowered.lines(100, 98, {"has found out why it should ever have been so", "but the sailors."});
    Print dashed, numbered;
    dashed.line(115, 50, "the water comes and goes twice a day, and")
        .lines(100, 62, {"– so they say – the moon pulls at it from", "afar."});
    numbered.lines(100, 50,
                   {"the water comes and goes twice, see page", "4. The moon pulls at it from afar."});
    Print program;
    program.lines(100, 50, tide).at(100, 86, "\"harbour\", \"sailor\" ", 8, Print::Typewriter);
    program.line(180, 86, "or \"gull\".");
    Print stretched;
    stretched.lines(100, 50, tide).at(100, 86, "past, ").at(202.5, 86, "says ").line(300, 86, "the");
    stretched.line(100, 98, "www.harbours.example/tides-and-ships page.");

    Print loose; // TeX could have taken in the next word, and leaves more room behind a comma
    loose.lines(100, 50, tide).at(100, 86, "past, ").at(150, 86, "as ").at(173, 86, "far ");
    loose.at(201, 86, "as ").at(224, 86, "is ").line(247, 86, "known").line(100, 98, "so far.");
    Print powered, called;
    powered.lines(100, 50, tide).at(100, 86, "the height of x").at(175, 82, "(j−1+k+m)", 7);
    powered.at(175, 89, "d", 7).line(207, 86, ", as it was.");
    called.lines(100, 50, tide).line(100, 86, "the past, with the heights of");
    called.line(100, 98, "TN(a, b, c, d, e, f, g) by day.");
    Print named;
    named.lines(100, 50, tide)
        .line(100, 86, "those years, as was told to")
        .line(100, 98, "Mrs. Okaforson-Lindqvist.");
    Print quoted, credited;
    quoted.lines(100, 50, tide).at(100, 86, "the past.").line(265, 86, "[3, p. 4]");
    credited.lines(100, 50, tide).at(100, 86, "the past.").line(220, 86, "(note 4)");
    Print noted, ended, counted;
    noted.lines(100, 50, tide)
        .at(100, 86, "the past.")
        .at(165, 82, "b", 7)
        .line(170, 86, "So they say on all");
    noted.line(100, 98, "coasts.");
    ended.lines(100, 50, tide).line(100, 86, "tide.now()", size, Print::Typewriter);
    counted.lines(
        100, 50,
        {"the water comes and goes for two reasons:", "(i) the moon; and (ii) the sun, which pulls"});
    Print linked;
    linked.lines(100, 50, tide).at(100, 86, "Section 4.10, “Tides”", 9).line(195, 86, ".");
    Print bracketed, addressed;
    addressed.line(100, 50, "[7] J. Okafor and M. Lind, http://tides.edu/");
    addressed.line(115, 62, "moon/harbours.html.", size, Print::Typewriter);
    bracketed.lines(100, 50, tide).line(100, 90, "(e.g. in the past), and will do so.");
    const std::pair<const char*, Print> cases[] = {{"with a sign that hangs below its line", hanging},
                                                   {"that ends with an address below an indent", addressed},
                                                   {"with a tall line that begins with a bracket", bracketed},
                                                   {"that ends with a link in smaller type", linked},
                                                   {"of notes behind their marks", noted},
                                                   {"that ends with a program's word", ended},
                                                   {"that counts its parts", counted},
                                                   {"whose source stands at the margin", quoted},
                                                   {"whose source stands short of the margin", credited},
                                                   {"with a name that didn't fit into its line", named},
                                                   {"whose long address left a line of few words", stretched},
                                                   {"with a loose line", loose},
                                                   {"with a power longer than its index", powered},
                                                   {"with a function that didn't fit in", called},
                                                   {"with a letter that hangs low", lowered},
                                                   {"that stands beside its term", meaning},
                                                   {"with an indent beside its term", indented},
                                                   {"whose lines begin with a dash", dashed},
                                                   {"with the number of a page", numbered},
                                                   {"that ends mostly in a program's words", program},
                                                   {"whose line a formula pushes down", pushed},
                                                   {"that begins with its heading", headed},
                                                   {"with a letter wider than its type", wide},
                                                   {"with a sentence beside its initial", sentence},
                                                   {"whose initial is three lines high", initial}};
    for (const auto& [what, page] : cases)
        EXPECT_THAT(read(page), testing::Not(testing::HasSubstr("\n"))) << what;
    EXPECT_THAT(read(initial), testing::StartsWith("The water"));
    Print entries;
    entries.line(100, 50, "[2] J. Okafor and M. Lind, Phys. Rev.").line(115, 62, "Lett. 13, 184.");
    EXPECT_EQ(read(entries.line(100, 74, "[3] P. Hahn, Tides.")),
              "[2] J. Okafor and M. Lind, Phys. Rev. Lett. 13, 184.\n[3] P. Hahn, Tides.");
    EXPECT_EQ(QString::fromStdString(read(mixed)).count('\n'), 1) << "in a font that is said to be small";
}

TEST(PageLayout, PutsInitialsBeforeTheFirstOfTheirLines)
{
    const double three = 45, two = 28; // lines high
    const auto initial = [](Print& page, double foot, const QString& letters, double type) {
        page.line(100, foot, letters, type);
        for (Letter& letter : page.letters) // many fonts have room for accents
            letter.box.setTop(letter.foot - 1.2 * letter.size);
    };
    const QStringList words{"he water comes and goes and", "the moon pulls at it from so", "far away."};
    // Below a line that is indented, which its box reaches into.
    Print last, beforeLast, first, word;
    last.line(112, 38, "By a sailor of the coast").lines(125, 50, words);
    initial(last, 74, "T", three);
    beforeLast.line(112, 38, "By a sailor of the coast").lines(125, 50, words.first(2));
    initial(beforeLast, 74, "T", three);
    beforeLast.line(125, 74, words.last());
    for (const Print& page : {last, beforeLast})
        EXPECT_EQ(
            read(page),
            "By a sailor of the coast\nThe water comes and goes and the moon pulls at it from so far away.");
    EXPECT_THAT(readFrom(beforeLast, "T", "away."), testing::StartsWith("The water"));

    initial(first, 62, "T", two);
    initial(first, 98, "“I", two);
    first.line(100, 38, "By a sailor of the coast")
        .lines(115, 50, words.first(2))
        .lines(100, 74, {words.last()});
    first.lines(131, 86, {"t goes”, he said, “and comes", "again.”"});
    EXPECT_EQ(read(first), "By a sailor of the coast\nThe water comes and goes and the moon pulls at it from "
                           "so far away.\n“It goes”, he said, “and comes again.”");

    word.line(119, 50, "sailor knows that the water").line(115, 62, "comes and goes.");
    initial(word, 62, "A", two);
    EXPECT_EQ(read(word), "A sailor knows that the water comes and goes.");

    Print several; // that each begin a second line
    for (const double y : {50., 86., 122.}) {
        several.line(115, y, words[0]).at(100, y + 12, "T", two);
        several.line(115, y + 12, words[1]).line(100, y + 24, words[2]);
    }
    for (Letter& letter : several.letters) // with room for a "g"
        letter.box.adjust(0, 0, 0, letter.size / 4);
    EXPECT_THAT(read(several),
                testing::EndsWith("far away.\nThe water comes and goes and the moon pulls at it "
                                  "from so far away."));

    Print chapter; // whose number is no part of the first word
    initial(chapter, 62, "1", two);
    chapter.line(100, 38, "By a sailor of the coast").lines(116, 50, words.first(2));
    EXPECT_THAT(read(chapter),
                testing::EndsWith("\n1 he water comes and goes and the moon pulls at it from so"));
}

TEST(PageLayout, KeepsASentenceWholeOverThePagesEnd)
{
    Print quoting, quoted;
    quoting.lines(100, 50, tide).line(100, 86, "the past, when the sailors called it “ebb”");
    EXPECT_TRUE(layOut(quoting).endsWithinBlock()) << "after a quoted word";
    quoted.line(130, 50, "the sailors feared.”").lines(100, 70, tide);
    EXPECT_FALSE(layOut(quoted).firstOfText()->beginsBlock) << "that ends a quotation, further in";
}

TEST(PageLayout, ReadsHebrewHoweverItIsStored)
{
    Print asRead;
    asRead.leftward(400, 50, "בשנת ").at(355, 50, "1905").leftward(350, 50, "כתב (").at(295, 50, "Albert");
    asRead.leftward(295, 50, ") ספר.");
    Print asSeen, wordByWord;
    asSeen.at(265, 50, ".רפס (Albert) בתכ 1905 תנשב"); // with brackets as they look
    wordByWord.at(380, 50, "תנשב").at(355, 50, "1905").at(335, 50, "בתכ");
    for (PageLetters page : {asRead, asSeen}) {
        mendBrackets(page);
        EXPECT_EQ(read(page), "בשנת 1905 כתב (Albert) ספר.");
    }
    EXPECT_EQ(read(wordByWord), "בשנת 1905 כתב");
    EXPECT_EQ(readFrom(wordByWord, "ב", "1905"), "בשנת 1905");
}

TEST(PageLayout, ReadsHebrewColumnsOneAfterTheOther)
{
    Print page;
    for (const double right : {400., 290.}) {
        for (const double y : {50., 62., 74., 86.})
            page.leftward(right, y, "המים באים והולכים כל").end();
    }
    const QString column = QStringList(4, "המים באים והולכים כל").join(' ');
    EXPECT_EQ(read(page), (column + ' ' + column).toStdString());
    EXPECT_EQ(layOut(page).lines().at(1).box.top(), 52);
}

TEST(PageLayout, KeepsTheBracketsOfAWordsMeaningAroundItInHebrew)
{
    Print page;
    page.leftward(400, 50, "המחשבים שלנו ")
        .at(270, 50, "RAM (is fast)")
        .leftward(265, 50, "ולכל ")
        .at(220, 50, "g(x)");
    mendBrackets(page);
    EXPECT_EQ(read(page), "המחשבים שלנו RAM (is fast) ולכל g(x)");
}

TEST(PageLayout, ReadsWhatNamesAHebrewLineBeforeIt)
{
    Print label, end;
    label.line(50, 20, tide.front()).at(50, 50, "Hebrew: ").leftward(175, 50, "המים באים והולכים");
    end.line(50, 20, tide.front()).at(50, 50, "Hebrew").leftward(175, 50, "המים באים והולכים:");
    EXPECT_THAT(read(label), testing::EndsWith("Hebrew: המים באים והולכים"));
    EXPECT_THAT(read(end), testing::EndsWith("המים באים והולכים: Hebrew"));
}

TEST(PageLayout, LeavesThePointsOfHebrewOnLettersThatAreSeen)
{
    Print page; // where the text has a code more than there are glyphs
    page.leftward(120, 50, "שלום").at(116, 50, "\u200B").at(116, 50, "\u05B8");
    EXPECT_EQ(read(page), "שָלום");
}

TEST(PageLayout, TakesNoPageForAScanWhoseFileHasHebrewAsItLooks)
{
    Print page;
    for (const double y : {50., 62., 74., 86.})
        page.line(50, y, QString("םימה ").repeated(20));
    EXPECT_EQ(slantOf(page), 0);
}

TEST(PageLayout, TakesAShortHeadingThatStandsOutToTheLeftForNoMargin)
{
    const struct
    {
        double left;
        const char* words;
        double type;
    } headings[] = {{100, "Note", 9}, {20, "Ebb", 12}, {20, "4.1 Ebb", size}};
    for (const auto& [left, words, type] : headings) {
        Print page;
        page.lines(120, 50, tide).line(120, 86, "the past.").line(left, 102, words, type);
        page.lines(120, 118, tide);
        EXPECT_TRUE(std::ranges::all_of(layOut(page).lines(), &PageLine::isText)) << words;
    }
}

TEST(PageLayout, TakesATablesFirstCellsForNoMargin)
{
    Print page;
    page.lines(200, 50, tide);
    for (double y = 100; y < 200; y += 14)
        page.line(100, y, "ebb", 9).line(200, y, "It falls there twice a day");
    EXPECT_TRUE(std::ranges::all_of(layOut(page).lines(), &PageLine::isText));
}

TEST(PageLayout, TakesAProgramsLinesShorterThanTheIndentForNoMargin)
{
    Print page;
    for (double y = 100; const char* line : {"int tide(moon, sun, harbour);", "int moon;", "int sun;"})
        page.line(100, y += 20, line, 9, Print::Typewriter);
    page.lines(180, 50, tide).lines(180, 190, tide);
    EXPECT_TRUE(std::ranges::all_of(layOut(page).lines(), &PageLine::isText));

    Print besideFigure;
    besideFigure.lines(180, 50, tide + tide).line(100, 122, "This is how long the ships wait for it in all:");
    besideFigure.line(330, 150, "0.5", 8).line(100, 140, "while_the_tide_rises()", 8, Print::Typewriter);
    besideFigure.line(100, 150, "end", 8, Print::Typewriter);
    besideFigure.line(100, 170, "show_the_tides()", 8, Print::Typewriter);
    EXPECT_TRUE(std::ranges::all_of(layOut(besideFigure).lines(), &PageLine::isText));
}

TEST(PageLayout, TakesWhatIsSaidBehindEachLineForNoMargin)
{
    Print page;
    for (double y = 50; const QString& line : tide + titles) {
        page.line(100, y, line).line(110 + size / 2 * double(line.size()), y, "Seen in May.", 8);
        y += 12;
    }
    EXPECT_TRUE(std::ranges::all_of(layOut(page).lines(), &PageLine::isText));
}

TEST(PageLayout, TakesALastLineShorterThanTheIndentForNoMargin)
{
    Print page;
    page.line(115, 50, tide[0]).line(115, 74, tide[1]).line(115, 98, tide[2]).line(100, 110, "it.");
    EXPECT_THAT(read(page), testing::EndsWith(tide[2].toStdString() + " it."));
}

TEST(PageLayout, TakesTheEndOfALineForNoMarginWhereTheTextIsLargerThanMostOfTheFile)
{
    Print page;
    for (const double y : {50, 60, 70})
        page.line(100, y, "while the tide rises: wait", size, Print::Typewriter);
    page.line(100, 94, "The moon pulls at the water.", 11).line(270, 94, "The sun", 11);
    for (double y = 94; const QString& line : tide)
        page.line(100, y += 12, line, 11);
    EXPECT_TRUE(std::ranges::all_of(layOut(page).lines(), &PageLine::isText));
}

TEST(PageLayout, ReadsAMagazinesColumnsBelowTheirHeadingThoughTheyAreDrawnBackward)
{
    Print page;
    page.lines(340, 90, QStringList(12, tide[1])).lines(100, 90, QStringList(12, tide[0]));
    page.line(100, 50, "Of the Sea", 14).line(100, 66, "by a fisherman");
    EXPECT_EQ(read(page), "Of the Sea\nby a fisherman\n" + QStringList(12, tide[0]).join(' ').toStdString()
                              + ' ' + QStringList(12, tide[1]).join(' ').toStdString());
}

TEST(PageLayout, ReadsTheCaptionsOfFiguresSideBySideFromTheLeftHoweverTheyAreDrawn)
{
    Print page;
    page.lines(400, 50, {"Figure 3: The sea at", "noon."});
    page.lines(250, 50, {"Figure 2: The sea as", "the sun rises over all", "of the harbours."});
    page.lines(100, 50, {"Figure 1: The sea at", "night."});
    EXPECT_EQ(read(page), "Figure 1: The sea at night.\n"
                          "Figure 2: The sea as the sun rises over all of the harbours.\n"
                          "Figure 3: The sea at noon.");
}

TEST(PageLayout, ReadsEachOfTheCaptionsSideBySideWhole)
{
    Print page;
    page.lines(100, 50, tide).line(100, 86, "the past, when nobody had sailed it so far.");
    page.lines(100, 200, {"Figure 1: The sea as the", "sun rises over all of the", "harbours"});
    page.lines(300, 212, {"Figure 2: The sea at night"});
    page.lines(100, 300, {"Figure 3: High tide"}).lines(300, 300, {"Figure 4: Low tide"});
    EXPECT_THAT(read(page),
                testing::EndsWith("\nFigure 1: The sea as the sun rises over all of the harbours\n"
                                  "Figure 2: The sea at night\n"
                                  "Figure 3: High tide\nFigure 4: Low tide"));
    EXPECT_TRUE(
        std::ranges::all_of(layOut(page).lines(), [](const PageLine& line) { return line.formula == 0; }));
}

TEST(PageLayout, TakesAColumnInSmallerTypeForNoMargin)
{
    Print page;
    page.lines(100, 50, tide).lines(100, 86, tide);
    const QStringList references{"Okafor, M. and Lind, T.: Tides and the ships",
                                 "that wait for them in all harbours, 3rd ed.,",
                                 "London, and the pages of them that they have"};
    for (int line = 0; line < references.size(); ++line)
        page.line(340, 50 + 9 * line, references[line], 7);
    page.at(340, 77, "printed (2018). ", 7).line(415, 77, "See the harbours", 7); // loosely
    EXPECT_THAT(read(page), testing::HasSubstr("printed (2018). See the harbours"));
}

TEST(PageLayout, TakesAColumnOfListsBelowHeadingsForNoMargin)
{
    Print page;
    page.line(100, 50, "Stew", 14).lines(100, 66, {"1 onion", "250 g lentils"}).lines(250, 66, tide);
    EXPECT_THAT(read(page), testing::StartsWith("Stew\n1 onion\n250 g lentils"));
}

TEST(PageLayout, TakesWhatAProgramPrintedInAColumnForNoNotes)
{
    Print page;
    page.line(100, 38, "summary(model(tides, of=1998))", 8, Print::Typewriter);
    for (double y = 50; const QString name : {"high_water", "low_water", "moon"}) {
        page.line(100, y, name, 8, Print::Typewriter).line(148, y, "0.18", 8, Print::Typewriter);
        page.line(172, y, "0.59", 8, Print::Typewriter);
        y += 10;
    }
    page.line(100, 80, "signif_codes:_0.001_“***”_0.01", 8, Print::Typewriter);
    page.line(100, 90, "residual_error:_1.1_on_95_tides", 8, Print::Typewriter);
    page.lines(340, 38, tide).lines(340, 74, tide);
    EXPECT_THAT(read(page), testing::StartsWith("summary(model(tides, of=1998))\nhigh_water  0.18  0.59\n"
                                                "low_water   0.18  0.59\nmoon        0.18  0.59\nsignif"));
}

TEST(PageLayout, TakesTheCellsBesideTheWordsOfASpreadsheetForNoNotes)
{
    const QStringList goods{"Butter for all of the cakes", "Bread from the baker in town", "Eggs",
                            "Ten bottles of apple juice", "Plates and cups for forty"};
    Print prices, cashBook, recipe;
    for (double y = 50; const QString& words : goods) {
        prices.line(100, y, words).line(330, y, "2,30");
        cashBook.line(100, y, "3 May").line(150, y, words).line(330, y, "2,30").line(380, y, "97,70");
        y += 12;
    }
    recipe.lines(100, 50, {"2 eggs", "salt", "butter", "sugar"}).lines(200, 50, tide);
    for (const Print& page : {prices, cashBook, recipe})
        EXPECT_TRUE(std::ranges::all_of(layOut(page).lines(), &PageLine::isText)) << read(page);
    EXPECT_EQ(readFrom(cashBook, "3 May", "97,70"), "3 May Butter for all of the cakes 2,30 97,70");
}

TEST(PageLayout, KeepsNotesBelowASmallTableInTheMargin)
{
    Print page;
    page.rule(30, 80, 40).line(32, 50, "4").line(62, 50, "7").rule(30, 80, 54);
    page.line(32, 64, "6").line(62, 64, "12").rule(30, 80, 68).line(32, 86, "the moon");
    page.lines(100, 50, tide).lines(100, 86, tide);
    EXPECT_THAT(read(page), testing::HasSubstr("\nthe moon\n" + tide.front().toStdString()));
}

TEST(PageLayout, ReadsANoteInTheMarginWhoseTwoWordsFillALine)
{
    Print page;
    page.lines(100, 50, tide).line(100, 86, "the past.");
    page.at(20, 50, "High", 6).line(62, 50, "tides:", 6).line(20, 58, "see volume 3.", 6);
    EXPECT_THAT(read(page), testing::HasSubstr("High tides: see volume 3."));
}

TEST(PageLayout, KeepsWordsOfAProgramInTheMarginThoughNoTextStandsBesideThem)
{
    Print page;
    page.lines(100, 50, tide).line(100, 86, "the past.").line(330, 98, "high_water()", 8, Print::Typewriter);
    page.lines(100, 110, tide);
    EXPECT_EQ(std::ranges::count(layOut(page).lines(), PageLine::Kind::Margin, &PageLine::kind), 1);
}

TEST(PageLayout, KeepsTheLinesOfAListInTheMargin)
{
    const QStringList words{"the ebb: la marea baja", "the moon: la luna", "to ebb: bajar",
                            "the harbour: el puerto", "to rise: subir"};
    Print page;
    page.lines(100, 50, tide + tide);
    for (double y = 50; const QString& each : words)
        page.line(330, y += 9, each, 7);
    EXPECT_THAT(read(page), testing::HasSubstr(words.join('\n').toStdString()));
}

TEST(PageLayout, KeepsNotesInTheMarginBesideWhatReachesOutThere)
{
    const QString wide = "See the tables of all tides and harbours at example.org/tides/of/the/north.html";
    const double width = size / 2 * double(wide.size());
    Print text;
    text.lines(100, 50, tide).line(100, 86, "the past.");
    Print address = text, box = text, heading = text, table = text, onLeft = text;
    address.line(100, 110, wide);
    box.lines(100, 110, {wide, "on the web."});
    heading.line(100, 122, "The sea at night, and why it shines so brightly", 14);
    table.rule(100, 100 + width, 100).rule(100, 100 + width, 114).rule(100, 100 + width, 128);
    table.line(110, 110, "ebb").line(230, 110, "flood").line(350, 110, "the spring tide");
    table.line(110, 124, "low").line(230, 124, "high").line(350, 124, "the highest one");
    onLeft.line(315 - width, 110, wide);
    for (Print* page : {&address, &box, &heading, &table, &onLeft}) {
        const double margin = page == &onLeft ? 50 : 330;
        page->lines(100, 140, tide + tide).line(margin, 152, "the moon", 8).line(margin, 161, "and sun", 8);
        const PageLayout layout = layOut(*page);
        EXPECT_EQ(std::ranges::count(layout.lines(), PageLine::Kind::Margin, &PageLine::kind), 2)
            << read(*page);
    }
}

TEST(PageLayout, KeepsNotesOutOfTheSentencesThatTheyAlmostTouch)
{
    const QString words = "and the moon pulls at it from far away,", note = "tide", number = "31";
    const double right = 100 + words.size() * size / 2, left = 100 - note.size() * size / 2;
    Print prose, onRight, inBold, behindLongLine, onLeft;
    prose.lines(100, 50, QStringList(6, "The tide is high while the moon passes."));
    onRight.lines(100, 50, {words, words}).at(100, 74, words).line(right + 7, 74, note).line(100, 86, words);
    inBold.lines(100, 50, {words, words}).at(100, 74, words).line(right + 7, 74, note, 1.37 * size);
    inBold.line(100, 86, words);
    behindLongLine.lines(100, 50, {words, words}).at(105, 74, words).line(right + 9, 74, number, 0.9 * size);
    behindLongLine.line(100, 86, words);
    onLeft.lines(100, 50, {words, words}).at(left - 5, 74, note).lines(100, 74, {words, words});
    for (const auto& [page, noted] : {std::pair(onRight, note), std::pair(inBold, note),
                                      std::pair(behindLongLine, number), std::pair(onLeft, note)}) {
        const PdfHabits measured = PdfHabits::measure(
            3, [&](int index) { return std::make_shared<PageLetters>(index == 2 ? page : prose); });
        EXPECT_EQ(readLines(page, 0, PageLayout(page, 2, measured).lines(), {}).text(),
                  QStringList(4, words).join(' ') + '\n' + noted);
    }
}

TEST(PageLayout, KeepsNotesAndMarksBesideTheTextOutOfItsSentences)
{
    for (const QString& beside : {tide[1], QString("the moon pulls at it from so very far away.")}) {
        const QStringList text{tide[0], beside, tide[2], "the past."};
        Print justified;
        justified.lines(100, 50, text.first(2))
            .line(330, 62, "At")
            .line(360, 62, "full")
            .line(400, 62, "moon");
        justified.lines(100, 74, text.last(2));
        EXPECT_THAT(read(justified), testing::HasSubstr(text.join(' ').toStdString()));
    }

    Print amid; // whose notes are drawn where the text names them
    constexpr int named = 35;
    for (const double top : {50, 98, 146, 194}) {
        amid.at(100, top, tide[1].first(named)).line(330, top, "a note");
        amid.line(100 + named * size / 2, top, tide[1].sliced(named))
            .lines(100, top + 12, {tide[2], "the past."});
    }
    EXPECT_THAT(read(amid), testing::HasSubstr((tide[1] + ' ' + tide[2]).toStdString()));

    for (const QString& marks : {"(6)", "[6 marks]"}) {
        Print exam;
        for (int question = 0; question < 4; ++question) {
            const double top = 50 + 48 * question;
            exam.line(100, top, "Show that the water comes and goes").line(330, top, marks);
            exam.lines(100, top + 12, {"twice a day, since " + tide[1].first(24), "goes about the earth."});
            exam.line(100, top + 36, "Say why the sea is salty.").line(330, top + 36, marks);
        }
        exam.lines(100, 260, tide);
        EXPECT_THAT(read(exam), testing::HasSubstr("comes and goes twice a day"));
        EXPECT_THAT(read(exam), testing::HasSubstr("\nSay why the sea is salty. " + marks.toStdString()));
    }
}

TEST(PageLayout, KeepsANoteOutOfTheFewLinesOfAnOnlyPage)
{
    const QString words = "and the moon pulls at it from far away,";
    Print page;
    page.lines(100, 50, {words, words}).at(100, 74, words);
    page.line(100 + words.size() * size / 2 + 7, 74, "tide").line(100, 86, words);
    const PdfHabits measured =
        PdfHabits::measure(1, [&](int) { return std::make_shared<PageLetters>(page); });
    EXPECT_EQ(readLines(page, 0, PageLayout(page, 0, measured).lines(), {}).text(),
              QStringList(4, words).join(' ') + "\ntide");
}

TEST(PageLayout, TellsANoteWithWideBlanksFromAColumnWithATable)
{
    const QStringList prose(4, "and the moon pulls at it from far away,");
    const double left = 110 + prose.first().size() * size / 2, right = left + 70;
    const std::pair<QString, QString> note[] = {{"A", "note"}, {"of", "several"}, {"lines", "that"}};
    for (const int times : {1, 2}) {
        Print page;
        double y = 50;
        for (int time = 0; time < times; ++time) {
            for (const auto& [first, last] : note) {
                page.line(left, y, first).line(right - last.size() * size / 2, y, last);
                y += 12;
            }
        }
        page.lines(100, 50, prose);
        const PdfHabits measured =
            PdfHabits::measure(1, [&](int) { return std::make_shared<PageLetters>(page); });
        const PageLayout layout(page, 0, measured);
        EXPECT_EQ(std::ranges::any_of(layout.lines(), &PageLine::isInTable), times > 1);
    }
}

TEST(PageLayout, KeepsTheNumbersOfParagraphsOutOfThem)
{
    Print page;
    for (int paragraph = 0; paragraph < 4; ++paragraph) {
        const double top = 50 + 48 * paragraph;
        page.line(100, top, tide[1]).line(330, top, QString::number(paragraph + 2));
        page.lines(100, top + 12, {tide[2], tide[0], "the past."});
    }
    EXPECT_THAT(read(page), testing::HasSubstr((tide[1] + ' ' + tide[2]).toStdString()));

    Print manuscript; // whose lines are numbered, each after the first link in it
    for (int index = 0; index < tide.size(); ++index) {
        const double y = 50 + 12 * index;
        constexpr int link = 20;
        manuscript.line(100, y, tide[index].first(link))
            .at(88, y, QString::number(index + 27), 5, Print::Typewriter);
        manuscript.line(100 + link * size / 2, y, tide[index].sliced(link));
    }
    EXPECT_THAT(read(manuscript), testing::HasSubstr(tide.join(' ').toStdString()));
}

TEST(PageLayout, ReadsAManuscriptWithoutTheNumbersOfItsLinesHoweverCloseTheyStand)
{
    const QStringList lines = tide + tide + tide;
    const std::string text = lines.join(' ').toStdString();
    const struct
    {
        double x;
        int first, step; ///< the first number, and how many lines there are from one to the next
    } columns[] = {{92, 1, 1}, {87, 98, 1}, {326, 1, 1}, {92, 5, 2}};
    for (const auto& [x, first, step] : columns) {
        Print page;
        for (int index = 0; index < lines.size(); ++index) {
            const double y = 50 + 20 * index;
            const QString number = index % step == 0 ? QString::number(first + index) : QString();
            if (x < 100)
                page.at(x, y, number + ' ', 5).line(100, y, lines[index]);
            else
                page.at(100, y, lines[index] + ' ').line(x, y, number, 5);
        }
        EXPECT_THAT(read(page), testing::StartsWith(text)) << x << ' ' << first;
    }

    Print items;
    items.lines(
        80, 50,
        {"1 the first tide of the day;", "2 the tide that comes later;", "3 the tide of the new moon."});
    EXPECT_THAT(read(items),
                testing::AllOf(testing::HasSubstr("2 the tide"), testing::HasSubstr("3 the tide")));
}

TEST(PageLayout, KeepsTheNumbersOfContentsWithTheirEntries)
{
    Print latin;
    std::string entries = "Contents";
    latin.line(80, 50, "Contents", 14);
    for (const QString chapter : {"1", "2", "3"}) {
        const double y = 50 + 24 * chapter.toInt();
        latin.at(80, y, chapter).at(100, y, "What the moon does").at(400, y, "7").end();
        entries += '\n' + chapter.toStdString() + " What the moon does 7";
    }
    EXPECT_EQ(read(latin), entries);

    Print dotted; // before the pages of sections, not of the chapters, which are in smaller type
    dotted.line(115, 50, "1.1 Tides" + QString(" .").repeated(20) + " 7")
        .line(100, 74, "2 What ships do 8", 9);
    dotted.line(100, 98, "3 Harbours 9", 9);
    EXPECT_TRUE(std::ranges::all_of(layOut(dotted).lines(), &PageLine::isText));

    Print crowded; // with room for few dots, and no text that goes on overleaf
    crowded.line(100, 50, "1.1 What the moon and the sun do to the sea . . . . 7");
    crowded.line(100, 62, "1.2 What ships do . . . . . . . . . . . . . . . . . 8");
    crowded.line(100, 400, "* Not in May.", 7);
    EXPECT_EQ(read(crowded),
              "1.1 What the moon and the sun do to the sea 7\n1.2 What ships do 8\n* Not in May.");

    Print numbered; // where each section's number ends the dots
    for (const double y : {50, 62, 74})
        numbered.line(100, y, "Sorting" + QString(" .").repeated(30) + " 6").line(480, y, "1");
    const PdfHabits measured =
        PdfHabits::measure(1, [&](int) { return std::make_shared<PageLetters>(numbered); });
    EXPECT_TRUE(std::ranges::all_of(PageLayout(numbered, 0, measured).lines(), &PageLine::isText));

    const QString entry = "مقدمة في اللغة العربية", leader = QString(" .").repeated(12) + ' ';
    Print page;
    page.leftward(400, 50, entry + leader).at(50, 50, "٤").end();
    page.leftward(400, 78, entry + leader).at(50, 78, "٥").end();
    page.at(50, 106, "٦").leftward(400, 106, entry).end(); // as Qt Pdf may sort it
    EXPECT_EQ(read(page), QString("%1 ٤\n%1 ٥\n%1 ٦").arg(entry).toStdString());
}

TEST(PageLayout, APointBelongsToTheLetterThatItStandsAt)
{
    const auto pointAt = [](Print& page, double middle, QChar point) {
        page.at(middle - 0.5, 50, point);
        page.letters.back().box.setWidth(1);
    };
    Print page; // "לֹא פְּנֵי", with the points drawn after the letters, and blanks where Qt Pdf guesses them
    page.leftward(400, 50, "לא פני");
    pointAt(page, 397, u'\u05B9');
    pointAt(page, 382.5, u'\u05B0');
    page.at(0, 0, " ");
    pointAt(page, 382.5, u'\u05BC');
    pointAt(page, 377.5, u'\u05B5');
    EXPECT_EQ(read(page), "לֹא פְּנֵי");
}

TEST(PageLayout, KeepsPointedLinesApart)
{
    Print page;
    for (const double y : {50., 62., 74.}) {
        for (double x = 400; const QChar letter : QString("ספר תהלים מזמור לדוד")) {
            page.at(x -= size / 2, y, letter);
            if (letter != u' ')
                page.at(x, y, "ָ");
        }
        page.end();
    }
    EXPECT_EQ(layOut(page).lines().size(), 3);
}

TEST(PageLayout, ReadsArabicWordsWithoutTheStrokesThatMakeThemLonger)
{
    Print page; // has some code in place of each stroke
    page.leftward(400, 50, "جمي99ع عام ").at(325, 50, "1999").leftward(325, 50, "م");
    EXPECT_EQ(read(page), "جميع عام 1999م");
}

TEST(PageLayout, PartsArabicWordsThatStandCloserThanUsual)
{
    Print page; // whose words end in letters that would touch the next one, or can't have any
    page.leftward(400, 50, "صفحه ");
    page.text += wordJoiner; // in place of what nobody sees
    page.letters.emplace_back();
    page.leftward(379.5, 50, "کلید ").leftward(354.5, 50, "نقطة").leftward(334, 50, "كل");
    EXPECT_EQ(read(page), "صفحه کلید نقطة كل");
}

TEST(PageLayout, KeepsHebrewLinesApartWhoseLettersAreSaidToBeTaller)
{
    Print page;
    for (const double y : {50., 60.5, 71.})
        page.leftward(400, y, "בשנת הים").end();
    for (Letter& letter : page.letters)
        letter.box.adjust(0, letter.box.isNull() ? 0 : -0.45 * size, 0, 0);
    EXPECT_EQ(read(page), "בשנת הים בשנת הים בשנת הים");

    Print recognised; // whose points make the letters seem larger than they are
    recognised.leftward(400, 50, "בשנת הים הגדול שב").end().leftward(398, 63, "אל החוף").end().recognise();
    for (Letter& letter : recognised.letters) {
        letter.box.adjust(0, letter.box.isNull() ? 0 : -0.8 * size, 0, 0);
        letter.size = 1.8 * size;
    }
    EXPECT_EQ(read(recognised), "בשנת הים הגדול שב אל החוף");

    Print climbing; // as Qt Pdf may have lines whose words were drawn from the right
    climbing.leftward(398, 62, "אל החוף").end().leftward(400, 50, "בשנת הים הגדול שב").end().recognise();
    EXPECT_EQ(read(climbing), "בשנת הים הגדול שב אל החוף");

    Print head; // that almost touches the first line
    head.leftward(230, 50, "עמוד ג").end();
    for (const double y : {61., 78., 95.})
        head.leftward(400, y, "בשנת הים הגדול שב אל החוף וכל אשר בו").end();
    for (Letter& letter : head.letters)
        letter.box.adjust(0, letter.box.isNull() ? 0 : -0.48 * size, 0, 0);
    EXPECT_THAT(read(head), testing::StartsWith("עמוד ג"));
}

TEST(PageLayout, ReadsLinesThatRunDownwardWithoutTheReadingsOfTheirWords)
{
    Print page;
    page.downward(300, 50, "吾輩は猫である。名前").downward(310, 50, "わがはい", size / 2);
    page.downward(280, 50, "はまだ無い。");
    EXPECT_EQ(read(page), "吾輩は猫である。名前はまだ無い。");

    Print number; // which is no reading
    number.line(100, 50, "1887", size / 2).line(100, 62, "Tides");
    EXPECT_EQ(read(number), "1887\nTides");
}

TEST(PageLayout, KeepsAJapaneseParagraphWholeWhoseLatinWordsAreLarger)
{
    Print page;
    page.line(100, 50, "細胞はすべての生物の基本単位であり年に入り", 9);
    page.at(100, 62, "顕微鏡で", 9).at(118, 62, "Robert Hooke", 10).at(178, 62, "が発見", 9);
    EXPECT_EQ(read(page), "細胞はすべての生物の基本単位であり年に入り顕微鏡でRobert Hookeが発見");
}

TEST(PageLayout, ReadsARecognisedLineWholeThoughTwoOfItsWordsStandFarApart)
{
    Print page;
    page.line(100, 50, tide[0]).at(100, 62, "the moon pulls").line(188, 62, "at it from far away while");
    page.line(100, 74, tide[2]).line(100, 86, "the past.").recognise();
    EXPECT_EQ(read(page), tide[0].toStdString() + " the moon pulls at it from far away while "
                              + tide[2].toStdString() + " the past.");

    Print table; // where there is no word above the gap, nor below it
    for (const double y : {50., 62., 74., 86.})
        table.at(100, y, "Low tide").line(188, y, "comes in the morning").recognise();
    EXPECT_THAT(read(table), testing::HasSubstr("morning\nLow"));
}

TEST(PageLayout, ReadsRecognisedColumnsOneByOneThoughNotAllOfTheirLinesWere)
{
    Print page; // whose first lines were taken for one, and the left column's end for a text of its own
    page.line(100, 34, "Ebb").line(300, 34, "Flood");
    page.at(100, 62, "Write to the keeper of a harbour").at(300, 62, "what the keeper has answered.").end();
    page.lines(100, 74, {"and ask him when the water comes", "back. He may tell you of his own", "ship."});
    page.lines(300, 80,
               {"Draw a ship in a harbour at noon", "and another one at low tide, with", "its crew."});
    page.line(300, 122, "Find out where the next port is.");
    page.line(100, 116, "Tell your neighbour in one breath");
    page.line(100, 142, "Tides", 15).line(100, 158, "Both are old.").recognise();
    EXPECT_EQ(read(page),
              "Ebb Flood\nWrite to the keeper of a harbour and ask him when the water comes back. "
              "He may tell you of his own ship.\n"
              "Tell your neighbour in one breath what the keeper has answered.\n"
              "Draw a ship in a harbour at noon and another one at low tide, with its crew.\n"
              "Find out where the next port is.\nTides\nBoth are old.");

    Print parts; // whose short heading was taken for one of the left column
    parts.lines(100, 50, {"the water comes and goes twice a", "day, and the moon pulls at it from"});
    parts.line(100, 90, "Ships", 15)
        .lines(100, 110, {"Nobody leaves a harbour at night,", "when it is dark and the water so"});
    parts.lines(300, 50, {"far away while it turns about the", "earth."});
    parts.lines(300, 110, {"low that all ships lie in the mud", "and wait."}).recognise();
    EXPECT_EQ(read(parts),
              "the water comes and goes twice a day, and the moon pulls at it from far away while it "
              "turns about the earth.\nShips\nNobody leaves a harbour at night, when it is dark "
              "and the water so low that all ships lie in the mud and wait.");
}

TEST(PageLayout, ReadsLinesThatWereScannedAskew)
{
    Print page;
    for (double y = 50; const QString& line : tide) {
        for (double x = 100; const QString& word : line.split(' ')) {
            page.at(x, y + 0.03 * x, word + ' ');
            x += 5 * double(word.size() + 1);
        }
        page.end();
        y += 12;
    }
    page.slant = slantOf(page);
    EXPECT_EQ(read(page), tide.join(' ').toStdString());

    // What stands behind a wide blank may be recognised first.
    Print justified;
    const QStringList lines = tide + tide;
    for (int index = 0; index < lines.size(); ++index) {
        const int blank = int(lines[index].indexOf(' ', 8 + 2 * index)); // nowhere below each other
        const auto print = [&](double x, const QString& words) {
            for (const QChar letter : words) {
                justified.at(x, 50 + 12 * index + 0.03 * x, letter);
                x += 5;
            }
        };
        print(113 + 5 * blank, lines[index].sliced(blank + 1));
        print(100, lines[index].first(blank));
        justified.end();
    }
    justified.slant = slantOf(justified);
    EXPECT_EQ(read(justified), lines.join(' ').toStdString());

    Print columns; // that are close to each other, with the page's number above the room between them
    const QStringList column{"the water comes and goes twice", "a day while the moon pulls all",
                             "of it from so far away, and we", "know it as well as sailors do."};
    columns.line(250, 38 + 0.03 * 250, "312");
    for (const double left : {100., 262.}) {
        for (double y = 50; const QString& line : column) {
            for (int at = 0; at < line.size(); ++at)
                columns.at(left + 5 * at, y + 0.03 * (left + 5 * at), line[at]);
            columns.end();
            y += 12;
        }
    }
    columns.slant = slantOf(columns);
    EXPECT_THAT(read(columns), testing::HasSubstr(column.join(' ').toStdString()));

    Print level; // though the second half of its line reaches lower
    level.at(100, 50, QString(30, 'a')).line(250, 50.5, QString(25, 'b'));
    EXPECT_EQ(slantOf(level), 0);
}

TEST(PageLayout, ReadsByItsLinesAPageWhoseLettersHaveNoPlace)
{
    const PageLetters page{.text =
                               "Tides\r\nThe water comes and goes twice a day, and the moon\r\npulls at it. "
                               "That is known since the an"
                               + QString(brokenWord) + "cients."};
    EXPECT_EQ(read(page),
              "Tides\nThe water comes and goes twice a day, and the moon pulls at it. That is known since "
              "the ancients.");
    EXPECT_EQ(readFrom(page, "goes", "moon"), "goes twice a day, and the moon");
}

TEST(PageLayout, JoinsWhatALinesEndPartsWithoutABlank)
{
    const struct
    {
        const char *first, *second;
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
    for (const auto& [first, second, isJoined] : cases) {
        Print page;
        page.line(100, 50, first).line(100, 62, second);
        const SectionText text =
            readLines(page, 0, layOut(page).lines(), {.elsewhere = "이 현상이 무엇인가"});
        EXPECT_EQ(text.text().toStdString(), first + std::string(isJoined ? "" : " ") + second);
    }
}

TEST(Hyphens, StayWhereTheyAreTheWordsOwn)
{
    const QString elsewhere =
        "A self-contained dataset, whose data set out to help with solving the problem by DataSet. Er "
        "befindet sich";
    const struct
    {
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
    for (const auto& [before, after, between] : cases)
        EXPECT_EQ(hyphenBetween(before, after, elsewhere), between) << before;
    const QString notEnglish = "Il se trouve que la mer monte";
    EXPECT_EQ(hyphenBetween("sou", "vent", notEnglish), "");
    EXPECT_EQ(hyphenBetween("aumenta", "to", notEnglish), "");
    EXPECT_EQ(hyphenBetween("window", "manager", notEnglish), "-");
    EXPECT_EQ(hyphenBetween("Start", "datum", notEnglish), "");
    EXPECT_EQ(hyphenBetween("two", "to", "two-to"), "- ");
    EXPECT_EQ(hyphenBetween("non", "linear", "Only non-zero sums"), "-");
    EXPECT_EQ(hyphenBetween("non", "linear", "A nonempty set of non-zero sums"), "");
    EXPECT_EQ(hyphenBetween("pre", "image", "The pre-image, a pre-image and a preimage"), "-");
}

TEST(Hyphens, FollowTheGrammarOfTheLanguage)
{
    const char *french = "Il est tard et les enfants", *portuguese = "Depois vem uma pessoa",
               *german = "Die Software und der Verwaltungs-Server";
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
    for (const auto& [language, before, after, between] : cases)
        EXPECT_EQ(hyphenBetween(before, after, language), between) << before;
}

TEST(Hyphens, StayBesideASmallWordWithinAWord)
{
    const std::pair<QString, QString> cases[]{
        {"c’est", "à-dire"}, {"Aix", "en-Provence"}, {"chef", "d’œuvre"}, {"64-Bit", " als auch"}};
    for (const auto& [before, after] : cases) {
        const PageLetters page{.text = before + brokenWord + "\r\n" + after.trimmed()};
        const int rest = int(before.size()) + 3;
        const PageLine line{.parts = {{{0, rest - 2}}, {{rest, int(page.text.size())}, true}}};
        EXPECT_EQ(readLines(page, 0, {line}, {}).text(), before + u'-' + after);
    }
}

TEST(Hyphens, AreAllTheWordsOwnWhereTheProgramBreaksNone)
{
    const auto textWith = [](const QString& broken, int sentences = 500) {
        const QString words = QString(broken).replace(u'-', brokenWord);
        return QString("The wind was moderate.\r\n").repeated(sentences) + words;
    };
    EXPECT_FALSE(breaksWords(textWith("a well-timed wind, une sous-direction")));
    EXPECT_TRUE(breaksWords(textWith("a well-timed wind, a mod-erate one")));
    EXPECT_TRUE(breaksWords(textWith("a well-timed wind, a net-work")));
    EXPECT_TRUE(breaksWords(textWith(QString("as the sea ").repeated(2000) + "in a refor-mulation")));
    EXPECT_TRUE(breaksWords(textWith("eine Funk-tion, die Auf-lage")));
    EXPECT_TRUE(breaksWords(textWith("a well-timed wind", 20))) << "too short to tell";

    EXPECT_EQ(hyphenBetween("well", "timed", "", false), "-");
    EXPECT_EQ(hyphenBetween("sous", "direction", "", false), "-");
    EXPECT_EQ(hyphenBetween("kind", "hearted", "", false), "-");
}

TEST(Hyphens, JoinAWordAlsoWhereBothOfItsLinesAreReadAsOne)
{
    const PageLetters page{.text = "val" + QString(brokenWord) + "\r\nues of"};
    const PageLine line{.parts = {{{0, 4}}, {{6, 12}, true}}};
    EXPECT_EQ(readLines(page, 0, {line}, {}).text(), "values of");
}

TEST(Hyphens, JoinAWordThoughSomethingStandsBesideItsEnd)
{
    Print label; // of two lines, the first of which touches the text
    label.at(45, 50, "High tide").line(97, 50, "the water comes and goes twice a day, and sai-");
    label.at(45, 62, "(flood)").line(100, 62, "lors wait for it in their harbours, all of");
    label.lines(100, 74, tide);
    EXPECT_THAT(read(label), testing::HasSubstr("and sailors wait"));

    Print initial; // as it is recognised: no larger than the text
    initial.line(108, 50, "AILORS wait in all harbours, and the wa-").line(100, 62, "S ter comes and goes.");
    initial.recognise();
    EXPECT_EQ(read(initial), "SAILORS wait in all harbours, and the water comes and goes.");
}

TEST(Hyphens, StayAtTheEndOfAParagraph)
{
    Print page;
    page.lines(100, 50, tide).line(140, 100, ">&digit-").line(100, 126, "moves it.");
    EXPECT_THAT(read(page), testing::EndsWith("\n>&digit-\nmoves it."));
}

TEST(Hyphens, DropOutBehindAStroke)
{
    Print page;
    page.lines(100, 50, tide).line(100, 86, "GNU/-").line(100, 98, "Linux");
    EXPECT_THAT(read(page), testing::EndsWith("GNU/Linux"));
}

} // namespace

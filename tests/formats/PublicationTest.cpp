/*
 * Writes small EPUB and PDF files with the builders, opens them through Epub, Pdf, PdfFile or
 * Publication::open, and compares what comes back: metadata, navigation, passages, drawn letters
 * with their boxes, and pictures. Most PDF cases are page descriptions written by hand, so the
 * expected places follow from the numbers in the drawing, with the vertical axis turned over.
 * Within a test the files go to one path, so a later write replaces the file before it. Some tests
 * shorten Decoder::timeLimit, which is shared by the whole process, and put the usual value back
 * before they end.
 */
#include "fixtures/EpubBuilder.h"
#include "fixtures/PdfBuilder.h"
#include "formats/Chapter.h"
#include "formats/Epub.h"
#include "formats/Pdf.h"
#include "formats/support/StrictDom.h"
#include "support/OwnProcesses.h"

#include <QCryptographicHash>
#include <QDir>
#include <QGlyphRun>
#include <QPainter>
#include <QPdfDocument>
#include <QPdfSelection>
#include <QPdfWriter>
#include <QRawFont>
#include <QTemporaryDir>

using namespace formats;
using testing::ElementsAre;

namespace {

// GoogleTest makes a new fixture object for each test, so no test sees the file of another. The
// folder goes when the object is destroyed, which a process that leaves by _Exit never reaches.
class Publications : public testing::Test
{
protected:
    // The name has no suffix, and both PDFs and EPUBs are written to it, so Publication::open
    // cannot tell the format from the name.
    QString path() const { return m_folder.filePath("title"); }
    // Builds and opens in one step. Calling it again in the same test writes over the earlier
    // file, so what is needed from the first title is best read before the second is opened.
    Epub open(const EpubBuilder& builder) const { return Epub(builder.write(path())); }

private:
    QTemporaryDir m_folder;
};

// Turns the nested contents into flat lines that one matcher can compare: a dash for each level,
// the title, a blank and the place. An entry of depth 1 called Leaves becomes "-Leaves
// epubcfi(...)", and one that leads nowhere in the title ends in "none".
QStringList outline(const Navigation& navigation)
{
    QStringList lines;
    for (const ContentsEntry& entry : navigation.contents)
        lines << QString(entry.depth, '-') + entry.title + ' '
                     + (entry.location ? entry.location->toString() : "none");
    return lines;
}

// Joins the page labels with blanks. A label that has a blank of its own, such as "App. I", cannot
// be told from two labels here, so a test with such labels has to compare the list itself.
QString labels(const Navigation& navigation)
{
    QStringList labels;
    for (const PageTarget& page : navigation.pages)
        labels << page.label;
    return labels.join(' ');
}

} // namespace

TEST_F(Publications, ReadsMetadataAndCover)
{
    // The builder states a title and an author of its own, and the added metadata competes with
    // them: a title refined as the main one, an illustrator who must not count as an author, and a
    // feature in each of the two ways of writing a meta element.
    const Epub epub = open(EpubBuilder("Series", "Ann").cover({600, 900}).chapter("One", "").metadata(R"(
        <dc:title id="t">The &lt;b&gt;Tides</dc:title><meta refines="#t" property="title-type">main</meta>
        <dc:creator id="i">Ivy</dc:creator><meta refines="#i" property="role">ill</meta>
        <dc:identifier>urn:isbn:978-0-306-40615-7</dc:identifier>
        <meta property="schema:accessibilityFeature">alternativeText</meta>
        <meta name="schema:accessibilityFeature" content="MathML"/>)"));

    // The main title wins over the builder's "Series". The escaped b tag is text after one round
    // of unescaping and has to stay in the title as it is.
    EXPECT_EQ(epub.metadata().title, "The <b>Tides");
    EXPECT_THAT(epub.metadata().authors, ElementsAre("Ann"));
    // The urn prefix and the hyphens go, and the thirteen digits stay.
    EXPECT_EQ(epub.metadata().isbn, "9780306406157");
    EXPECT_THAT(epub.metadata().accessibility.features, ElementsAre("alternativeText", "MathML"));
    // A cover of 600 by 900 has to fit into 100 by 300 with its shape kept. The width decides:
    // 100/600 is a sixth, and a sixth of 900 is 150.
    EXPECT_EQ(epub.readCover({100, 300}).size(), QSize(100, 150));
}

TEST_F(Publications, ATitleKeepsADirectionThatItsFirstLetterWouldNotGiveIt)
{
    // Gives the title that is read when the package states the direction and text handed in. Each
    // call writes and opens a whole title anew.
    const auto titleOf = [&](const QString& direction, const QString& text) {
        // Both places are filled by one call of arg, so a percent sign in the text would not be
        // taken for another place.
        const QString markup = R"(<dc:title id="t" dir="%1">%2</dc:title>
                                  <meta refines="#t" property="title-type">main</meta>)";
        return open(EpubBuilder().chapter("One", "").metadata(markup.arg(direction, text))).metadata().title;
    };
    // The first strong letter is Latin, so a display that goes by it would set the line from left
    // to right and put the Hebrew and the exclamation mark in the wrong order.
    const QString mixed = "DNA: \u05de\u05d1\u05d5\u05d0!";
    // U+202B begins an embedding from right to left and U+202C ends it. Without the second, the
    // direction would spill into whatever is shown after the title.
    EXPECT_EQ(titleOf("rtl", mixed), QChar(0x202b) + mixed + QChar(0x202c));
    // With "auto" the first letter is meant to decide, so no marks are added.
    EXPECT_EQ(titleOf("auto", mixed), mixed);
    // The stated direction is the one that the first letter gives anyway, so the title stays free
    // of marks and still equals plain "DNA".
    EXPECT_EQ(titleOf("ltr", "DNA"), "DNA");
}

TEST_F(Publications, AppliesFallbacksAndRenditionProperties)
{
    // The chapter becomes spine item 0 and the picture item 1. The package as a whole is fixed in
    // layout, the chapter alone says otherwise, and a resource of a type that cannot be shown
    // names the picture as its fallback.
    const Epub epub = open(EpubBuilder()
                               .metadata(R"(<meta property="rendition:layout">pre-paginated</meta>)")
                               .spineAttributes(R"(page-progression-direction="rtl")")
                               .chapter("One", "", R"(properties="rendition:layout-reflowable" linear="no")")
                               .document("plate.png", EpubBuilder::png(), R"(properties="page-spread-left")")
                               .resource("art.psd", "layers", R"(fallback="plate.png")"));
    const auto& spine = epub.package().spine;

    EXPECT_TRUE(epub.package().isRightToLeft);
    // A property on the spine item goes before the one of the whole package.
    EXPECT_TRUE(spine[0].layout == Layout::Reflowable && !spine[0].isLinear);
    // The picture has no layout of its own and so takes the package's, while its side of the
    // spread comes from its own properties.
    EXPECT_TRUE(spine[1].layout == Layout::Fixed && spine[1].pageSpread == PageSpread::Left);
    // A spine item that is a picture and not a page of markup still has to work as a chapter, with
    // that picture as its first image.
    EXPECT_EQ(epub.chapter(1).firstImagePath(), "book/plate.png");
    // Asking for the layered file gives the data of its fallback, which shows in the media type:
    // the caller gets a PNG under the path of the other file.
    EXPECT_EQ(epub.resource("book/art.psd")->mediaType, "image/png");
}

TEST_F(Publications, AFileThatTheSpineHasAgainForEachHeadingIsReadOnce)
{
    // Two manifest items name the same file, the second with a fragment. The package is written by
    // hand, since the spine has to hold both of them.
    const Epub epub =
        open(EpubBuilder()
                 .file("book/tides.xhtml", "<html><body><p>The moon</p></body></html>")
                 .file("book/package.opf", R"(<package><manifest><item id="a" href="tides.xhtml"/>
        <item id="b" href="tides.xhtml#moon"/></manifest><spine><itemref idref="a"/><itemref idref="b"/>
        </spine></package>)"));
    // The first mention stays in the reading order and the repeated one leaves it, or else a
    // reader would go through the same text twice.
    EXPECT_TRUE(epub.package().spine[0].isLinear);
    EXPECT_FALSE(epub.package().spine[1].isLinear);
    EXPECT_EQ(epub.readSection(0).passages.size(), 1);
    // The repeated item has no passages, so its sentences are not counted or found a second time.
    // Its text can still be read, because places stored with that spine index must lead somewhere.
    EXPECT_TRUE(epub.readSection(1).passages.empty());
    EXPECT_EQ(epub.readText(1).text(), "The moon") << "for what was marked there";
}

TEST_F(Publications, APictureInTheSpineWinsOverItsFallbackAndACreatorKeepsItsDirection)
{
    // Both spine items share the fallback f. The PNG can be shown itself and keeps its place, the
    // PSD cannot and is replaced by the page.
    const Epub epub = open(EpubBuilder()
                               .file("book/1.png", EpubBuilder::png())
                               .file("book/else.xhtml", "<html><body>No pictures here</body></html>")
                               .file("book/package.opf", R"(<package><metadata>
        <creator dir="rtl">Ada, Jr.</creator><creator>Bo</creator></metadata><manifest>
        <item id="a" href="1.png" fallback="f"/><item id="b" href="2.psd" fallback="f"/>
        <item id="f" href="else.xhtml"/></manifest><spine><itemref idref="a"/><itemref idref="b"/></spine></package>)"));

    EXPECT_EQ(epub.package().spine[0].path, "book/1.png");
    EXPECT_EQ(epub.package().spine[1].path, "book/else.xhtml");
    // No cover is stated and the fallback page has no picture, so the cover can only come from the
    // picture in the spine.
    EXPECT_FALSE(epub.readCover({60, 90}).isNull());
    EXPECT_EQ(epub.metadata().authors, (QStringList{"\u202bAda, Jr.\u202c", "Bo"}));
}

TEST_F(Publications, HasNoNamesThatOnlyStandForMissingOnes)
{
    // Converters write such names when they know none. Passed on, they would show up as a real
    // title and a real person, so both come back empty.
    const Metadata metadata =
        open(EpubBuilder("Unknown Title", "Unknown Author").chapter("One", "")).metadata();
    EXPECT_EQ(metadata.title, "");
    EXPECT_THAT(metadata.authors, ElementsAre());
}

TEST_F(Publications, SaysHowItIsToBeCited)
{
    // The title has no author besides an editor. He is listed as the author, isEdited tells the
    // difference, and the contributor, who only made the file, is left out.
    const Metadata second = open(EpubBuilder("Seas", {}).chapter("One", "").metadata(R"(
        <dc:creator opf:role="edt" opf:file-as="Quill, Ada">Ada Quill</dc:creator>
        <dc:contributor opf:role="bkp">converter</dc:contributor>
        <dc:date opf:event="modification">2020</dc:date><dc:date opf:event="publication">1999</dc:date>)"))
                                .metadata();
    EXPECT_THAT(second.authors, ElementsAre("Ada Quill"));
    EXPECT_THAT(second.sortNames, ElementsAre("Quill, Ada"));
    EXPECT_TRUE(second.isEdited);
    // The event decides and not the order, since the date of modification comes first in the
    // package.
    EXPECT_EQ(second.date, "1999");

    // Here the details hang on refining meta elements instead of attributes, and the date lies in
    // the year 101, which no book can have.
    const Metadata third = open(EpubBuilder().chapter("One", "").metadata(R"(
        <dc:title id="s">Of Seas</dc:title><meta refines="#s" property="title-type">subtitle</meta>
        <dc:creator id="a">World Bank</dc:creator><meta refines="#a" property="file-as">World Bank</meta>
        <dc:date>0101-01-01T00:00:00+00:00</dc:date>)"))
                               .metadata();
    EXPECT_EQ(third.subtitle, "Of Seas");
    // The stated sort name is taken as it is. Had it been made from the author's name, an
    // institution might have become "Bank, World".
    EXPECT_THAT(third.sortNames, ElementsAre("World Bank"));
    EXPECT_FALSE(third.isEdited);
    // A date that only fills the field counts as none, so a citation shows no year instead of a
    // wrong one.
    EXPECT_EQ(third.date, "");
}

TEST_F(Publications, ReadsWhatOnlyItsStylesRaise)
{
    // Nothing in the markup says that a letter is raised; only the classes do. The comment in the
    // style sheet holds an opening brace, which would upset the rules after it if comments were
    // not removed first.
    const Epub epub =
        open(EpubBuilder()
                 .resource("a.css", "/* p.up { */ .up, span.c-3 { font-size: 58%; vertical-align: super }\n"
                                    ".low { font-size: .6em; position: relative; top: 0.33em }")
                 .chapter("One", "<p>10<i class='x c-3'>23</i> of H<b class='low'>2</b>O<span "
                                 "class='up'><a href='#n'>7</a></span></p>"));
    // The class c-3 raises the 23 although its element is an i and the selector names a span. The
    // 2 is lowered by its relative offset. The raised 7 is a link to a note and drops out of the
    // sentence.
    EXPECT_EQ(epub.readSection(0).passages.at(1).text, "10²³ of H₂O");
}

TEST_F(Publications, HidesWhatAnImportedStyleSheetDoes)
{
    // Two paragraphs, one hidden for good and one hidden by the import but shown again by the
    // sheet that imports.
    const QByteArray page = "<html><head><link rel='stylesheet' href='a.css'/></head>"
                            "<body><p class='hint'>Turn over</p><p class='notes'>Seen</p></body></html>";
    // The sheets import each other, so following imports has to stop at one that is already being
    // read. Imported rules come before the sheet's own, so for .notes the later "block" wins,
    // while .hint stays hidden by b.css.
    const Epub epub = open(EpubBuilder()
                               .resource("a.css", "@import url('b.css');\n.notes { display: block }")
                               .resource("b.css", "@import 'a.css'; .hint, .notes { display: none }")
                               .document("one.xhtml", page));
    EXPECT_EQ(epub.readText(0).text(), "Seen");
}

TEST_F(Publications, OpensASloppyEpub2)
{
    // Much is wrong at once: an empty container, so the package must be found without it, a bare
    // ampersand, an unclosed package element, paths that differ in case, an unclosed paragraph, an
    // unquoted id, and a spine item that is not in the manifest.
    const Epub epub =
        open(EpubBuilder()
                 .file("META-INF/container.xml", {})
                 .file("book/Text/One Two.HTML", "<p>a<p id=b>b")
                 .file("book/package.opf", R"( <package><metadata><dc:title>R&D</dc:title></metadata>
        <manifest><item id="a" href="text/one%20two.html" media-type="text/html"/><item id="n" href="toc.ncx"/>
        </manifest><spine toc="n"><itemref idref="gone"/><itemref idref="a"/></spine>)")
                 .file("book/toc.ncx", R"(<ncx><navMap><navPoint><navLabel><text>Part</text></navLabel>
        <navPoint><navLabel><text>B</text></navLabel><content src="Text/One Two.HTML#b"/></navPoint></navPoint>
        <navPoint><navLabel><text>Astray</text></navLabel><content src="One Two.HTML#b"/></navPoint>
        <navPoint><navLabel><text>Away</text></navLabel><content src="http://far/"/></navPoint></navMap><pageList>
        <pageTarget><navLabel><text>ix</text></navLabel><content src="text/one%20two.html"/></pageTarget></pageList></ncx>)"));
    const Navigation navigation = epub.readNavigation();

    EXPECT_EQ(epub.metadata().title, "R&D");
    // The item that is gone keeps its place in the spine, so the page is the second itemref, /6/4.
    // In the page, /4 is the body, although the markup has no such tag, and the next /4 its second
    // paragraph, since elements have even numbers. "Part" has no target and takes the one of its
    // first child. "Astray" names the wrong folder and is still found. "Away" leads out of the
    // title.
    EXPECT_THAT(outline(navigation), ElementsAre("Part epubcfi(/6/4!/4/4)", "-B epubcfi(/6/4!/4/4)",
                                                 "Astray epubcfi(/6/4!/4/4)", "Away none"));
    EXPECT_EQ(labels(navigation), "ix");
    // The spine item without a file fails only when it is read, not when the title is opened.
    EXPECT_THROW(epub.chapter(0), FormatError);
}

TEST_F(Publications, FollowsAnAddressWithAWrongFolderOnlyIfOneFileIsMeant)
{
    // The last part of a path can help when its folder is wrong, but 1.xhtml exists in two
    // folders.
    const Epub epub = open(EpubBuilder()
                               .document("a/1.xhtml", "<p/>")
                               .document("b/1.xhtml", "<p/>")
                               .document("b/2.xhtml", "<p/>"));
    // Only one file is called 2.xhtml, and it is the third in the spine, so its index is 2.
    EXPECT_EQ(epub.spineIndexOf("book/2.xhtml"), 2);
    // With two candidates a guess could open the wrong chapter, so the answer is none.
    EXPECT_EQ(epub.spineIndexOf("book/1.xhtml"), std::nullopt);
}

TEST_F(Publications, MakesUpTheListsThatATitleLacks)
{
    // With the navigation document emptied, the contents come from the chapters and the pages from
    // the marks within their text. Such labels are the title's own, unlike those counted out
    // further down.
    const Navigation marked = open(EpubBuilder::textbook().file("book/nav.xhtml", {})).readNavigation();
    EXPECT_THAT(outline(marked),
                ElementsAre("Preface epubcfi(/6/2)", "Plants epubcfi(/6/4)", "Animals epubcfi(/6/6)"));
    EXPECT_EQ(labels(marked), "i ii 1 2 3 4 5 6");
    EXPECT_TRUE(marked.hasOwnPageLabels);

    // The navigation is there but its only entry has an empty label. The title of the chapter that
    // it leads to fills the gap, and the other chapters are not added.
    const QByteArray untitled =
        R"(<ncx><navMap><navPoint><navLabel/><content src="c2.xhtml"/></navPoint></navMap>
        <pageList><pageTarget><navLabel><text>1</text></navLabel><content src="c1.xhtml"/></pageTarget></pageList></ncx>)";
    EXPECT_THAT(outline(open(EpubBuilder::textbook().file("book/nav.xhtml", untitled)).readNavigation()),
                ElementsAre("Plants epubcfi(/6/4)"));

    // One paragraph holds 200 times five letters, which makes 1000, and the first chapter has five
    // of them.
    const QString paragraph = "<p>" + QString("word ").repeated(200) + "</p>";
    const Navigation plain =
        open(EpubBuilder().chapter("A", paragraph.repeated(5)).chapter("B", "")).readNavigation();
    // Without any marks the pages are measured out by the amount of text. The long chapter takes
    // up three, and the empty second chapter still begins a page of its own, the fourth.
    EXPECT_EQ(labels(plain), "1 2 3 4");
    EXPECT_EQ(plain.pages.back().location, Cfi(1));
    // Readers have to be able to tell that these numbers are in no printed book.
    EXPECT_FALSE(plain.hasOwnPageLabels);
}

TEST_F(Publications, UndoesFontObfuscationButRefusesEncryption)
{
    const QByteArray encryption = R"(<encryption><EncryptedData><EncryptionMethod Algorithm="METHOD"/>
        <CipherData><CipherReference URI="PATH"/></CipherData></EncryptedData></encryption>)";
    const auto with = [&](const char* method, const char* path) {
        // The key is the SHA-1 of the unique identifier with its blanks taken out, which is why
        // the name is hashed in one word although the title has two.
        const QByteArray key = QCryptographicHash::hash("urn:test:TwoWords", QCryptographicHash::Sha1);
        return EpubBuilder("Two Words")
            .chapter("One", "")
            .resource("font.otf", key.repeated(52) + "tail")
            .file("META-INF/encryption.xml",
                  QByteArray(encryption).replace("METHOD", method).replace("PATH", path));
    };

    // The key has 20 bytes, and 52 times 20 is 1040, the length at the start of a font to which
    // this method applies. What follows is stored plainly, so "tail" must come back unchanged.
    EXPECT_EQ(
        open(with("http://www.idpf.org/2008/embedding", "book/font.otf")).resource("book/font.otf")->data,
        QByteArray(1040, '\0') + "tail");
    // Nothing can be read of an encrypted chapter, so opening the title fails at once and not on
    // the first page turned.
    EXPECT_THROW(open(with("http://www.w3.org/2001/04/xmlenc#aes128-cbc", "book/c1.xhtml")), FormatError);
}

TEST_F(Publications, AnSvgPictureCarriesItsOwnImagesAndNoOthers)
{
    // One address leads to a picture in the title, the other two to places on the computer, once
    // as a bare path and once as a file address.
    const Epub epub = open(EpubBuilder().chapter("One", "").cover().resource(
        "a.svg",
        R"(<svg><image href="cover.png"/><image xlink:href="/etc/logo.png"/><image href="file:///etc/x"/></svg>)"));
    const QByteArray markup = epub.image("book/a.svg")->data;

    // An SVG that is drawn on its own cannot fetch its neighbours, so the picture is written into
    // the markup.
    EXPECT_EQ(markup.count("data:image/png;base64,"), 1);
    // Addresses outside the title have to vanish, or drawing the picture would reach for files of
    // the reader's computer.
    EXPECT_FALSE(markup.contains("/etc/"));
    // A page of markup is no picture, and image() says so with an empty result.
    EXPECT_FALSE(epub.image("book/c1.xhtml"));
}

TEST_F(Publications, AnSvgPictureCarriesTheFontsThatItNames)
{
    // The place %1 stands for both the family and the file name. It is replaced on the raw bytes,
    // since QByteArray has no arg.
    const QByteArray font = "@font-face { font-family: '%1'; src: url(\"%1.woff\") format('woff') }";
    const QByteArray sheet = QByteArray(font).replace("%1", "Own") + QByteArray(font).replace("%1", "Other");
    // Two sheets and two fonts, of which the SVG uses one. The font addresses are relative to the
    // sheet in its folder and not to the SVG beside that folder.
    const Epub epub = open(EpubBuilder()
                               .chapter("One", "")
                               .resource("fonts/all.css", sheet + "text { fill: red }")
                               .resource("later.css", "text { fill: blue }")
                               .resource("fonts/Own.woff", "letters")
                               .resource("fonts/Other.woff", "others")
                               .resource("a.svg", R"(<?xml-stylesheet type="text/css" href="fonts/all.css"?>
                                   <?xml-stylesheet type="text/css" href="later.css"?>
                                   <svg><text style="font-family: Own">x</text></svg>)"));
    const QByteArray markup = epub.image("book/a.svg")->data;

    // The font travels inside the markup in Base64. If its address were resolved against the SVG,
    // the file would not be found.
    EXPECT_TRUE(markup.contains(";base64," + QByteArray("letters").toBase64()));
    EXPECT_TRUE(markup.contains("fill: red"));
    // Both rules have the same weight, so the later one wins. Put in the other order, the sheets
    // would turn the text red.
    EXPECT_LT(markup.indexOf("fill: red"), markup.indexOf("fill: blue"));
    // A font that no text names would only make the picture heavier. The instructions that linked
    // the sheets go too, since their rules are now part of the markup.
    EXPECT_FALSE(markup.contains("Other") || markup.contains("stylesheet"));
}

TEST_F(Publications, ReadsAPdf)
{
    // Opened through Publication, so the format is recognised by what is in the file.
    const auto pdf = Publication::open(PdfBuilder::textbook("Field Notes").write(path()));
    const Navigation navigation = pdf->readNavigation();

    EXPECT_EQ(pdf->metadata().title, "Field Notes");
    EXPECT_EQ(labels(navigation), "i ii 1 2 3 4");
    // Even steps count the pages: /6/6 is the third page, of index 2. An entry that begins further
    // down has the offset of a letter as well, here the 25th on that page.
    EXPECT_THAT(outline(navigation),
                ElementsAre("Preface epubcfi(/6/2)", "Plants epubcfi(/6/6)", "-Leaves epubcfi(/6/6!/4/1:25)",
                            "-Roots epubcfi(/6/8)", "Animals epubcfi(/6/10)"));
    // A page of 612 by 792 points scaled to a width of 306 is 396 high. Pixel (305, 395) is the
    // last one at the bottom right, and its being white shows that the page fills the picture up
    // to its edge.
    EXPECT_EQ(pdf->readCover({306, 999}).pixelColor(305, 395), Qt::white);

    // The way back from a sentence to the drawn page: the index in the passage is turned into a
    // place, and the place has to be valid for Qt's own count of letters, by which a viewer marks
    // text.
    const Passage sentence = pdf->readSection(2).passages.at(3);
    const Cfi word = sentence.positions.before(int(sentence.text.indexOf("photosynthesis")));
    QPdfDocument shown;
    shown.load(path());
    // The word has 14 letters. One letter too many or too few before it would shift the selection.
    EXPECT_EQ(shown.getSelectionAtIndex(word.spineIndex(), word.offset(), 14).text(), "photosynthesis");
}

TEST_F(Publications, ReadsEachPageOfALongPdfAlike)
{
    constexpr int count = 45; // of which the decoder keeps some open
    // Each page tells its own number, so a page mixed up with another shows in the text.
    PdfBuilder builder;
    for (int page = 0; page < count; ++page)
        builder.page("p" + QString::number(page), QString("The text of page %1.").arg(page));
    // The far ends are asked for first, then all pages in order, so that pages are fetched again
    // after others have pushed them out.
    const formats::Pdf pdf(builder.write(path()));
    for (const int page : {0, count - 1}) // again, as the decoder has forgotten none
        EXPECT_EQ(pdf.readText(page).text(), QString("The text of page %1.").arg(page));
    for (int page = 0; page < count; ++page)
        EXPECT_EQ(pdf.readText(page).text(), QString("The text of page %1.").arg(page));
    // The blank before the label makes sure that the whole last label is compared.
    EXPECT_TRUE(labels(pdf.readNavigation()).endsWith(" p44"));
    EXPECT_FALSE(pdf.file().draw(count - 1, {20, 20}).isNull());
}

TEST_F(Publications, TakesNoFilesNameForAPdfsTitle)
{
    // The stated title is what the producer wrote into the file, and that is often just the name
    // of the source document.
    const auto titleOf = [this](const char* stated) {
        return formats::Pdf(PdfBuilder(stated).page("1", "Text").write(path())).metadata().title;
    };
    // Names with a suffix of a source format, the placeholders of editors, numbered or not, and a
    // name that carries its program in front.
    for (const char* name :
         {"paper.dvi", "untitled", "Untitled-1", "Microsoft Word - x.doc", "C:/My texts/a.tex"})
        EXPECT_EQ(titleOf(name), "") << name;
    // Near misses that are real titles: "untitled" not on its own, a name of a program with
    // nothing after it, and a full stop within a title that begins no suffix.
    for (const char* title : {"The Untitled", "Slide rules", "A paper. Draft", "Microsoft Word"})
        EXPECT_EQ(titleOf(title), title);
}

TEST_F(Publications, DatesAPdfByItsTextAndNotByItsFile)
{
    const struct
    {
        const char* title;
        const char* imprint;
        const char* year;
    } cases[] = {
        {"Tides", "Copyright \u00a9 1998, 2003, 2007 Ada Author\nPrinted in 2011", "2007"},
        {"Tides", "Copyright c 2004-07 Ada Author", "2007"}, // as TeX draws the sign
        {"Tides", "The Copyright, Designs and Patents Act 1988\n\u00a9 Tide Press AG 1973", "1973"},
        {"Tides\n4 March 2019", "Photograph \u00a9 1969 Bo Li", "2019"},
        {"Tides since 1950\nSpring 2018", "In 2016, they fell.", "2018"},
        {"Tides since 1950\nTaken from the web in 2019", "In 2019, they fell.", ""},
        {"Tides", "(c) In 1914, they rose.", ""},
    };
    for (const auto& [title, imprint, year] : cases) {
        // The title page and its reverse are separate pages, as in a book, because the first goes
        // before the second.
        const formats::Pdf pdf(PdfBuilder().page("1", title).page("2", imprint).write(path()));
        EXPECT_EQ(pdf.readDate(), year) << title << '\n' << imprint;
    }
}

TEST_F(Publications, TakesFromAPdfsAddressOnlyTheHyphensThatItsLinkLacks)
{
    // The address breaks at three places, each with a hyphen at the end of the line. Only the
    // third belongs to it, as the link shows.
    const QString page = "See https://ti-\ndes.example/-\nhigh-\nwater.html";
    PdfBuilder builder;
    // The link belongs to the first of two pages with the same text, which leaves the second
    // without any help.
    builder.page("1", page).link("https://tides.example/high-water.html").page("2", page);
    const formats::Pdf pdf(builder.write(path()));
    // Set against the link, "ti-des" loses its hyphen, the one after the slash goes too, and
    // "high-water" keeps its own.
    EXPECT_EQ(pdf.readText(0).text(), "See https://tides.example/high-water.html");
    EXPECT_EQ(pdf.readText(1).text(), "See https://ti-des.example/-high-water.html") << "nobody could tell";
}

TEST_F(Publications, PutsTheAccentsOfAPdfOnTheirLetters)
{
    // Numbers in a TJ array are thousandths of the type size and move to the left when positive.
    // With an accent 333 wide, 112 + 333 - 444 is 1, so the letter is drawn where the last one
    // ended, right under its accent. A cedilla may come before its letter or after it. An accent
    // that nothing is moved under stays a sign of its own, as do carets and tildes in plain text.
    const struct
    {
        const char* drawing; ///< with each accent as a glyph of its own
        const char* words;
    } cases[] = {
        {"[(Poincar) -112 (\\264) 444 (e et le r) -112 (\\210) 444 (ole)] TJ", "Poincaré et le rôle"},
        {"[(fran) -84 (\\270) 417 (cais, fran) (c) 417 (\\270) -84 (aise)] TJ", "français, française"},
        {"[(d\\351j) -112 (`) 444 (a lu, `) -112 (a la)] TJ", "déjà lu, `a la"},
        {"[(http://uni.edu/) (\\230) (ada 10) (\\210) (a, \\264)] TJ", "http://uni.edu/~ada 10^a, ´"},
        {"(m^eme x^a, ~ann) Tj", "m^eme x^a, ~ann"},
        // As printer drivers did: the accent begins further right than its letter does.
        {"(M) Tj 13.6 0 Td (\\250) Tj -1.6 0 Td (unster liegt.) Tj", "Münster liegt."},
    };
    for (const auto& [drawing, words] : cases) {
        const formats::Pdf pdf(PdfBuilder::writePage(path(), QString("72 700 Td ") + drawing));
        // Compared as UTF-8, so that a failure prints the words legibly.
        EXPECT_EQ(pdf.readText(0).text().toStdString(), words);
    }
    // Places that were stored before still hold.
    const QString page = PdfBuilder::writePage(path(), "72 700 Td (Poincar\\264e said) Tj");
    // The letters of the page keep the accent as a character of its own: seven letters, the
    // accent, an e and a blank come before "said", so it begins at 10. Joining accent and letter
    // here as well would shift places that readers have stored.
    EXPECT_EQ(formats::Pdf(page).file().letters(0)->text.indexOf("said"), 10);
}

TEST_F(Publications, PutsTheAccentsOfAPdfOnWhatTheirInkStandsOver)
{
    {
        // The block ends before the file is read, because painter and writer finish the PDF only
        // when they are destroyed, the painter first.
        QPdfWriter writer(path());
        QPainter painter(&writer);
        QFont font("DejaVu Sans");
        // Pixels are the unit of the coordinates below too, so the sizes and places can be added
        // up without conversion.
        font.setPixelSize(300);
        painter.setFont(font);
        painter.drawText(0, 1000, "noir,");
        const QRawFont glyphs = QRawFont::fromFont(font);
        const QList<quint32> horn = glyphs.glyphIndexesForString("\u031B");
        const QFontMetricsF metrics(font, &writer);
        // The middle of the i: the width of "no" before it and half of its own.
        const double middle = metrics.horizontalAdvance("no") + metrics.horizontalAdvance("i") / 2;
        QGlyphRun accent;
        accent.setRawFont(glyphs);
        accent.setGlyphIndexes(horn);
        // The ink of a combining mark can lie well away from its origin. Subtracting the middle of
        // its box puts the ink itself over the i, so that the origin alone would lead to a wrong
        // letter.
        accent.setPositions({{middle - glyphs.boundingRect(horn.front()).center().x(), 0}});
        painter.drawGlyphRun({0, 930}, accent); // raised
    }
    // There is no single character for an i with a horn, so the mark has to follow its letter in
    // the text.
    EXPECT_EQ(Pdf(path()).readText(0).text().toStdString(), "noi̛r,");
}

TEST_F(Publications, FindsTheLettersOfAPdfThatAreDrawnOutOfOrder)
{
    // In the first case the ñ comes last in the drawing and stands at 72 + 33.5 - 7.8 = 97.7. In
    // the second the type is 14 points high: the note begins after a line at 272 that is 63 wide,
    // moved back by 22 times 14, thus at 272 + 63 - 308 = 27.
    const struct
    {
        const char* drawing;
        const char* words; ///< in the file's order
        const char* word;
        double left;
    } cases[] = {
        // Office programs draw what is of another font after the rest of its line.
        {"(el ni) Tj 33.5 0 Td (o canta) Tj -7.8 0 Td (\\361) Tj", "el niño canta", "ñ", 97.7},
        // A line and the note on its left may be drawn in one go.
        {"200 0 Td [(discovery.) 22000 (Threats)] TJ", "discovery.Threats", "Threats", 27},
    };
    for (const auto& [drawing, words, word, left] : cases) {
        const Pdf pdf(PdfBuilder::writePage(path(), QString("72 700 Td ") + drawing));
        const auto page = pdf.file().letters(0);
        EXPECT_EQ(page->text.toStdString(), words);
        // Text and boxes share one index, so the place of a word in the text finds the box of its
        // first letter.
        EXPECT_NEAR(page->letters.at(page->text.indexOf(word)).box.left(), left, 1);
    }
}

TEST_F(Publications, KnowsWhereAPdfHasTheNumbersOfLinesThatNobodyIsToCopy)
{
    // The replacement text consists of a byte order mark alone and so is empty: a program that
    // copies text is to get nothing for 142.
    const Pdf pdf(PdfBuilder::writePage(
        path(), "72 700 Td /Span<</ActualText<FEFF>>>BDC (142) Tj EMC 60 0 Td (sensitive) Tj"));
    const auto page = pdf.file().letters(0);
    // The numbers are in the page's text all the same, so that later steps can recognise and drop
    // them as line numbers.
    ASSERT_EQ(page->text.toStdString(), "142 sensitive");
    // Each digit needs a box of its own. If the three shared one, the third would not begin right
    // of the first, or would be as wide as the whole number.
    EXPECT_GT(page->letters[2].box.left(), page->letters[0].box.right());
    EXPECT_LT(page->letters[2].box.width(), 2 * page->letters[0].box.width());
}

TEST_F(Publications, ShowsTheBlanksAndHyphensOfPdfsFromMacs)
{
    // In the font M the codes of the percent sign and of H stand for a blank and a hyphen. Taken
    // by their codes alone, the words would run together around stray letters.
    const Pdf pdf(PdfBuilder::writePage(path(), "72 700 Td /M 14 Tf (100%nonHstop%flights) Tj"));
    EXPECT_EQ(pdf.readText(0).text().toStdString(), "100 non-stop flights");
}

TEST_F(Publications, TellsTheHyphensOfAPdfFromThoseThatABrowserPutIn)
{
    // Where a word might be broken, there is a blank, or nothing within a ligature. Where it is, there is a
    // hyphen of that name.
    const QString page = "72 700 Td (The doctors ex) Tj @00AD>>>BDC 92 0 Td ( ) Tj EMC 0 0 Td (am) Tj "
                         "@00AD>>>BDC (-) Tj EMC -92 -14 Td (ined whe) Tj @007400AD0068>>>BDC (t) Tj EMC "
                         "(er the new-) Tj 0 -14 Td (born child ate.) Tj";
    // The sign @ stands for the start of a marked span whose replacement text is in UTF-16. After
    // it come the characters, so 00AD is a soft hyphen and 007400AD0068 is a t and an h with one
    // between them.
    const Pdf pdf(PdfBuilder::writePage(path(), QString(page).replace("@", "/Span<</ActualText<FEFF")));
    // The hyphen in "exam-ined" is marked as the browser's and goes. The one in "new-born" has no
    // mark and stays, though it ends a line as well.
    EXPECT_EQ(pdf.readText(0).text().toStdString(), "The doctors examined whether the new-born child ate.");
}

TEST_F(Publications, FindsTheBulletsThatABrowserDraws)
{
    // Four curves make a circle of radius 2 around (62, 698).
    const QString circle = "60 698 m 60 699.1 60.9 700 62 700 c 63.1 700 64 699.1 64 698 c "
                           "64 696.9 63.1 696 62 696 c 60.9 696 60 696.9 60 698 c f ";
    // What must not count as a bullet: the same circle enlarged twenty times, thus 80 points
    // across, and a bar of 90 by 1.
    const QString others = "q 20 0 0 20 -1000 -13500 cm " + circle + "Q 60 670 90 1 re f ";
    // The small square at the end is a bullet too, so the shape need not be round.
    const QString drawing = "72 700 Td (one) Tj ET " + circle + others + "60 680 4 4 re f BT";
    const auto page = Pdf(PdfBuilder::writePage(path(), drawing)).file().letters(0);
    ASSERT_EQ(page->dots.size(), 2);
    // Boxes are measured from the top of the page, which is 792 high: the circle reaches up to
    // 700, so its top is at 92. The square reaches up to 684, which gives 108.
    EXPECT_EQ(page->dots.front(), QRectF(60, 92, 4, 4));
    EXPECT_EQ(page->dots.back(), QRectF(60, 108, 4, 4));
}

TEST_F(Publications, FindsTheLinesOfATableWhereverTheirShapesBeginAndEnd)
{
    // Some programs draw their ends with a corner in the middle.
    const auto page =
        Pdf(PdfBuilder::writePage(path(), "72 700 Td (one) Tj ET 60 690 m 60 690.5 l 160 690.5 l "
                                          "160 690 l 160 689.5 l 60 689.5 l h f "
                                          "110 690 m 110 710 l S BT"))
            .file()
            .letters(0);
    // The outline begins halfway up its left end and has six corners, yet it is one bar from 689.5
    // to 690.5. From the top that is 792 - 690.5 = 101.5, with a height of 1.
    EXPECT_EQ(page->rules, std::vector{QRectF(60, 101.5, 100, 1)});
    // A stroked line has no extent across its direction, so the width is 0. It reaches up to 710,
    // hence the top at 82.
    EXPECT_EQ(page->walls, std::vector{QRectF(110, 82, 0, 20)});
}

TEST_F(Publications, FindsALineThatIsDrawnInPiecesShorterThanAnyBar)
{
    // Each piece is 1.5 long and overlaps the next by half a point. None would pass for a line
    // alone, but together they run from 100 to 103.5.
    const QString pieces = "100 690 m 101.5 690 l S 101 690 m 102.5 690 l S 102 690 m 103.5 690 l S ";
    // A rule and the square at its end overlap by a hundredth of a point.
    const QString ruleWithCorner = "200 690 50.01 1 re f 250 690 1 1 re f ";
    const auto page =
        Pdf(PdfBuilder::writePage(path(), "72 700 Td (one) Tj ET " + pieces + ruleWithCorner + "BT"))
            .file()
            .letters(0);
    ASSERT_EQ(page->rules.size(), 2);
    EXPECT_EQ(page->rules.front(), QRectF(100, 102, 3.5, 0));
    // The square is not joined to the rule, which would then end at 251.
    EXPECT_NEAR(page->rules.back().right(), 250, 0.1);
}

TEST_F(Publications, FindsTheBarsOfAFormulaThatAreDrawnAtOnce)
{
    // Both bars belong to one path and one stroke, at the same height, with a gap of ten points.
    const auto page = Pdf(PdfBuilder::writePage(
                              path(), "72 700 Td (one) Tj ET 100 690 m 110 690 l 120 690 m 140 690 l S BT"))
                          .file()
                          .letters(0);
    // Joined into one bar from 100 to 140, they would make a single fraction out of two.
    EXPECT_EQ(page->rules, (std::vector{QRectF(100, 102, 10, 0), QRectF(120, 102, 20, 0)}));
}

TEST_F(Publications, ReadsAFractionWhoseBarIsAPicture)
{
    // dvips stretches a picture of one point to the bar's size.
    const Pdf pdf(PdfBuilder::writePage(
        path(), "72 700 Td /F 12 Tf (At most ) Tj /F 8 Tf 5 Ts (1) Tj 44 0 Td -4 Ts (2) Tj "
                "/F 12 Tf 0 Ts ( of it) Tj ET q 4.4 0 0 0.5 116 703 cm BI /IM true /W 1 /H 1 ID 0 EI Q BT"));
    // The 1 is raised by 5 and the 2 lowered by 4. The picture, 4.4 by 0.5 at a height of 703,
    // lies between them and begins at 116, just where the 2 does. Without a bar the two digits
    // would run together in the line.
    EXPECT_EQ(pdf.readText(0).text().toStdString(), "At most 1/2 of it");
}

TEST_F(Publications, ReadsAPageWithoutTheTilesOfAPatternThatFillsIt)
{
    // Paints the whole page with a pattern, 99 times over. The tiles have no letters, so working
    // them out would be time lost.
    const QString fill = "/P scn 0 0 612 792 re f ";
    const Pdf pdf(
        PdfBuilder::writePage(path(), "72 700 Td (Tide) Tj ET /Pattern cs " + fill.repeated(99) + "BT"));
    // A low limit turns slowness into a failure. exchange returns the former value, which is put
    // back below.
    const auto usual = Decoder::timeLimit.exchange(std::chrono::seconds(3));
    // EXPECT and not ASSERT, since an ASSERT would leave the test before the limit is put back.
    EXPECT_FALSE(pdf.file().letters(0)->letters.empty()) << "it took too long";
    Decoder::timeLimit = usual;
}

TEST_F(Publications, KnowsWhereTheWordsOfATiltedScanStand)
{
    // Their letters are stretched or squeezed, which has a say in what Qt Pdf takes for one line.
    const auto page =
        formats::Pdf(PdfBuilder::writePage(path(), "30 Tz /C 10 Tf 1 0 0 1 200 700 Tm (right) Tj "
                                                   "1 0 0 1 100 701.5 Tm (left) Tj"))
            .file()
            .letters(0);
    // Compared with the places in the text matrices, 100 and 200. A word that was given the box of
    // its neighbour would be off by far more than 1.
    EXPECT_NEAR(page->letters[page->text.indexOf("left")].box.left(), 100, 1);
    EXPECT_NEAR(page->letters[page->text.indexOf("right")].box.left(), 200, 1);
}

TEST_F(Publications, ReadsARecognisedPageThoughALineSeemsToBeAsLargeAsItsInitial)
{
    // So its words, which are stretched together with their blanks, reach into each other.
    const QString words =
        "/F 7.5 Tf 1 0 0 1 94 700 Tm 133 Tz (IDES ) Tj 26 0 Td 132 Tz (wait ) Tj 21 0 Td (for ) Tj "
        "14 0 Td (no ) Tj 14 0 Td (sailor, ) Tj 29 0 Td (and ) Tj "
        "/F 17 Tf 1 0 0 1 72 687 Tm 172 Tz (T ) Tj 25 0 Td 66 Tz (none ) Tj 25 0 Td 69 Tz (has ) Tj "
        "19 0 Td 66 Tz (seen ) Tj 24 0 Td 76 Tz (in ) Tj 11 0 Td 66 Tz (them ) Tj 25 0 Td 73 Tz (all ) Tj "
        "/F 7.5 Tf 1 0 0 1 72 674 Tm 132 Tz (that ) Tj 19 0 Td (the ) Tj 17 0 Td (sea ) Tj 19 0 Td (is ) Tj "
        "10 0 Td (at ) Tj 11 0 Td (rest ) Tj 19 0 Td (for ) Tj 14 0 Td (an ) Tj 14 0 Td (hour. ) Tj";
    // A single pixel stretched over the whole page, which hides the words as a scan would.
    const QString picture = " ET q 612 0 0 792 0 0 cm BI /W 1 /H 1 /CS /G /BPC 8 ID x EI Q BT";
    // Recognised text comes in two forms: drawn out of sight in rendering mode 3, or drawn plainly
    // and then covered by the picture. Both must read alike.
    for (const QString& page : {"3 Tr " + words, words + picture}) {
        // The initial joins "IDES" at the start of the first line, although it is drawn after that
        // line and below it.
        EXPECT_EQ(
            Pdf(PdfBuilder::writePage(path(), page)).readText(0).text().toStdString(),
            "TIDES wait for no sailor, and none has seen in them all that the sea is at rest for an hour.");
    }
}

TEST_F(Publications, ReadsTheNumbersOfRecognisedHebrew)
{
    // Each word is drawn out of sight, from its right end, as if in a mirror.
    const Pdf pdf(PdfBuilder::writePage(
        path(), "3 Tr /H 14 Tf -1 0 0 1 500 700 Tm (bzq{) Tj 38 0 Td /F 14 Tf (1905) Tj "
                "36 0 Td /H 14 Tf (bzq{) Tj"));
    // The digits must keep their order while the words around them run the other way: 1905 and not
    // 5091.
    EXPECT_EQ(pdf.readText(0).text().toStdString(), "בשנת 1905 בשנת");
}

TEST_F(Publications, LeavesThePointsOfAPdfOnTheirLetters)
{
    // Hebrew and Arabic with their vowel points, which are separate glyphs above, below or inside
    // the letters and are easily taken for words or lines of their own.
    const QString lines[] = {"וַיֹּאמֶר אֱלֹהִים יְהִי אוֹר", "ذَهَبَ الوَلَدُ إِلَى المَدْرَسَةِ",
                             "كَانَ أَبُو الهُذَيْلِ أَهْدَى إِلَى مُوَيْسٍ دَجَاجَةً"};
    {
        QPdfWriter writer(path());
        QPainter painter(&writer);
        painter.setFont(QFont("DejaVu Sans", 20));
        // Each line goes 1000 units below the last, enough to keep the points of one away from the
        // next.
        for (int y = 0; const QString& line : lines)
            painter.drawText(0, y += 1000, line);
    }
    const SectionText text = Pdf(path()).readText(0);
    // Marks on one letter can come back in another order or joined to it. Normalisation form C
    // gives equal text the same form, so only real differences fail.
    const auto composed = [](const QString& words) {
        return words.normalized(QString::NormalizationForm_C).toStdString();
    };
    EXPECT_EQ(composed(Pdf(path()).readText(0).text()), composed(lines[0] + ' ' + lines[1] + ' ' + lines[2]));
}

TEST_F(Publications, ReadsLigaturesOfAPdfThatAreOnlyKnownByTheirPartsNames)
{
    // In the font L the codes 034 and 035 stand for "fi" and "ffi", one glyph each.
    const formats::Pdf pdf(PdfBuilder::writePage(path(), "72 700 Td /L 14 Tf (The \\034rst o\\035ce) Tj "
                                                         "/F 14 Tf ( in Quito) Tj"));
    const SectionText text = pdf.readText(0);
    EXPECT_EQ(text.text(), "The first office in Quito");
    // Places count what is drawn, not what is read: "The " takes up 0 to 3 and the ligature is
    // number 4 alone, though it reads as two letters. So "rst" lies between 5 and 8, and a marked
    // range must neither cut the ligature nor count it twice.
    EXPECT_EQ(text.textOf(text.extentOf({Cfi::inPdf(0, 4), Cfi::inPdf(0, 5)})), "fi");
    EXPECT_EQ(text.textOf(text.extentOf({Cfi::inPdf(0, 5), Cfi::inPdf(0, 8)})), "rst");
}

TEST_F(Publications, KnowsWhereALigatureStandsThatHasTheCodeOfABlank)
{
    // The code 014 is octal for 12, the form feed, which is easily dropped as a blank. The
    // ligature begins at 72 + 20 = 92.
    const QString drawing = "BT /F 10 Tf 72 700 Td (eve) Tj 20 0 Td (\\014) Tj 5 0 Td (ve) Tj ET",
                  glyph = "500 0 d0";
    const QString object = "<</Length %1>>\nstream\n%2\nendstream";
    // The strings become objects 1, 2, 3 and so on in their order, and references such as "6 0 R"
    // rely on it. Whoever puts one in between has to renumber those after it. The widths run from
    // code 12 to 118, which makes 107.
    PdfBuilder::write(path(),
                      {"<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
                       "<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Contents 5 0 R"
                       "/Resources<</Font<</F 6 0 R>>>>>>",
                       "<</Title(Five)>>", object.arg(drawing.size()).arg(drawing),
                       "<</Type/Font/Subtype/Type3/FontMatrix[.001 0 0 .001 0 0]/FontBBox[0 0 500 700]"
                       "/FirstChar 12/LastChar 118/Widths["
                           + QString("520 ").repeated(107)
                           + "]/Encoding<</Differences[12/a12 101/e 118/v]>>"
                             "/CharProcs<</a12 7 0 R/e 7 0 R/v 7 0 R>>>>",
                       object.arg(glyph.size()).arg(glyph)});
    const auto page = Pdf(path()).file().letters(0);
    EXPECT_EQ(page->text.toStdString(), "eveﬁve");
    // The ligature's box has to be its own and not that of the letter before it, which a skipped
    // character would leave behind.
    EXPECT_EQ(page->letters.at(page->text.indexOf(u'ﬁ')).box.left(), 92);
    EXPECT_NEAR(page->letters.front().size, 10, 0.01); // though its letters are wider than most
}

TEST_F(Publications, TellsFontsApartThatHaveNoName)
{
    // Both font objects are the same text and have no name, so only their being separate objects
    // tells them apart. The glyphs draw nothing; they just set a width.
    const QString drawing = "BT /F 10 Tf 72 700 Td (eve) Tj /G 10 Tf 20 0 Td (vev) Tj ET", glyph = "500 0 d0",
                  object = "<</Length %1>>\nstream\n%2\nendstream",
                  font = "<</Type/Font/Subtype/Type3/FontMatrix[.001 0 0 .001 0 0]/FontBBox[0 0 500 700]"
                         "/FirstChar 101/LastChar 118/Widths["
                         + QString("500 ").repeated(18)
                         + "]/Encoding<</Differences[101/e 118/v]>>/CharProcs<</e 8 0 R/v 8 0 R>>>>";
    PdfBuilder::write(path(), {"<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
                               "<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Contents 5 0 R"
                               "/Resources<</Font<</F 6 0 R/G 7 0 R>>>>>>",
                               "<</Title(Fonts)>>", object.arg(drawing.size()).arg(drawing), font, font,
                               object.arg(glyph.size()).arg(glyph)});
    const auto page = Pdf(path()).file().letters(0);
    // Ends the test before front() and back(), which need at least one letter.
    ASSERT_FALSE(page->letters.empty());
    // The first letter is set in F and the last in G. If the two were taken for one font, what is
    // learnt of one would be applied to the other.
    EXPECT_NE(page->letters.front().font, page->letters.back().font);
    EXPECT_TRUE(std::ranges::all_of(page->fonts, isBitmapFont));
}

TEST_F(Publications, ReadsTheSignsOfJournalsAsTheyAreDrawn)
{
    // The font draws one box for each, and two for "þ", which is what it is named.
    const QString font =
        "010004010001010102530001010108AE0FB9118BED120002010103064330433231000000001B00A700A2"
        "01870188000601010209101D242B0EEF16EFEF27060EEF16EFEF27060EEF16EFEF2706EF16EFEF27060E"
        "EF16EFEF27060EEF16EFEF27060E";
    // The font S is asked for five signs by code: 254 is named thorn, 4 is C21, 58 is colon, 240
    // is eth and 2 is C0. Apart from the thorn these names mislead or say nothing, and the
    // expected signs are in turn þ, ≥, a decimal point, an opening bracket and a minus.
    const QString drawing =
        "BT /F 10 Tf 72 700 Td (Gu) Tj /S 10 Tf (\\376) Tj /F 10 Tf (run: p ) Tj /S 10 Tf "
        "(\\004) Tj /F 10 Tf ( 0) Tj /S 10 Tf (:) Tj /F 10 Tf (5 in ) Tj /S 10 Tf (\\360) Tj "
        "/F 10 Tf (i ) Tj /S 10 Tf (\\002) Tj /F 10 Tf ( 1, 2]) Tj ET";
    PdfBuilder::write(
        path(), {"<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
                 "<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Contents 5 0 R"
                 "/Resources<</Font<</F 6 0 R/S 7 0 R>>>>>>",
                 "<</Title(Signs)>>",
                 QString("<</Length %1>>\nstream\n").arg(drawing.size()) + drawing + "\nendstream",
                 "<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>",
                 "<</Type/Font/Subtype/Type1/BaseFont/ABCDEF+AdvSigns/FirstChar 2/LastChar "
                 "2/Widths[500]/FontDescriptor 8 0 R"
                 "/Encoding<</Differences[2/C0 4/C21 58/colon 240/eth 254/thorn]>>>>",
                 "<</Type/FontDescriptor/FontName/ABCDEF+AdvSigns/Flags 4/MissingWidth 500/FontFile3 9 0 R>>",
                 QString("<</Subtype/Type1C/Filter/ASCIIHexDecode/Length %1>>\nstream\n").arg(font.size())
                     + font + "\nendstream"});
    EXPECT_EQ(Pdf(path()).readText(0).text().toStdString(), "Guþrun: p ≥ 0.5 in (i − 1, 2]");
}

TEST_F(Publications, ReadsTheSignsOfFormulasAsTheirFontNamesThem)
{
    // Wraps data as a stream object. The data goes in with the last arg, so a percent sign in it
    // is left alone. size() counts characters, which equals the bytes only as long as the data is
    // ASCII.
    const auto stream = [](const QString& data) {
        return QString("<</Length %1>>\nstream\n%2\nendstream").arg(data.size()).arg(data);
    };
    // The ToUnicode table calls the sign an f, a character for private use, or nothing at all. The
    // glyph's name, lessequal, is right each time and has to win.
    for (const QString& told : {"0066", "F8FF", "0000"}) { // the file may say that it is anything
        PdfBuilder::write(path(),
                          {"<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
                           "<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Contents 5 0 R"
                           "/Resources<</Font<</F 6 0 R/S 7 0 R>>>>>>",
                           "<</Title(Signs)>>",
                           stream("BT /F 10 Tf 72 700 Td (if p ) Tj /S 10 Tf ($) Tj /F 10 Tf ( 5) Tj ET"),
                           "<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>",
                           "<</Type/Font/Subtype/Type1/BaseFont/CMSY10/Encoding<</Differences[36/lessequal]>>"
                           "/ToUnicode 8 0 R>>",
                           stream("begincmap 1 begincodespacerange <00> <FF> endcodespacerange "
                                  "1 beginbfchar <24> <"
                                  + told + "> endbfchar endcmap")});
        EXPECT_EQ(Pdf(path()).readText(0).text().toStdString(), "if p ≤ 5") << told.toStdString();
    }

    // TeX hangs a bracket from above its line, each size from another height, and may name the size as well.
    PdfBuilder::write(
        path(), {"<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
                 "<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Contents 5 0 R"
                 "/Resources<</Font<</F 6 0 R/S 7 0 R>>>>>>",
                 "<</Title(Brackets)>>",
                 stream("BT 72 700 Td /F 10 Tf (is ) Tj /S 10 Tf 14.1 Ts (\\022) Tj /F 10 Tf 0 Ts (x) Tj "
                        "/F 7 Tf 4 Ts (2) Tj /S 10 Tf 14.1 Ts (\\023) Tj ET"),
                 "<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>",
                 "<</Type/Font/Subtype/Type1/BaseFont/CMEX10/Encoding<</Differences[18/parenleft"
                 "/parenright]>>/ToUnicode 8 0 R>>",
                 stream("begincmap 1 begincodespacerange <00> <FF> endcodespacerange "
                        "2 beginbfchar <12> <0028FE02> <13> <0029FE02> endbfchar endcmap")});
    // Only 18 is given in the differences, so parenright falls to 19. The table adds a variation
    // selector to each bracket, which must not reach the text. The brackets are raised by 14.1,
    // yet they belong to the line, while the small 2 raised by 4 is an exponent.
    EXPECT_EQ(Pdf(path()).readText(0).text().toStdString(), "is (x²)");

    // Its only glyph is a box that hangs 1.4 sizes of the type down from its line, and is named after a sum.
    const QString font =
        "010004010001010102530001010108B80FBB118BD212000101011173756D6D6174696F6E646973706C61"
        "7900000001870002010102120EC31CFA88151C05141C05781CFAEC060E";
    // The sum is set at 709.5 in a size of 10 and hangs down 14, so it reaches to 695.5 and spans
    // the line at 700. The n at 712.5 lies above it and "i=1" at 688 below.
    PdfBuilder::write(
        path(),
        {"<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
         "<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Contents 5 0 R"
         "/Resources<</Font<</F 6 0 R/S 7 0 R>>>>>>",
         "<</Title(Sums)>>",
         stream("BT 72 700 Td /F 10 Tf (is ) Tj 1 0 0 1 89 712.5 Tm /F 7 Tf (n) Tj 1 0 0 1 84 709.5 Tm "
                "/S 10 Tf (X) Tj 1 0 0 1 86 688 Tm /F 7 Tf (i=1) Tj 1 0 0 1 100 700 Tm /F 10 Tf (x) Tj ET"),
         "<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>",
         "<</Type/Font/Subtype/Type1/BaseFont/ABCDEF+Sums/FirstChar 88/LastChar 88/Widths[1444]"
         "/FontDescriptor 8 0 R/Encoding<</Differences[88/summationdisplay]>>>>",
         "<</Type/FontDescriptor/FontName/ABCDEF+Sums/Flags 4/FontFile3 9 0 R>>",
         QString("<</Subtype/Type1C/Filter/ASCIIHexDecode/Length %1>>\nstream\n").arg(font.size()) + font
             + "\nendstream"});
    // Upper and lower limit are drawn before and after the sum, but both must follow it. The lower
    // one has more than one character and so gets brackets.
    EXPECT_EQ(Pdf(path()).readText(0).text().toStdString(), "is ∑_(i=1)ⁿ x");
}

TEST_F(Publications, ReadsTheSignsOfAFontThatNamesThemAfterLetters)
{
    // Braces and the less-than sign are shorthand: an opening brace switches to the font A, the
    // less-than sign to X, and a closing brace back to F. None of them can therefore be used as a
    // character of the text. The arrow's pieces make 14.4 points, enough to cover A and B.
    const QString drawing =
        QString("BT 72 700 Td /F 10 Tf (so f{p}p{q} {\\020} <\\260} a {\\000} b, or a {\\336\\321} b "
                "{\\034} c and ) Tj ET "
                // An arrow over two letters, in pieces.
                "BT 72 680 Td /F 10 Tf [(of)-333(ray)] TJ /V 10 Tf 30 6.5 Td [(#)54(    )54(\\024)] TJ "
                "0.5 -6.5 Td /F 10 Tf (AB is) Tj ET")
            .replace("{", ") Tj /A 10 Tf (")
            .replace("<", ") Tj /X 10 Tf (")
            .replace("}", ") Tj /F 10 Tf (");
    // One call of arg with three values fills the name, the encoding and further entries, which
    // only the font of the arrow needs for its widths.
    const QString font = "<</Type/Font/Subtype/Type1/BaseFont/%1/Encoding<</Differences[%2]>>%3>>";
    PdfBuilder::write(
        path(),
        {"<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
         "<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Contents 5 0 R"
         "/Resources<</Font<</F 6 0 R/A 7 0 R/X 8 0 R/V 9 0 R>>>>>>",
         "<</Title(Signs)>>",
         QString("<</Length %1>>\nstream\n%2\nendstream").arg(drawing.size()).arg(drawing),
         "<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>",
         font.arg("ABCDEF+TeX-matha10", "0/grave 16/quotedblleft 28/fi 112/p/q 209/Ntilde 222/Thorn", ""),
         font.arg("ABCDEF+TeX-mathx10", "176/rcaron", ""),
         font.arg("ABCDEF+TeX-vect10", "20/guillemotright 32/space 35/numbersign",
                  "/FirstChar 20/LastChar 35/Widths[554 0 0 0 0 0 0 0 0 0 0 0 166 0 0 332]")});
    // The names are those of letters, but these fonts hold signs: p and q are brackets,
    // quotedblleft is an equals sign, grave a plus, rcaron a sum and fi a struck-out relation.
    // Thorn and Ntilde together draw one arrow. AB is put in brackets, since the combining arrow
    // would otherwise seem to belong to the B alone.
    EXPECT_EQ(Pdf(path()).readText(0).text().toStdString(),
              "so f(p) = ∑ a + b, or a ↦ b ≄ c and of ray (AB)⃗ is");
}

TEST_F(Publications, KnowsABitmapFontOfFormulasByItsWidths)
{
    const auto stream = [](const QString& data) {
        return QString("<</Length %1>>\nstream\n%2\nendstream").arg(data.size()).arg(data);
    };
    // Each zero takes two characters, so first(38) gives 19 zeros for the codes 1 to 19 and
    // first(58) gives 29 for 21 to 49. With the three real widths that makes 51, for the codes 0
    // to 50.
    const QString zeros = QString("0 ").repeated(50);
    // The glyph names only repeat the codes and the glyphs draw nothing, so code and width are all
    // there is to go by. The type is 42 units high: at .24 that is 10.08 points, at .17 it is
    // 7.14, which fits the text beside it.
    PdfBuilder::write(
        path(),
        {"<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
         "<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Contents 5 0 R"
         "/Resources<</Font<</F 6 0 R/S 7 0 R>>>>>>",
         "<</Title(Bitmaps)>>",
         stream(
             "BT 72 700 Td /F 10 Tf (if x) Tj /S .24 Tf (2) Tj /F 10 Tf (A and x ) Tj /S .24 Tf (\\024) Tj "
             "/F 10 Tf ( 10) Tj /S .17 Tf 4 Ts (\\000) Tj /F 7 Tf (3) Tj ET"),
         "<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>",
         // In points of a printer, of which the type is 42 high.
         "<</Type/Font/Subtype/Type3/FontMatrix[1 0 0 1 0 0]/FontBBox[0 0 33 33]/FirstChar 0/LastChar 50"
         "/Widths[33 "
             + zeros.first(38) + "33 " + zeros.first(58)
             + "28]/Encoding<</Differences[0/a0 20/a20 50/a50]>>/CharProcs<</a0 8 0 R/a20 8 0 R/a50 8 0 "
               "R>>>>",
         stream("33 0 d0")});
    // Code 50 with 28 units, two thirds of the type's height, is the sign of membership. Codes 0
    // and 20 have the same width of 33, so the code must decide between the minus and the
    // relation.
    EXPECT_EQ(Pdf(path()).readText(0).text().toStdString(), "if x∈A and x ≤ 10⁻³");
}

TEST_F(Publications, KeepsAPdfsLinesApartWhoseFontIsSaidToBeTwiceAsHigh)
{
    // The second line is only 14 points below the first, while the font claims 2189 + 600
    // thousandths, thus almost 28 points at this size. By that claim the two lines would overlap.
    const QString widths = QString("500 ").repeated(95),
                  drawing = "BT /F 10 Tf 72 700 Td (Roots) Tj 38 0 Td "
                            "(. . . . . .) Tj -38 -14 Td (Fields of Paris) Tj ET";
    PdfBuilder::write(path(),
                      {"<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
                       "<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Contents 5 0 R"
                       "/Resources<</Font<</F 6 0 R>>>>>>",
                       "<</Title(Lines)>>",
                       QString("<</Length %1>>\nstream\n%2\nendstream").arg(drawing.size()).arg(drawing),
                       "<</Type/Font/Subtype/Type1/BaseFont/Light/Encoding/WinAnsiEncoding/FirstChar 32"
                       "/LastChar 126/FontDescriptor 7 0 R/Widths["
                           + widths + "]>>",
                       "<</Type/FontDescriptor/FontName/Light/Flags 32/FontBBox[-500 -600 1500 2189]"
                       "/ItalicAngle 0/Ascent 2189/Descent -600/CapHeight 1462/StemV 80>>"});
    const auto page = formats::Pdf(path()).file().letters(0);
    // The last letter must be the s of Paris. Fourteen characters of 5 points precede it on its
    // line. Were the lines mixed, a dot of the leader could come last.
    EXPECT_EQ(page->letters.back().box.left(), 72 + 14 * 5);
}

TEST_F(Publications, TellsTheRaisedNumberOfAnIsotopeFromTheLowered)
{
    // The two numbers have the same size and follow each other without a gap, so only their
    // heights, 5 up and 2 down, tell one from the other.
    const formats::Pdf pdf(
        PdfBuilder::writePage(path(), "72 700 Td /F 12 Tf (Years of ) Tj /F 7 Tf 5 Ts (14) Tj -2 Ts (6) Tj "
                                      "0 Ts /F 12 Tf (C and more) Tj ET 72 650 200 0.5 re f BT"));
    EXPECT_EQ(pdf.readText(0).text(), "Years of ¹⁴₆C and more");
}

TEST_F(Publications, PutsAPdfsContentsWhereTheHeadingsStand)
{
    // The word "roots" occurs in the running text again and again, which must not be taken for the
    // heading of that name.
    const QString tail = QString("The roots of a tree take in water.\n").repeated(5);
    // The titles in the outline differ from the page on purpose: other quotation marks, another
    // case, a missing number, a heading broken over two lines, and words that also stand in a
    // printed list of contents.
    PdfBuilder pdf;
    pdf.page("1", "Trees 1\n" + tail + "Chapter 1\nRoots")
        .page("2", tail + "The leaves\nare green.\n1.1 The \"Leaves\" of\na Tree\nLeaves\nThey fall.")
        .page("3", "Trees 3\nChapter 2\nBark\n" + tail)
        .page("4", "Contents\nSeeds\nFruit\n1 Seeds\nThey sprout.\n2 Fruit\nIt ripens.\nFruit.")
        .outline("Roots", 0)
        .outline("The ``Leaves'' of a tree", 1, 1)
        .outline("Leaves", 1, 1)
        .outline("Bark", 2)
        .outline("Seeds", 3, 0, 3)
        .outline("Fruit", 3, 0, 5);
    const auto title = Publication::open(pdf.write(path()));
    // Qt's own reading of the file serves as the measure, since the offsets have to hold in its
    // text.
    QPdfDocument shown;
    shown.load(path());

    QStringList starts;
    for (const ContentsEntry& entry : title->readNavigation().contents)
        starts << shown.getAllText(entry.location->spineIndex()).text().mid(entry.location->offset(), 7);
    // "1.1 The" shows that the number before the heading is included. "Leaves" is the line of its
    // own and not the word in the heading above it; Qt ends lines with a carriage return. "2
    // Fruit" is neither the entry in the list before it nor the word in the text after it.
    EXPECT_THAT(starts, ElementsAre("Trees 1", "1.1 The", "Leaves\r", "Trees 3", "Content", "2 Fruit"));
}

TEST_F(Publications, BeginsAPdfsHeadingWithTheNumberThatItsContentsName)
{
    // The number could just as well be taken for the end of the line above, which has a number
    // too. The outline's title settles it.
    const Pdf pdf(
        PdfBuilder().page("1", "Index 19\n1 Roots\nThey drink.").outline("1 Roots", 0).write(path()));
    const SectionText text = pdf.readText(0);
    const auto heading = std::ranges::find(text.blocks(), TextBlock::Role::Heading, &TextBlock::role);
    // The iterator is used below, so the test must stop here if no heading was found.
    ASSERT_NE(heading, text.blocks().end());
    EXPECT_EQ(text.textOf(*heading), "1 Roots");
}

TEST_F(Publications, NamesAPdfsEntriesWithoutTitlesByTheLineOrPageThatTheyLeadTo)
{
    PdfBuilder pdf;
    pdf.page("i", "Roots\nThey take in water.\nStems\nThey carry it.").page("ii", "").page("iii", "Leaves");
    // The local variable already hides the method of the same name in its own initialiser, hence
    // this->path().
    const QString path =
        pdf.outline("", 0).outline(" ", 0, 1, 3).outline("", 1).outline("Green", 2).write(this->path());
    // An empty title or a mere blank is replaced by the line at the target. The second page has no
    // text, so its label has to do. "Stems" begins at 28: 5 letters and 19 letters before it, and
    // two characters for each of the two line ends.
    EXPECT_THAT(outline(Publication::open(path)->readNavigation()),
                ElementsAre("Roots epubcfi(/6/2)", "-Stems epubcfi(/6/2!/4/1:28)", "Page ii epubcfi(/6/4)",
                            "Green epubcfi(/6/6)"));
}

TEST_F(Publications, DrawsLettersThatArePicturesWhereTheyBelong)
{
    const auto stream = [](const QString& data) {
        return QString("<</Length %1>>\nstream\n%2\nendstream").arg(data.size()).arg(data);
    };
    // The glyph is a mask of 8 by 8 dots, all of them set, stretched to 4 by 4 points.
    const QString square = "4 0 0 0 4 4 d1 4 0 0 4 0 0 cm BI /W 8 /H 8 /IM true /BPC 1 /F /AHx /D [1 0] ID "
                           "FFFFFFFFFFFFFFFF> EI";
    // The page is 20 by 10 points and the letter stands at (2.5, 2), half a point off the grid.
    PdfBuilder::write(path(),
                      {"<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
                       "<</Type/Page/Parent 2 0 R/MediaBox[0 0 20 10]/Contents 5 0 R"
                       "/Resources<</Font<</F 6 0 R>>>>>>",
                       "<</Title(Square)>>", stream("BT /F 1 Tf 1 0 0 1 2.5 2 Tm (a) Tj ET"),
                       "<</Type/Font/Subtype/Type3/FontMatrix[1 0 0 1 0 0]/FontBBox[0 0 4 4]/FirstChar 97"
                       "/LastChar 97/Widths[4]/Encoding<</Differences[97/a]>>/CharProcs<</a 7 0 R>>>>",
                       stream(square)});
    // One pixel for each point, so the square covers 2.5 to 6.5 across and, from the top, 4 to 8
    // down.
    const QImage page = Pdf(path()).file().draw(0, {20, 10}, {});
    EXPECT_EQ(qGray(page.pixel(4, 6)), 0);
    // Pixel 2 is half covered and has to be grey. Had the picture been moved to whole pixels, it
    // would be black or white.
    EXPECT_NEAR(qGray(page.pixel(2, 6)), 128, 40);
}

TEST_F(Publications, LeavesOutAPdfOutlineThatLoops)
{
    // The builder chains the two entries, and the file is then changed by hand.
    QFile file(PdfBuilder().page("1", "Text").outline("A", 0).outline("B", 0).write(path()));
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    // readAll moves the position to the end, so seek has to come after it, and does, since its
    // argument is worked out first.
    ASSERT_TRUE(file.seek(file.readAll().indexOf("/Next 9")));
    // The new text is as long as the old, which keeps the offsets in the cross-reference table
    // valid. The chain now leads back instead of on.
    file.write("/Next 8");
    file.close();

    const Navigation navigation = Publication::open(path())->readNavigation();
    // Following the chain without a memory of the entries seen would never end. The outline is
    // given up as a whole, but the pages stay readable.
    EXPECT_TRUE(navigation.contents.empty());
    EXPECT_EQ(labels(navigation), "1");
}

TEST_F(Publications, FollowsEveryKindOfPdfDestinationAndSurvivesLabelsThatLoop)
{
    // The objects are numbered by their order. Entry 6 leads by an action to a name in the tree
    // 11, entry 7 to one in the old dictionary, 8 to another file and 9 to a name that does not
    // exist. The trees 10 and 11 both list themselves among their children.
    PdfBuilder::write(path(), {"<</Type/Catalog/Pages 2 0 R/Outlines<</First 6 0 R>>/PageLabels 10 0 R"
                               "/Dests<</old[5 0 R/Fit]>>/Names<</Dests 11 0 R>>>>",
                               "<</Type/Pages/MediaBox[0 0 612 792]/Count 2/Kids[3 0 R 5 0 R]>>",
                               "<</Type/Page/Parent 2 0 R>>", "<<>>", "<</Type/Page/Parent 2 0 R>>",
                               "<</Title<FEFF03A9>/A<</S/GoTo/D(new)>>/Next 7 0 R>>",
                               "<</Title(Old)/Dest/old/Next 8 0 R>>",
                               "<</Title(Away)/A<</S/GoToR/F(other.pdf)/D[0/Fit]>>/Next 9 0 R>>",
                               "<</Title(Lost)/Dest(nowhere)>>", "<</Kids[10 0 R 10 0 R]>>",
                               "<</Kids[11 0 R<</Names[(new)<</D[3 0 R/Fit]>>]>>]>>"});

    const Navigation navigation = Publication::open(path())->readNavigation();
    // The name is found in the second child of a tree whose first child is the tree itself, so a
    // loop ends only its own branch. The two entries without a target keep their titles.
    EXPECT_THAT(outline(navigation),
                ElementsAre("Ω epubcfi(/6/2)", "Old epubcfi(/6/4)", "Away none", "Lost none"));
    // With labels that loop, the pages are simply counted.
    EXPECT_EQ(labels(navigation), "1 2");
}

TEST_F(Publications, NumbersThePagesOfTheLongestPdfInTheStylesThatItNames)
{
    // All pages are one and the same object, which keeps the file small while the page count is
    // real.
    constexpr int pageCount = 12'000;
    // Each range starts at an index and holds until the next: Roman from 3, letters from 26, Roman
    // with a prefix, a prefix without a number, letters from an absurd start, and figures from 10.
    const QString ranges =
        "0<</S/r/St 3>> 2<</S/A/St 26>> 4<</S/R/P(App. )>> 5<</P(Cover)>> 6<</S/a/St 2000000000>>"
        "7<</S/D/St 10>>";
    PdfBuilder::write(path(), {"<</Type/Catalog/Pages 2 0 R/PageLabels<</Nums[" + ranges + "]>>>>",
                               "<</Type/Pages/MediaBox[0 0 612 792]/Count " + QString::number(pageCount)
                                   + "/Kids[" + QString("3 0 R ").repeated(pageCount) + "]>>",
                               "<</Type/Page/Parent 2 0 R>>", "<<>>"});
    PdfFile file(path());
    // Looking up a label by walking through the whole tree for each page would be far too slow for
    // this many, and the limit makes that show.
    const auto usual = Decoder::timeLimit.exchange(std::chrono::seconds(3));
    const std::vector<QString> labels = file.pageLabels();
    Decoder::timeLimit = usual;

    // After Z comes AA. The label for 2000000000 in letters would repeat one letter some 77
    // million times, so figures take its place.
    EXPECT_THAT(std::vector(labels.begin(), labels.begin() + 9),
                ElementsAre("iii", "iv", "Z", "AA", "App. I", "Cover", "2000000000", "10", "11"));
    // The last index is 11999 and its range starts at 7 with 10, so the label is 10 + 11999 - 7 =
    // 12002.
    EXPECT_EQ(labels.back(), QString::number(pageCount + 2));
}

TEST_F(Publications, AnEndlessPdfPageFailsAloneAndIsTriedOnceUntilTheFileChanges)
{
    const QString cache = path() + "-cache";
    // The first page never finishes decoding, the second is sound, and the outline leads to both,
    // so that one failure can be seen not to spread.
    PdfBuilder().endlessPage("1").page("2", "Sound").outline("A", 0).outline("B", 0).write(path());
    // The cache is a path beside the file. It is where the next object learns which page has
    // failed.
    const Pdf pdf(path(), cache);
    EXPECT_EQ(pdf.readNavigation().contents.size(), 2);
    // The first attempt runs into the time limit here and is noted. The capture below starts only
    // afterwards.
    EXPECT_TRUE(pdf.readCover({100, 100}).isNull());
    EXPECT_EQ(pdf.readSection(1).passages.at(0).text, "Sound");

    testing::internal::CaptureStderr();
    // From here on no message about giving up may appear, which shows that the page is not tried
    // again, neither by this object nor by a new one with the same cache.
    EXPECT_TRUE(pdf.readSection(0).passages.empty());
    EXPECT_TRUE(pdf.readCover({100, 100}).isNull());
    EXPECT_EQ(labels(Pdf(path(), cache).readNavigation()), "1 2");
    // GetCapturedStderr also ends the capture, so it must follow CaptureStderr in each case.
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::Not(testing::HasSubstr("given up")));

    // Another file under the same path and cache. What was noted about the former must not be
    // applied to it.
    PdfBuilder().page("i", "One").page("ii", "Two").write(path());
    EXPECT_EQ(labels(Pdf(path(), cache).readNavigation()), "i ii");
}

TEST_F(Publications, AnEndlessPdfPageThatWasReadAheadIsNotHeldAgainstAnother)
{
    PdfFile file(PdfBuilder().page("1", "One").endlessPage("2").page("3", "Three").write(path()));
    // Lets the decoder read ahead, which means that the endless page may be begun while another
    // one is asked for.
    file.prepareForManyThreads();
    const auto usual = Decoder::timeLimit.exchange(std::chrono::seconds(3));
    EXPECT_EQ(file.letters(0)->text, "One");
    // The page after the endless one is asked for first. If the delay were blamed on whatever is
    // being waited for, this one would come back empty.
    EXPECT_EQ(file.letters(2)->text, "Three");
    // Only the page that really does not end is empty.
    EXPECT_EQ(file.letters(1)->text, "");
    Decoder::timeLimit = usual;
}

TEST_F(Publications, ADecoderThatABusyComputerHeldUpIsNotHeldAgainstTheFile)
{
    // Opened before the limit is lowered, so that only the drawing runs out of time.
    const Pdf pdf(PdfBuilder::textbook().write(path()));
    const PausedProcesses busy;
    const auto usual = Decoder::timeLimit.exchange(std::chrono::milliseconds(100));
    // An exception and not an empty picture: the caller can try again, while an empty picture
    // would mean that the page cannot be drawn.
    EXPECT_THROW(pdf.readCover({100, 100}), DecoderUnavailable);
    Decoder::timeLimit = usual;
    // The same object and the same page succeed afterwards, so the failure was not noted against
    // the file.
    EXPECT_FALSE(pdf.readCover({100, 100}).isNull());
}

TEST_F(Publications, AKilledDecoderIsNotTakenForAnEmptyPage)
{
    const auto pdf = Publication::open(PdfBuilder::textbook().write(path()));
    // In this style the child process starts the program anew and runs the test up to EXPECT_EXIT,
    // instead of going on from a fork of a process that has threads.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    // Runs in the child. Only the expected exception leads to the exit with success; if the
    // section is read as if it were empty, the function returns and EXPECT_EXIT fails.
    const auto readAfterEnd = [&] {
        ConfinedProcess::killAll();
        try {
            pdf->readSection(0);
        } catch (const DecoderUnavailable&) {
            QFileInfo(path()).dir().removeRecursively(); // which an early end would leave behind
            // Leaves at once without destructors, which is why the folder is removed by hand on
            // the line before.
            std::_Exit(EXIT_SUCCESS);
        }
    };
    EXPECT_EXIT(readAfterEnd(), testing::ExitedWithCode(EXIT_SUCCESS), "");
}

TEST_F(Publications, RefusesAPdfThatClaimsAMillionPages)
{
    QFile file(PdfBuilder().page("1", "Text").write(path()));
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    ASSERT_TRUE(file.seek(file.readAll().indexOf("/MediaBox")));
    // Written over the first page's entries in place, so that the page becomes a node with a huge
    // count. The blanks cover what follows, and the length of the file stays the same.
    file.write("/Kids[5 0 R]/Count 1000000>>                ");
    file.close();
    // The claim is refused on opening, before a list of that many pages is made.
    EXPECT_THROW(Publication::open(path()), FormatError);
}

TEST(TitleFromFileName, HasSpacesForUnderscores)
{
    // Two underscores in a row become one space. Only the last suffix goes, so the full stop in
    // "Vol.2" stays. No file is needed, as only the name is looked at.
    EXPECT_EQ(titleFromFileName(QFileInfo("/books/Control_Engineering__Vol.2.pdf")),
              "Control Engineering Vol.2");
}

TEST_F(Publications, RefusesATruncatedFile)
{
    // Cut short after the header, gone altogether, and an archive without its directory at the
    // end: each must give the same kind of error, so callers have one to handle.
    ASSERT_TRUE(QFile::resize(PdfBuilder::textbook().write(path()), 60));
    EXPECT_THROW(Publication::open(path()), FormatError);
    ASSERT_TRUE(QFile::remove(path()));
    EXPECT_THROW(Publication::open(path()), FormatError);
    ASSERT_TRUE(QFile::resize(EpubBuilder::textbook().write(path()), 600));
    EXPECT_THROW(Publication::open(path()), FormatError);
}

TEST_F(Publications, ReadsAChapterWhoseSizeIsListedInCharactersButNoneWithAnotherChecksum)
{
    // Each of the nine é takes two bytes in UTF-8 but is one character, so a size counted in
    // characters is 9 too small.
    const QString body = QString("<p>Ménon</p>").repeated(9);
    QFile file(EpubBuilder().chapter("One", body).write(path()));
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    const QByteArray sound = file.readAll();
    // The path stands in the archive before the data and again in the central directory at the
    // end. The last mention is the one in the directory.
    const qsizetype nameInDirectory = sound.lastIndexOf("book/c1.xhtml");
    // In a directory entry the name begins after 46 bytes and the uncompressed size is at 24, thus
    // 22 before the name.
    const qsizetype size = nameInDirectory - 22;
    // Changes one byte of the sound archive, writes it back and reads the chapter. Each call
    // starts from the unchanged copy, so the changes do not add up. Numbers are stored with the
    // lowest byte first, so taking 9 from one byte is enough as long as that byte is at least 9.
    const auto readWith = [&](qsizetype at, int difference) {
        QByteArray changed = sound;
        changed[at] = char(changed[at] + difference);
        // flush is needed because Epub opens the file by itself and would not see what is still in
        // the buffer. EXPECT is used, as an ASSERT cannot stand in a function that returns a
        // value.
        EXPECT_TRUE(file.seek(0) && file.write(changed) == sound.size() && file.flush());
        return Epub(path()).chapter(0).text().text();
    };
    // Cut at the listed size, the text would lose its end. The checksum still fits, so the data is
    // taken whole.
    EXPECT_TRUE(readWith(size, -9).endsWith("Ménon"));
    // The checksum is at 16 in the entry, 30 before the name. With that changed, nothing vouches
    // for the data and the chapter is refused.
    EXPECT_THROW(readWith(nameInDirectory - 30, 1), FormatError);
}

/*
 * Builds the small titles that the view tests share, from strings alone, so that a test knows
 * which words stand on which page. Chapters get their text from paragraphs, and the fixed pages
 * and single documents are wrapped by xhtml.
 */
#include "praxion/view/SampleBooks.h"

QString paragraphs(int chapter, int count)
{
    const QString filler = QString("The tide comes in, and the tide goes out again. ").repeated(5);
    QString body;
    for (int n = 1; n <= count; ++n) {
        // A break comes before paragraphs 1, 11, 21 and so on. Six labels are set aside for a
        // chapter, so paragraph 11 of chapter 2 opens page (2 - 1) * 6 + 1 + 1 = 8.
        if (n % 10 == 1)
            body += EpubBuilder::pageBreak(QString::number((chapter - 1) * 6 + n / 10 + 1));
        body += QString("<p>Para%1x%2 %3</p>").arg(chapter).arg(n).arg(filler);
    }
    return body;
}

EpubBuilder longBook()
{
    EpubBuilder book("Tides");
    for (int chapter = 1; chapter <= 3; ++chapter)
        book.chapter(QString("Chapter %1").arg(chapter), paragraphs(chapter, 60));
    return book;
}

EpubBuilder pictureBook()
{
    EpubBuilder book("Leaves");
    book.metadata(R"(<meta property="rendition:layout">pre-paginated</meta>)");
    const QString head = R"(<meta name="viewport" content="width=600, height=800"/>)";
    book.document("p1.xhtml", xhtml("", head + "<style>html { background: red }</style>"));
    for (int n = 2; n <= 5; ++n)
        book.document(QString("p%1.xhtml").arg(n), xhtml(QString("<h1>Leaf %1</h1>").arg(n), head));
    return book;
}

QByteArray xhtml(const QString& body, const QString& head, const QString& rootAttributes)
{
    // The arguments are filled in together in one call, so a "%1" inside the body is left as it
    // is.
    return QString(
               R"(<html xmlns="http://www.w3.org/1999/xhtml" xmlns:epub="http://www.idpf.org/2007/ops" %1>)"
               "<head>%2</head><body>%3</body></html>")
        .arg(rootAttributes, head, body)
        .toUtf8();
}

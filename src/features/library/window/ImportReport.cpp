/*
 * Sorts the files of an import by what became of them and turns the result into a heading and text
 * for one sheet. ImportReport::of fills the lists, and heading and text only read them, so they
 * must come after it. A file that was copied counts as added only if the library service returns a
 * book for it.
 */
#include "features/library/window/ImportReport.h"

#include "clients/LibraryServiceClient.h"
#include "platform/AppFolders.h"

namespace {

/// A sheet does not scroll.
constexpr int mostNames = 4;

// Quotes at most four names and counts the rest: six names become four quoted ones and “2 more”,
// joined as an English list.
QString named(const QStringList& names)
{
    QStringList shown;
    for (const QString& name : names.first(std::min<qsizetype>(names.size(), mostNames)))
        shown.append(ImportReport::tr("“%1”").arg(name));
    if (names.size() > mostNames)
        shown.append(ImportReport::tr("%1 more").arg(names.size() - mostNames));
    return QLocale(QLocale::English).createSeparatedList(shown);
}

} // namespace

ImportReport ImportReport::of(const QStringList& copiedFiles, const QStringList& failedFiles,
                              const QStringList& unreadableFiles)
{
    ImportReport report;
    report.failedFiles = failedFiles;
    // PDF files are told apart by their ending in any case, so “Notes.PDF” counts, because they
    // get advice of their own.
    for (const QString& file : unreadableFiles)
        (file.endsWith(".pdf", Qt::CaseInsensitive) ? report.pdfFiles : report.unreadableFiles).append(file);
    for (const QString& file : copiedFiles) {
        if (const BookPtr book = dependency<LibraryServiceClient>().getBook(file)) {
            // Ids and titles are appended together, so the same index in both lists means the same
            // book.
            report.addedIds.append(book->id());
            report.addedTitles.append(book->title());
        } else {
            report.unreadableFiles.append(file);
        }
    }
    return report;
}

QString ImportReport::heading() const
{
    // Nothing added means failure, whatever the other lists hold. Two books added and one PDF set
    // aside give “Import Incomplete”.
    if (addedIds.isEmpty())
        return tr("Import Failed");
    return hasFailures() ? tr("Import Incomplete") : tr("Import Complete");
}

QString ImportReport::text() const
{
    QStringList paragraphs;
    // An empty list adds no paragraph. The number of names, not of those shown, picks between
    // singular and plural.
    const auto add = [&](const QStringList& names, const QString& forOne, const QString& forSeveral) {
        if (!names.isEmpty())
            paragraphs.append((names.size() == 1 ? forOne : forSeveral).arg(named(names)));
    };
    add(addedTitles, tr("%1 was added to your library."), tr("%1 were added to your library."));
    // arg fills the lowest-numbered marker, so the folder takes %1 here and %2 is left for the
    // names that add puts in.
    const QString whereTo = tr("PDF files belong in the folder “%1”. Put %2 there and update your library.")
                                .arg(AppFolders::catalog());
    add(pdfFiles, whereTo, whereTo);
    add(unreadableFiles, tr("%1 is not an EPUB book, or is damaged or copy-protected."),
        tr("%1 are not EPUB books, or are damaged or copy-protected."));
    add(failedFiles,
        tr("%1 could not be copied. Check that the file can be read and that there is room for it."),
        tr("%1 could not be copied. Check that the files can be read and that there is room for them."));
    return paragraphs.join("\n\n");
}

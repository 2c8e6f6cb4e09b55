#pragma once

#include "formats/Decoder.h"
#include "formats/pdf/PageLetters.h"
#include "formats/pdf/PdfCache.h"

#include <mutex>
#include <set>
#include <stop_token>

namespace formats {

/// A PDF that is open in decoders of its own, so that no title waits for another. Places are in points
/// from the top left corner of a page as it is shown.
///
/// For any thread but the main one. What the file makes impossible comes back empty, and a page that has
/// cost a decoder is not tried again. Calls throw DecoderUnavailable.
class PdfFile
{
    Q_DECLARE_TR_FUNCTIONS(PdfFile)

public:
    /// Both throw FormatError.
    explicit PdfFile(const QString& path);
    explicit PdfFile(const QByteArray& data);

    /// There is at least one page.
    const PdfSummary& summary() const { return m_summary; }

    /// Of the first `count` pages. Letter size stands in for those that can't be read.
    std::vector<QSizeF> pageSizes(int count);
    /// One for each page, for which its number may have to stand in.
    std::vector<QString> pageLabels();
    std::vector<PdfOutlineEntry> outline();

    QString characters(int page);
    /// The characters of a page, and where each stands. That takes a decoder of its own, which starts with
    /// the first call.
    std::shared_ptr<const PageLetters> letters(int page);
    /// To be called before this many threads read the letters of all pages, from the first on.
    int prepareForManyThreads();
    /// What the file has between two characters of a page, in its own order, and boxes around the ink.
    PrintedText textBetween(int page, int start, int end);
    std::vector<PdfLink> links(int page);
    /// On white paper. Null too if it was given up while it waited for its turn.
    QImage draw(int page, QSize pixels, const std::stop_token& stop = {});

private:
    explicit PdfFile(FileDescriptor file);

    /// One of the programs that read the file.
    struct Reader
    {
        std::mutex mutex;
        Decoder decoder;
        std::set<std::pair<Request, int>> failed;
        int next = -1; ///< the page that it was told to read on in
    };

    template <typename Reply>
    Reply ask(Request request, const auto&... arguments);
    template <typename Reply>
    Reply askOfPage(Reader& reader, Request request, int page, int next = -1,
                    const std::function<void()>& meanwhile = {});
    PageLetters readLetters(int page);

    PdfSummary m_summary;
    Reader m_reader;
    Reader m_letterReader;
    /// The same for every other page, while many threads read a very long title.
    Reader m_secondReader;
    Reader m_secondLetterReader;
    std::atomic_bool m_isReadByMany = false;

    /// Each page is read along with those around it, from which its running head and its hyphens are told.
    PageCache<PageLetters> m_letters{16};
};

} // namespace formats

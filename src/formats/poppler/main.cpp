// Tells where the letters of a PDF's pages are printed, which poppler knows.

#include "formats/decoder/Protocol.h"
#include "platform/process/Confinement.h"

#include <QFile>

#include <iconv.h>
#include <poppler/cpp/poppler-document.h>
#include <poppler/cpp/poppler-page.h>

#include <algorithm>
#include <memory>
#include <optional>

using namespace formats;

namespace {

constexpr auto characterMaps = "/usr/share/poppler";

/// A confined process can't load the modules that poppler converts its words with. They stay for as long as a
/// converter is open.
void loadEncodings()
{
    for (const char* encoding : {"UTF-16", "UTF-16LE"}) {
        ::iconv_open(encoding, "UTF-8");
        ::iconv_open("UTF-8", encoding);
    }
}

/// Of a letter and its accent, which poppler has one after the other.
char32_t joined(char32_t letter, uint mark)
{
    constexpr char32_t dotlessI = 0x131;
    const char32_t parts[] = {letter == dotlessI ? U'i' : letter, mark};
    const auto composed = QString::fromUcs4(parts, 2).normalized(QString::NormalizationForm_C).toUcs4();
    return composed.size() == 1 ? composed.front() : letter;
}

class Document
{
public:
    explicit Document(FileDescriptor file) : m_descriptor(std::move(file))
    {
        m_file.open(m_descriptor.number(), QFile::ReadOnly);
        const uchar* bytes = m_file.map(0, m_file.size());
        if (bytes && m_file.size() <= std::numeric_limits<int>::max())
            m_document.reset(poppler::document::load_from_raw_data(reinterpret_cast<const char*>(bytes),
                                                                   int(m_file.size())));
    }

    PrintedLetters lettersOn(int number) const
    {
        const bool isReadable = m_document && !m_document->is_locked();
        const std::unique_ptr<poppler::page> page(isReadable ? m_document->create_page(number) : nullptr);
        PrintedLetters printed;
        if (page) {
            for (const poppler::text_box& word : page->text_list(poppler::page::text_list_include_font))
                append(word, printed);
        }
        return printed;
    }

private:
    static void append(const poppler::text_box& word, PrintedLetters& printed)
    {
        const poppler::ustring text = word.text();
        const QStringView units(reinterpret_cast<const char16_t*>(text.data()), qsizetype(text.size()));
        const QList<uint> characters = units.toUcs4();
        for (int index = 0; index < characters.size(); ++index) {
            if (index > 0 && QChar::isMark(characters[index])) {
                char32_t& letter = printed.letters.back().character;
                letter = joined(letter, characters[index]);
                continue;
            }
            const poppler::rectf box = word.char_bbox(size_t(index));
            printed.letters.push_back({.character = characters[index],
                                       .box = {box.x(), box.y(), box.width(), box.height()},
                                       .font = numberOf(word.get_font_name(index), printed.fonts),
                                       .size = word.get_font_size(),
                                       .quarterTurns = word.rotation()});
        }
    }

    static int numberOf(const std::string& font, std::vector<QByteArray>& fonts)
    {
        const auto known = std::ranges::find(fonts, QByteArrayView(font.data(), qsizetype(font.size())));
        const auto number = int(known - fonts.begin());
        if (known == fonts.end())
            fonts.push_back(QByteArray::fromStdString(font));
        return number;
    }

    FileDescriptor m_descriptor;
    QFile m_file;
    std::unique_ptr<poppler::document> m_document;
};

void serve(Channel::Message message, Channel& channel, std::optional<Document>& document)
{
    Request kind{};
    int page = 0;
    if (message.file)
        document.emplace(std::move(message.file));
    if (message.bytes.isEmpty())
        return channel.send({});
    unpack(message.bytes, kind);
    if (kind == Request::OpenPdf)
        return channel.send(pack(PdfSummary()));
    unpack(message.bytes, kind, page);
    channel.send(pack(document.value().lettersOn(page)));
}

} // namespace

int main()
{
    loadEncodings();
    poppler::set_debug_error_function([](const std::string&, void*) {}, nullptr);
    confine({.readablePaths = {characterMaps}});

    std::optional<Document> document;
    return serveRequests(
        [&](Channel::Message message, Channel& channel) { serve(std::move(message), channel, document); });
}

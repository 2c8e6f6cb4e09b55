// Tells where the letters of a PDF's pages are printed, which poppler knows.

#include "formats/decoder/Protocol.h"
#include "formats/decoder/WorkAhead.h"
#include "formats/poppler/DrawnText.h"
#include "platform/process/Confinement.h"

#include <QFile>

// The library's own C++ interface is steadier, but copies the table of the whole file's objects for each
// page, which takes longer than to read the page.
#include <poppler/Error.h>
#include <poppler/Gfx.h>
#include <poppler/GlobalParams.h>
#include <poppler/PDFDoc.h>
#include <poppler/Stream.h>

#include <algorithm>
#include <list>
#include <memory>
#include <optional>
#include <set>

using namespace formats;

namespace {

constexpr auto characterMaps = "/usr/share/poppler";
constexpr double pointsPerInch = 72;

class Document
{
public:
    explicit Document(FileDescriptor file) : m_descriptor(std::move(file))
    {
        m_file.open(m_descriptor.number(), QFile::ReadOnly);
        if (const uchar* bytes = m_file.map(0, m_file.size()))
            m_document.emplace(
                new MemStream(reinterpret_cast<const char*>(bytes), 0, m_file.size(), Object(objNull)));
    }

    PrintedLetters lettersOn(int index)
    {
        PrintedLetters printed;
        Page* page = m_document && m_document->isOk() ? m_document->getPage(index + 1) : nullptr;
        if (!page)
            return printed;
        printed.pageSize = {page->getCropWidth(), page->getCropHeight()};
        if (page->getRotate() % 180 != 0)
            printed.pageSize.transpose();
        if (Dict* resources = page->getResourceDict()) {
            resources->remove("ColorSpace"); // text has no use for them, and some take longer than the page
            unpackFonts(*resources);
        }
        DrawnText text(*m_document);
        read(*page, text);
        text.moveTo(printed);
        return printed;
    }

private:
    /// Without its annotations, which are no part of its text. Poppler would keep them until the file is
    /// closed.
    static void read(Page& page, DrawnText& text)
    {
        constexpr int all = -1;
        const std::unique_ptr<Gfx> reader(page.createGfx(&text, pointsPerInch, pointsPerInch, 0, false, true,
                                                         all, all, all, all, false, nullptr, nullptr));
        if (Object contents = page.getContents(); !contents.isNull())
            reader->display(&contents);
    }

    /// Poppler reads the fonts anew for each page, and would spend half its time on unpacking them.
    void unpackFonts(Dict& resources)
    {
        const Object fonts = resources.lookup("Font");
        for (int index = 0; fonts.isDict() && index < fonts.dictGetLength(); ++index) {
            const Object& name = fonts.dictGetValNF(index);
            if (!name.isRef() || !m_knownFonts.insert(name.getRef().num).second)
                continue;
            const Object font = fonts.dictGetVal(index);
            const Object descriptor = font.isDict() ? font.dictLookup("FontDescriptor") : Object();
            unpack(font, "ToUnicode");
            unpack(descriptor, "FontFile"); // of TrueType's, it reads only the start
            unpack(descriptor, "FontFile3");
        }
    }

    void unpack(const Object& owner, const char* key)
    {
        constexpr size_t mostBytes = 32 << 20; // of all fonts
        if (!owner.isDict() || !owner.dictLookupNF(key).isRef())
            return;
        const Ref reference = owner.dictLookupNF(key).getRef();
        XRef& objects = *m_document->getXRef();
        Object file = objects.fetch(reference);
        if (!file.isStream() || file.streamGetDict()->lookupNF("Filter").isNull())
            return;
        std::vector<unsigned char> bytes = file.getStream()->toUnsignedChars();
        if (m_unpackedBytes + bytes.size() > mostBytes)
            return;
        m_unpackedBytes += bytes.size();
        const std::vector<unsigned char>& kept = m_unpacked.emplace_back(std::move(bytes));
        Object properties(file.streamGetDict()->copy(&objects));
        for (const char* packing : {"Filter", "DecodeParms"})
            properties.dictRemove(packing);
        const Object plain(static_cast<Stream*>(new MemStream(reinterpret_cast<const char*>(kept.data()), 0,
                                                              Goffset(kept.size()), std::move(properties))));
        objects.setModifiedObject(&plain, reference);
    }

    FileDescriptor m_descriptor;
    QFile m_file;
    std::set<int> m_knownFonts;
    std::list<std::vector<unsigned char>> m_unpacked;
    size_t m_unpackedBytes = 0;
    std::optional<PDFDoc> m_document;
};

void serve(Channel::Message message, Channel& channel, std::optional<Document>& document, WorkAhead& letters)
{
    Request kind{};
    if (message.file)
        document.emplace(std::move(message.file));
    if (message.bytes.isEmpty())
        return channel.send({});
    unpack(message.bytes, kind);
    if (kind == Request::OpenPdf)
        return channel.send(pack(PdfSummary()));
    letters.answer(message.bytes, channel, [&](int page) { return document.value().lettersOn(page); });
}

} // namespace

int main()
{
    setErrorCallback([](ErrorCategory, Goffset, const char*) {});
    globalParams = std::make_unique<GlobalParams>(); // reads how fonts are configured
    confine({.readablePaths = {characterMaps}});

    std::optional<Document> document;
    WorkAhead letters;
    return serveRequests([&](Channel::Message message, Channel& channel) {
        serve(std::move(message), channel, document, letters);
    });
}

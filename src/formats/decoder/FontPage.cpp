/*
 * Presents a PDF with one more page, which uses fonts gathered from all over it, and leaves the
 * original bytes as they are. qpdf reads the file and finds the fonts; the new page, its content
 * and a changed root of the page tree are then written as an incremental update. Reads run through
 * the file and on into that addition as if both were one. Where qpdf fails or there is nothing to
 * add, the addition is empty and the plain file is read.
 */
#include "formats/decoder/FontPage.h"

#include <QtEndian>

#include <qpdf/QPDF.hh>

#include <algorithm>
#include <map>

namespace formats {
namespace {

using Object = QPDFObjectHandle;
using Id = QPDFObjGen;

QByteArray written(Id object)
{
    return QByteArray::fromStdString(object.unparse(' '));
}

QByteArray stream(const QByteArray& entries, const QByteArray& bytes)
{
    return "<<" + entries + "/Length " + QByteArray::number(bytes.size()) + ">>stream\n" + bytes
           + "\nendstream";
}

/// Those that the page can use which stands at `place`, from 0, the first, to 1, the end.
Object fontsAt(QPDF& file, double place)
{
    constexpr int deepest = 100;
    Object node = file.getRoot().getKey("/Pages"), fonts = Object::newDictionary();
    // The whole part of `place` picks a child and the fraction goes on to the level below: 0.25
    // among 10 children is 2.5, so child 2, then halfway into it. Fonts named further up hold
    // until a lower node has its own. The limit ends the walk in a tree that loops.
    for (int level = 0; level < deepest && node.isDictionary(); ++level) {
        if (Object own = node.getKey("/Resources"); own.isDictionary() && own.getKey("/Font").isDictionary())
            fonts = own.getKey("/Font");
        Object children = node.getKey("/Kids");
        if (!children.isArray())
            break;
        place *= children.getArrayNItems();
        node = children.getArrayItem(int(place));
        place -= int(place);
    }
    return fonts;
}

/// Those of a few pages, from all over the file.
std::set<Id> fontsIn(QPDF& file)
{
    constexpr int pageCount = 12;
    constexpr size_t mostFonts = 100;
    std::set<Id> found;
    for (int page = 0; page < pageCount; ++page) {
        Object fonts = fontsAt(file, double(page) / pageCount);
        for (const std::string& name : fonts.getKeys()) {
            // The new page refers to fonts by number, which one written directly into its
            // dictionary lacks. The set drops those met again on another page.
            if (const Object font = fonts.getKey(name); font.isIndirect() && found.size() < mostFonts)
                found.insert(font.getObjGen());
        }
    }
    return found;
}

/// The new page, and the root of the page tree, to which it is added. None if that isn't as it should be.
std::map<Id, QByteArray> objectsWith(QPDF& file, const std::set<Id>& fonts)
{
    Object tree = file.getRoot().getKey("/Pages");
    Object children = tree.getKey("/Kids");
    // /Size is one above the highest number in use: if it is 50, the page becomes object 50 and
    // its content 51.
    const int next = file.getTrailer().getKey("/Size").getIntValueAsInt();
    if (!tree.isIndirect() || !children.isArray() || next <= 0)
        return {};
    const Id page(next, 0), content(next + 1, 0);
    children = children.shallowCopy(); // which may have been an object of its own
    children.appendItem(file.getObject(page));
    tree.replaceKey("/Kids", children);
    tree.replaceKey("/Count", Object::newInteger(tree.getKey("/Count").getIntValue() + 1));

    QByteArray names, letters = "0 0 0 0 0 0 Tm "; // of no size, or they would be found
    for (const Id font : fonts) {
        const QByteArray name = "/F" + QByteArray::number(font.getObj()) + ' ';
        names += name + written(font) + " R";
        letters += name + "1 Tf(aa)Tj";
    }
    return {{tree.getObjGen(), QByteArray::fromStdString(tree.unparseResolved())},
            {page, "<</Type/Page/MediaBox[0 0 9 9]/Resources<</Font<<" + names + ">>>>/Contents "
                       + written(content) + " R>>"},
            {content, stream({}, "BT " + letters + " ET")}};
}

/// Where the file's table of its objects begins.
QByteArray placeOfTable(QByteArrayView file)
{
    constexpr qsizetype longestEnd = 1024;
    const QByteArray keyword = "startxref";
    // A file that has been updated before holds several of these keywords, and the last one
    // counts.
    const QByteArray end = file.last(std::min(longestEnd, file.size())).toByteArray();
    return end.mid(end.lastIndexOf(keyword) + keyword.size()).simplified().split(' ').first();
}

/// `objects` as programs write them that change a PDF: behind its end, with a table of its own kind.
QByteArray update(QByteArrayView file, Object trailer, const std::map<Id, QByteArray>& objects)
{
    QByteArray bytes, lines, rows, sections;
    const auto place = [&] { return file.size() + bytes.size(); };
    for (const auto& [id, object] : objects) {
        // The line break comes before the place is taken, as the file may not end with one.
        bytes += '\n';
        const QByteArray section = QByteArray::number(id.getObj()) + " 1 ";
        // An entry must have exactly 20 bytes, hence the padding to ten digits and five.
        lines += section + '\n' + QByteArray::number(place()).rightJustified(10, '0') + ' '
                 + QByteArray::number(id.getGen()).rightJustified(5, '0') + " n \n";
        sections += section;
        // The same entry in the 2, 4 and 2 bytes that /W announces: kind, place, generation. Place
        // 1000 gives 00 01 00 00 03 E8 00 00.
        const quint64 row = qToBigEndian(quint64(1) << 48 | quint64(place()) << 16 | quint64(id.getGen()));
        rows += QByteArray(reinterpret_cast<const char*>(&row), sizeof row);
        bytes += written(id) + " obj" + object + "endobj\n";
    }
    const qint64 table = place();
    // The map is sorted, so its last key has the highest number. After content 51 a table that is
    // a stream becomes object 52, and /Size is 53.
    const int next = objects.rbegin()->first.getObj() + 1;
    // Through /Prev a reader still finds the objects that this update doesn't name.
    const QByteArray entries = "/Size " + QByteArray::number(next + 1) + "/Root "
                               + QByteArray::fromStdString(trailer.getKey("/Root").unparse()) + "/Prev "
                               + placeOfTable(file);
    if (trailer.getKey("/Type").isNameAndEquals("/XRef"))
        bytes += QByteArray::number(next) + " 0 obj"
                 + stream("/Type/XRef/W[2 4 2]/Index[" + sections + ']' + entries, rows) + "endobj\n";
    else
        bytes += "xref\n" + lines + "trailer<<" + entries + ">>\n";
    return bytes + "startxref\n" + QByteArray::number(table) + "\n%%EOF\n";
}

QByteArray additionTo(QByteArrayView bytes)
try {
    QPDF file;
    file.setSuppressWarnings(true);
    file.processMemoryFile("title", bytes.data(), size_t(bytes.size()));
    const std::set<Id> fonts = fontsIn(file);
    // In an encrypted file a reader would try to decrypt the new stream, which is written plain.
    if (file.isEncrypted() || fonts.empty())
        return {};
    const auto objects = objectsWith(file, fonts);
    return objects.empty() ? QByteArray() : update(bytes, file.getTrailer(), objects);
} catch (const std::exception&) {
    return {};
}

} // namespace

FontPage::FontPage(QByteArrayView file) : m_file(file), m_addition(additionTo(file))
{
    open(ReadOnly | Unbuffered);
}

qint64 FontPage::readData(char* bytes, qint64 most)
{
    qint64 count = 0;
    const auto readOn = [&](QByteArrayView part, qint64 start) {
        // How far into this part reading stands; negative if it hasn't got there yet. From 990 in
        // a file of 1000 bytes with 50 wanted, the file gives 10, and the addition is then read
        // from its start for up to 40.
        const qint64 skipped = pos() + count - start;
        if (skipped < 0 || skipped >= part.size())
            return;
        const qint64 length = std::min(most - count, part.size() - skipped);
        std::copy_n(part.data() + skipped, length, bytes + count);
        count += length;
    };
    readOn(m_file, 0);
    readOn(m_addition, m_file.size());
    return count;
}

} // namespace formats

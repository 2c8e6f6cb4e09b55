/*
 * Answers questions about a PDF's object tree through qpdf's C interface, and can copy a page with
 * dots added to its text. Objects are handles that mean something only together with their
 * `qpdf_data`, so the helpers take both. They turn a missing or mistyped object into a null or an
 * empty list, which lets lookups be chained without checks. The methods for a single page find it
 * with `findPage`, take what it inherits from its ancestors, and release all handles of the file
 * at the end, so no handle may be kept across such calls.
 */
#include "formats/decoder/PdfStructure.h"

#include <QHash>
#include <QSet>

// qpdf's C++ headers don't compile as C++20 in this version.
#include <qpdf/qpdf-c.h>

namespace formats {
namespace {

// One entry more than this discards the whole outline, while entries below `deepestLevel` are
// merely left out.
constexpr int mostEntries = 100'000;
constexpr int deepestLevel = 15;
// Bounds the walks through page and name trees, which may loop in a damaged file.
constexpr int deepestNesting = 100;
// 8.5 by 11 inches at 72 points each, for pages without a usable /MediaBox.
constexpr QRectF letterPaper(0, 0, 612, 792);

qpdf_data openQuietly()
{
    const qpdf_data file = qpdf_init();
    qpdf_silence_errors(file);
    qpdf_set_suppress_warnings(file, QPDF_TRUE);
    return file;
}

void close(qpdf_data file)
{
    qpdf_get_error(file); // one that nobody took would be printed
    qpdf_cleanup(&file);
}

qpdf_oh entryOf(qpdf_data file, qpdf_oh dictionary, const char* key)
{
    return qpdf_oh_is_dictionary(file, dictionary) ? qpdf_oh_get_key(file, dictionary, key)
                                                   : qpdf_oh_new_null(file);
}

std::vector<qpdf_oh> itemsOf(qpdf_data file, qpdf_oh array)
{
    std::vector<qpdf_oh> items(qpdf_oh_is_array(file, array) ? qpdf_oh_get_array_n_items(file, array) : 0);
    for (int index = 0; qpdf_oh & item : items)
        item = qpdf_oh_get_array_item(file, array, index++);
    return items;
}

std::vector<std::string> keysOf(qpdf_data file, qpdf_oh dictionary)
{
    // Copied before anyone looks at the values, because qpdf keeps only one iteration per file.
    std::vector<std::string> keys;
    if (qpdf_oh_is_dictionary(file, dictionary)) {
        qpdf_oh_begin_dict_key_iter(file, dictionary);
        while (qpdf_oh_dict_more_keys(file))
            keys.emplace_back(qpdf_oh_dict_next_key(file));
    }
    return keys;
}

QString textOf(qpdf_data file, qpdf_oh string)
{
    const char* bytes = nullptr;
    size_t length = 0;
    return qpdf_oh_get_value_as_utf8(file, string, &bytes, &length)
               ? QString::fromUtf8(bytes, qsizetype(length))
               : QString();
}

/// A page's own value for `key`, or else that of its nearest ancestor.
qpdf_oh inherited(qpdf_data file, qpdf_oh node, const char* key)
{
    // The node itself comes first, so a page's own value wins. The limit ends a loop of /Parent
    // entries.
    for (int level = 0; level < deepestNesting && qpdf_oh_is_dictionary(file, node); ++level) {
        if (qpdf_oh_has_key(file, node, key))
            return qpdf_oh_get_key(file, node, key);
        node = qpdf_oh_get_key(file, node, "/Parent");
    }
    return qpdf_oh_new_null(file);
}

QRectF boxOf(qpdf_data file, qpdf_oh page, const char* key, const QRectF& fallback)
{
    const qpdf_oh corners = inherited(file, page, key);
    if (!qpdf_oh_is_array(file, corners) || qpdf_oh_get_array_n_items(file, corners) != 4)
        return fallback;
    const auto at = [&](int index) {
        return qpdf_oh_get_numeric_value(file, qpdf_oh_get_array_item(file, corners, index));
    };
    // The file may name any two opposite corners, in either order.
    const QRectF box = QRectF(QPointF(at(0), at(1)), QPointF(at(2), at(3))).normalized();
    return box.isEmpty() ? fallback : box;
}

struct Drawing
{
    QTransform placement; ///< of what the file puts at a point; there, y grows upward
    double height = 0;
};

Drawing drawingOf(qpdf_data file, qpdf_oh page)
{
    const QRectF media = boxOf(file, page, "/MediaBox", letterPaper);
    const QRectF visible = boxOf(file, page, "/CropBox", media) & media;
    int degrees = 0;
    qpdf_oh_get_value_as_int(file, inherited(file, page, "/Rotate"), &degrees);

    // Flips y first, then turns clockwise by whole quarters: 450 becomes 450 / 90 % 4 * 90 = 90.
    const QTransform turn = QTransform::fromScale(1, -1) * QTransform().rotate(degrees / 90 % 4 * 90);
    const QRectF shown = turn.mapRect(visible);
    // Moves the top left corner of what is shown to the origin. On an unturned page of 612 by 792,
    // the file's (72, 720) flips to (72, -720) and ends at (72, 72).
    return {turn * QTransform::fromTranslate(-shown.x(), -shown.y()), shown.height()};
}

// Flattens the outline into a list in reading order, where only the depth tells parents from
// children. Page numbers and names are gathered first, since destinations refer to them. An object
// serves for one `read()`, as what it has seen stays marked.
class OutlineReader
{
public:
    explicit OutlineReader(qpdf_data file) : m_file(file), m_root(qpdf_get_root(file)) {}

    std::vector<PdfOutlineEntry> read()
    {
        const qpdf_oh outline = entryOf(m_file, m_root, "/Outlines");
        // Leaves before the loop below, which makes qpdf go through all pages.
        if (qpdf_oh_is_null(m_file, entryOf(m_file, outline, "/First")))
            return {};
        for (int page = 0, count = qpdf_get_num_pages(m_file); page < count; ++page)
            m_pages.insert(qpdf_oh_get_object_id(m_file, qpdf_get_page_n(m_file, page)), page);
        readNames(entryOf(m_file, entryOf(m_file, m_root, "/Names"), "/Dests"), deepestNesting);
        // A loop or too many entries give an empty outline, not the part read until then.
        return readChildren(outline, 0) ? m_entries : std::vector<PdfOutlineEntry>();
    }

private:
    /// False for an object that has come up before, as in a loop.
    bool isNew(qpdf_oh node)
    {
        // Direct objects all have the id 0, so they can't be told apart and count as new.
        const int id = qpdf_oh_get_object_id(m_file, node);
        const bool wasSeen = id != 0 && m_seen.contains(id);
        m_seen.insert(id);
        return !wasSeen;
    }

    void readNames(qpdf_oh node, int levelsLeft)
    {
        if (levelsLeft == 0 || !isNew(node))
            return;
        const auto pairs = itemsOf(m_file, entryOf(m_file, node, "/Names"));
        // Names and their destinations alternate in one array. Of five items, the last has no
        // partner and is passed over.
        for (size_t index = 0; index + 1 < pairs.size(); index += 2)
            m_names.insert(textOf(m_file, pairs[index]), pairs[index + 1]);
        for (const qpdf_oh child : itemsOf(m_file, entryOf(m_file, node, "/Kids")))
            readNames(child, levelsLeft - 1);
    }

    bool readChildren(qpdf_oh parent, int depth)
    {
        // Siblings are walked in a loop and only children by recursion, so a long chapter list
        // doesn't deepen the stack.
        for (qpdf_oh entry = entryOf(m_file, parent, "/First"); qpdf_oh_is_dictionary(m_file, entry);
             entry = entryOf(m_file, entry, "/Next")) {
            if (!isNew(entry) || m_entries.size() == mostEntries)
                return false;
            m_entries.push_back({textOf(m_file, entryOf(m_file, entry, "/Title")), depth});
            // Has to come before the children are read: their entries may make the vector grow,
            // and the reference would dangle.
            readDestination(entry, m_entries.back());
            if (depth < deepestLevel && !readChildren(entry, depth + 1))
                return false;
        }
        return true;
    }

    // Follows /Dest, or else a /GoTo action, through names and dictionaries to an array that
    // starts with the page. If there is no such array, `read` stays as it was.
    void readDestination(qpdf_oh entry, PdfOutlineEntry& read) const
    {
        qpdf_oh target = entryOf(m_file, entry, "/Dest");
        const qpdf_oh action = entryOf(m_file, entry, "/A");
        if (qpdf_oh_is_null(m_file, target)
            && qpdf_oh_is_name_and_equals(m_file, entryOf(m_file, action, "/S"), "/GoTo"))
            target = entryOf(m_file, action, "/D");
        // qpdf gives names with their slash, which the keys of `m_names` don't have.
        if (qpdf_oh_is_name(m_file, target))
            target = named(QString::fromUtf8(qpdf_oh_get_name(m_file, target)).mid(1));
        else if (qpdf_oh_is_string(m_file, target))
            target = named(textOf(m_file, target));
        if (qpdf_oh_is_dictionary(m_file, target))
            target = entryOf(m_file, target, "/D");

        const auto items = itemsOf(m_file, target);
        // The page is either a plain index, taken as it is, or a page object, which is looked up
        // by its id and gives -1 if unknown.
        if (!items.empty() && !qpdf_oh_get_value_as_int(m_file, items[0], &read.page))
            read.page = m_pages.value(qpdf_oh_get_object_id(m_file, items[0]), -1);
        // Only /XYZ has a left and a top at these places. With other kinds, the entry keeps its
        // page but gets no target.
        if (read.page < 0 || read.page >= m_pages.size() || items.size() < 4
            || !qpdf_oh_is_name_and_equals(m_file, items[1], "/XYZ"))
            return;
        const QPointF place(qpdf_oh_get_numeric_value(m_file, items[2]),
                            qpdf_oh_get_numeric_value(m_file, items[3]));
        read.target = drawingOf(m_file, qpdf_get_page_n(m_file, read.page)).placement.map(place);
    }

    /// Older files keep their names in a dictionary, and not in a tree.
    qpdf_oh named(const QString& name) const
    {
        // The tree wins if both have the name. If neither has it, the result is null, which leads
        // to no page.
        return m_names.contains(name)
                   ? m_names[name]
                   : entryOf(m_file, entryOf(m_file, m_root, "/Dests"), qUtf8Printable('/' + name));
    }

    const qpdf_data m_file;
    const qpdf_oh m_root;
    // From object id to index, from 0.
    QHash<int, int> m_pages;
    QHash<QString, qpdf_oh> m_names;
    // Shared by the name tree and the outline.
    QSet<int> m_seen;
    std::vector<PdfOutlineEntry> m_entries;
};

/// By the counts of the page tree: qpdf's own list of pages would have it read most of a large file.
qpdf_oh findPage(qpdf_data file, int page)
{
    qpdf_oh node = entryOf(file, qpdf_get_root(file), "/Pages");
    for (int level = 0; level < deepestNesting; ++level) {
        const auto children = itemsOf(file, entryOf(file, node, "/Kids"));
        const auto holder = std::ranges::find_if(children, [&](qpdf_oh child) {
            // A page has no /Count and stands for itself. With counts of 10 and 5, page 12 passes
            // the first child, becomes 2, and is sought as page 2 within the second.
            int count = 1;
            qpdf_oh_get_value_as_int(file, entryOf(file, child, "/Count"), &count);
            if (page < count)
                return true;
            // A negative count in a damaged file must not raise the index.
            page -= std::max(count, 0);
            return false;
        });
        if (holder == children.end())
            break;
        // Once this is a page, it has no /Kids, and the next round ends the search.
        node = *holder;
    }
    return node;
}

} // namespace

PdfStructure::PdfStructure(QByteArrayView file) : m_file(openQuietly())
{
    // Warnings alone leave the file readable. qpdf reads from `file` later on too, so its bytes
    // must outlive this.
    m_isReadable = !(qpdf_read_memory(m_file, "title", file.data(), file.size(), nullptr) & QPDF_ERRORS);
}

PdfStructure::~PdfStructure()
{
    close(m_file);
}

std::vector<PdfOutlineEntry> PdfStructure::outline()
{
    return m_isReadable ? OutlineReader(m_file).read() : std::vector<PdfOutlineEntry>();
}

bool PdfStructure::hasFormFields()
{
    if (!m_isReadable)
        return false;
    const qpdf_oh form = entryOf(m_file, qpdf_get_root(m_file), "/AcroForm");
    // A form without fields counts as none.
    return !itemsOf(m_file, entryOf(m_file, form, "/Fields")).empty();
}

bool PdfStructure::hasBitmapFonts(int page)
{
    if (!m_isReadable)
        return false;
    const qpdf_oh resources = inherited(m_file, findPage(m_file, page), "/Resources");
    const qpdf_oh fonts = entryOf(m_file, resources, "/Font");
    // Looks only at the fonts in the page's own resources, not at those of drawings within it.
    const bool isFound = std::ranges::any_of(keysOf(m_file, fonts), [&](const std::string& key) {
        const qpdf_oh font = entryOf(m_file, fonts, key.c_str());
        return qpdf_oh_is_name_and_equals(m_file, entryOf(m_file, font, "/Subtype"), "/Type3");
    });
    // Keeps handles from piling up page after page. All those above are invalid from here on.
    qpdf_oh_release_all(m_file);
    return isFound;
}

QTransform PdfStructure::placement(int page)
{
    if (!m_isReadable)
        return {};
    const auto [placement, height] = drawingOf(m_file, findPage(m_file, page));
    qpdf_oh_release_all(m_file);
    // Undoes the flip in points that count from the top, using the height as shown: 612 for a page
    // of 612 by 792 that is turned by 90 degrees. The result is in the file's own coordinates,
    // which `placement` expects.
    const QTransform toFile(1, 0, 0, -1, 0, height);
    return toFile * placement;
}

QByteArray PdfStructure::withDots(int page, int count)
{
    if (!m_isReadable)
        return {};
    const qpdf_oh original = findPage(m_file, page);
    // Must precede the removal of /Parent, as the values can't be inherited afterwards. It changes
    // the page in `m_file` too, but later calls still find it, since `findPage` only goes down
    // through /Kids.
    for (const char* key : {"/Resources", "/MediaBox", "/CropBox", "/Rotate"})
        qpdf_oh_replace_key(m_file, original, key, inherited(m_file, original, key));
    for (const char* key : {"/Parent", "/Annots", "/B"}) // which lead to other pages
        qpdf_oh_remove_key(m_file, original, key);

    // Handles of `m_file` mean nothing in this second file, so the page crosses over as a foreign
    // object.
    const qpdf_data copy = openQuietly();
    qpdf_empty_pdf(copy);
    // To add the page itself would have qpdf read all others first.
    const qpdf_oh added = qpdf_oh_copy_foreign_object(copy, m_file, original);
    qpdf_add_page(copy, copy, added, QPDF_TRUE);
    const qpdf_oh resources = entryOf(copy, added, "/Resources");
    const qpdf_oh drawings = entryOf(copy, resources, "/XObject");
    for (const std::string& key : keysOf(copy, drawings)) {
        const qpdf_oh properties = qpdf_oh_get_dict(copy, entryOf(copy, drawings, key.c_str()));
        if (qpdf_oh_is_name_and_equals(copy, entryOf(copy, properties, "/Subtype"), "/Image"))
            qpdf_oh_remove_key(copy, drawings, key.c_str()); // which may take much memory, and has no text
    }
    if (!qpdf_oh_is_dictionary(copy, entryOf(copy, resources, "/Font")))
        qpdf_oh_replace_key(copy, resources, "/Font", qpdf_oh_new_dictionary(copy));
    qpdf_oh_replace_key(copy, entryOf(copy, resources, "/Font"), "/Dots",
                        qpdf_oh_parse(copy, "<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>"));
    // Far below the origin, to stay out of the page's visible area. A count of 3 writes "(...)".
    const QByteArray dots = "BT /Dots 10 Tf 1 0 0 1 0 -1000 Tm (" + QByteArray(count, '.') + ") Tj ET";
    const qpdf_oh stream = qpdf_oh_new_stream(copy);
    qpdf_oh_replace_stream_data(copy, stream, reinterpret_cast<const uchar*>(dots.constData()), dots.size(),
                                qpdf_oh_new_null(copy), qpdf_oh_new_null(copy));
    // /Contents may be one stream or an array of them. The dots go last so that their text follows
    // the page's.
    const qpdf_oh contents = qpdf_oh_wrap_in_array(copy, entryOf(copy, added, "/Contents"));
    qpdf_oh_append_item(copy, contents, stream);
    qpdf_oh_replace_key(copy, added, "/Contents", contents);

    qpdf_init_write_memory(copy);
    qpdf_set_stream_data_mode(copy, qpdf_s_preserve);
    qpdf_write(copy);
    // Copies the bytes, since the buffer belongs to `copy`, which is closed next.
    const QByteArray written(reinterpret_cast<const char*>(qpdf_get_buffer(copy)),
                             qsizetype(qpdf_get_buffer_length(copy)));
    close(copy);
    qpdf_oh_release_all(m_file);
    return written;
}

} // namespace formats

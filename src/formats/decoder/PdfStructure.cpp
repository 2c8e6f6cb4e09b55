#include "formats/decoder/PdfStructure.h"

// qpdf's C++ headers don't compile as C++20 in this version.
#include <qpdf/qpdf-c.h>

namespace formats {
namespace {

constexpr int mostEntries = 100'000;
constexpr int deepestNesting = 100;
constexpr QRectF letterPaper(0, 0, 612, 792);

/// Any loop exhausts one limit or the other.
bool fitsLimits(qpdf_data file, qpdf_oh parent, int levelsLeft, int& entriesLeft)
{
    for (qpdf_oh entry = qpdf_oh_get_key(file, parent, "/First"); !qpdf_oh_is_null(file, entry);
         entry = qpdf_oh_get_key(file, entry, "/Next")) {
        if (!qpdf_oh_is_dictionary(file, entry) || levelsLeft == 0 || --entriesLeft < 0
            || !fitsLimits(file, entry, levelsLeft - 1, entriesLeft))
            return false;
    }
    return true;
}

/// A page's own value for `key`, or else that of its nearest ancestor.
qpdf_oh inherited(qpdf_data file, qpdf_oh node, const char* key)
{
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
    const QRectF box = QRectF(QPointF(at(0), at(1)), QPointF(at(2), at(3))).normalized();
    return box.isEmpty() ? fallback : box;
}

/// `box` is in the file's coordinates, in which y grows upward.
QTransform placementOf(const QRectF& box, int degrees)
{
    const QTransform turn = QTransform::fromScale(1, -1) * QTransform().rotate(degrees);
    const QRectF shown = turn.mapRect(box);
    const QTransform backToFile(1, 0, 0, -1, 0, shown.height());
    return backToFile * turn * QTransform::fromTranslate(-shown.x(), -shown.y());
}

} // namespace

PdfStructure::PdfStructure(QByteArrayView file) : m_file(qpdf_init())
{
    qpdf_silence_errors(m_file);
    qpdf_set_suppress_warnings(m_file, QPDF_TRUE);
    m_isReadable = !(qpdf_read_memory(m_file, "title", file.data(), file.size(), nullptr) & QPDF_ERRORS);
}

PdfStructure::~PdfStructure()
{
    qpdf_get_error(m_file); // one that nobody took would be printed
    qpdf_cleanup(&m_file);
}

bool PdfStructure::hasSoundOutline()
{
    if (!m_isReadable)
        return false;
    const qpdf_oh outline = qpdf_oh_get_key(m_file, qpdf_get_root(m_file), "/Outlines");
    int entriesLeft = mostEntries;
    return qpdf_oh_is_dictionary(m_file, outline) && fitsLimits(m_file, outline, deepestNesting, entriesLeft)
           && !qpdf_has_error(m_file);
}

QTransform PdfStructure::placement(int page)
{
    if (!m_isReadable || page >= qpdf_get_num_pages(m_file))
        return {};
    const qpdf_oh node = qpdf_get_page_n(m_file, size_t(page));
    const QRectF media = boxOf(m_file, node, "/MediaBox", letterPaper);
    const QRectF visible = boxOf(m_file, node, "/CropBox", media) & media;
    int degrees = 0;
    qpdf_oh_get_value_as_int(m_file, inherited(m_file, node, "/Rotate"), &degrees);
    qpdf_oh_release_all(m_file);
    return placementOf(visible, degrees / 90 % 4 * 90);
}

} // namespace formats

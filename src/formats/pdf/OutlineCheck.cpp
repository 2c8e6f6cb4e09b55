#include "formats/pdf/OutlineCheck.h"

#include <QFile>
#include <QScopeGuard>

// qpdf's C++ headers don't compile as C++20 in this version.
#include <qpdf/qpdf-c.h>

namespace formats {
namespace {

constexpr int mostEntries = 100'000;
constexpr int deepestNesting = 100;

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

} // namespace

bool hasSoundOutline(const QString& filePath)
{
    qpdf_data file = qpdf_init();
    const auto close = qScopeGuard([&] {
        qpdf_get_error(file); // one that nobody took would be printed
        qpdf_cleanup(&file);
    });
    qpdf_silence_errors(file);
    qpdf_set_suppress_warnings(file, QPDF_TRUE);
    const QByteArray name = QFile::encodeName(filePath);
    if (qpdf_read(file, name.constData(), nullptr) & QPDF_ERRORS)
        return false;

    const qpdf_oh outline = qpdf_oh_get_key(file, qpdf_get_root(file), "/Outlines");
    int entriesLeft = mostEntries;
    return qpdf_oh_is_dictionary(file, outline) && fitsLimits(file, outline, deepestNesting, entriesLeft)
           && !qpdf_has_error(file);
}

} // namespace formats

#pragma once

#include "formats/FormatError.h"
#include "formats/Metadata.h"
#include "formats/Navigation.h"
#include "formats/Passage.h"
#include "formats/SectionText.h"

#include <QImage>

#include <memory>

class QFileInfo;

namespace formats {

/// An open title, whatever its format. Shared by all who read it; every member may be called from any
/// thread. Those that read the file take time, and belong off the main thread. Those that need
/// a decoder (covers, formulas in TeX, and all of a PDF) throw DecoderUnavailable.
class Publication
{
public:
    enum class Format { Pdf, Epub };

    /// Tells the format by the file's content. What is slow to work out may be kept at `cachePath` for the
    /// next time. Throws FormatError.
    static std::shared_ptr<Publication> open(const QString& filePath, const QString& cachePath = {});
    virtual ~Publication() = default;

    virtual Format format() const = 0;
    virtual const Metadata& metadata() const = 0;
    /// The number of spine items or pages; at least 1.
    virtual int sectionCount() const = 0;

    /// When it was published, in any form. In a PDF, only the text tells.
    virtual QString readDate() const { return metadata().date; }
    /// Shrunk to fit `bounds`; null when the title has none.
    virtual QImage readCover(QSize bounds) const = 0;
    virtual Navigation readNavigation() const = 0;
    /// Empty for a section that is missing or unreadable.
    virtual SectionContent readSection(int index) const = 0;
    /// To be called before this many threads read all sections, which is the quickest way.
    virtual int prepareForManyThreads() const { return 1; }
    /// The same, as it is read out.
    virtual SectionText readText(int index) const = 0;
    /// The same, with all that the page may show besides.
    virtual SectionText readTextForAnchoring(int index) const { return readText(index); }
};

/// For a title that doesn't name itself. Names from the web have underscores for spaces.
QString titleFromFileName(const QFileInfo& file);

} // namespace formats

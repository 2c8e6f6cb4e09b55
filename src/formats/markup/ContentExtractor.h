#pragma once

#include "formats/PassageBuilder.h"
#include "formats/markup/ChapterWalker.h"

namespace formats {

/// Gathers a chapter's passages and figures. A figure is a picture of the archive that the markup calls
/// one, or that stands beside or before a caption.
class ContentExtractor final : ChapterWalker
{
public:
    static SectionContent extract(xml::Node root, const QString& path, int spineIndex);

private:
    struct FigureFrame
    {
        xml::Node element;
        QString captionTitle;
        QString captionBody;
    };

    ContentExtractor(QString path, int spineIndex);

    void enter(xml::Node element) override;
    void leave(xml::Node element) override;
    void visitText(const char* utf8) override;
    void openSigns(const QString& signs) override { m_passages.open(signs); }
    void closeSigns(const QString& signs) override { m_passages.close(signs); }
    bool movesNote() override;
    bool looksInside(xml::Node element) const override;

    void openFrame(xml::Node element);
    static FigureFrame frameWith(xml::Node element, xml::Node caption);
    void addFigure(xml::Node image);

    const QString m_path;
    PassageBuilder m_passages;
    std::vector<FigureFrame> m_frames;
    std::vector<Figure> m_figures;
};

} // namespace formats

#pragma once

#include "formats/Chapter.h"
#include "formats/markup/ChapterWalker.h"

namespace formats {

/// Finds a chapter's anchors. Each is placed at the next thing that a reader can see, or rather at the
/// outermost element that begins with it, so anchors with nothing visible between them coincide.
class AnchorFinder final : ChapterWalker
{
public:
    static ChapterAnchors find(xml::Node root, int spineIndex);

private:
    using ChapterWalker::ChapterWalker;

    void enter(xml::Node element) override;
    void leave(xml::Node element) override;
    void visitText(const char* utf8) override;

    static QString pageLabelOf(xml::Node pageBreak);
    void addIdsOf(xml::Node element);
    void reachContent(qsizetype weight);
    void placeWaitingAnchors(const Cfi& location);
    void splitIntoPages(const QString& text);

    ChapterAnchors m_anchors;
    QStringList m_waitingIds;
    QStringList m_waitingLabels;
    Cfi m_firstWaiting;
    qsizetype m_stepsWithContent = 0; ///< how many of the open elements have shown something
    qsizetype m_bytesOnPage = 0;
    bool m_hasContent = false;
    bool m_hasHeading = false;
};

} // namespace formats

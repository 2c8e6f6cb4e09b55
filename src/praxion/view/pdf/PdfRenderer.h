#pragma once

#include "platform/Timer.h"
#include "praxion/view/Renderer.h"
#include "praxion/view/pdf/PdfPageView.h"

class PdfCanvas;
class PdfPointer;

/// Shows a PDF on Qt Pdf. `PdfCanvas` draws and scrolls, and `PdfPointer` takes the mouse; this class
/// makes the moves and describes the result. Owned by the reader view.
class PdfRenderer : public Renderer
{
    Q_OBJECT

public:
    /// `source` has at least one page.
    PdfRenderer(std::shared_ptr<PdfSource> source, const QString& title);

    /// For the place that `unreportedPlace` waits for, while a title closes. Tests change it.
    static inline std::chrono::milliseconds longestLookup = 1s;

    Traits traits() const override
    {
        return {.canFacePages = true, .canScrollContinuously = true, .selectsAcrossSections = true};
    }
    void apply(const ReaderSettings& settings) override;
    double scale() const override;
    double middle() const override;
    void go(const formats::Cfi& place, int ticket) override;
    void resume(const formats::Cfi& place, double middle, int ticket) override;
    void turnPage(Direction direction, int ticket) override;
    void setHighlights(const QList<DrawnHighlight>& highlights) override;
    void setQuestionAnchors(const QList<QuestionAnchor>& anchors) override;
    void setSearchTerms(const QString& terms) override;
    void setSpokenText(const std::optional<SpokenText>& text) override;
    Job<std::optional<formats::Cfi>> firstLineInSight() override;
    void clearSelection() override;
    void copySelection() override;
    void setCaret(const Caret& caret) override;
    void reveal(const formats::Cfi& place) override;
    Job<TextSelection> describe(formats::CfiRange range) override;
    Job<Writing> writingAt(formats::CaretPlace caret) override;
    Job<std::optional<formats::CaretPlace>> stepByLine(formats::CaretPlace caret, Direction direction,
                                                       bool toEdge) override;
    Job<std::optional<formats::CfiRange>> allBeside(int page) override;
    std::optional<int> sectionBeside(int section, Direction direction) const override;
    Job<std::optional<int>> sectionWith(LandmarkKind kind, int section, Direction direction) override;
    Job<QList<PageLink>> linksOn(int section) override;
    QString noticeOn(int section) const override;
    Job<> followLink(int section, QString address) override;
    void scrollTo(double y) override;
    std::optional<formats::Cfi>
    unreportedPlace(const std::function<void(const formats::Cfi&)>& tellLate) override;
    void setScrollHeight(double height) override;
    Job<QList<PrintSource>> printSources(formats::Cfi start, std::optional<formats::Cfi> end,
                                         QPageLayout paper) override;

private:
    int lastPage() const { return int(m_source->pageSizes().size()) - 1; }
    std::optional<int> adjacentPage(Direction direction) const;
    enum class Edge { Top, Bottom };
    enum class Sideways { AsNeeded, Never };
    void begin(const formats::Cfi& place, int ticket, Edge edge, Sideways sideways = Sideways::AsNeeded);
    Job<> moveTo(formats::Cfi place, int ticket, Edge edge, Sideways sideways);
    Job<> awaitDrawing(int page, formats::Cfi place);
    Job<formats::Cfi> placeInSight();
    Job<> reportPlaceInSight();
    void endScrolling();
    Job<> scrollIntoSight(formats::Cfi place);
    Job<> measureNotes();
    Job<> lookForSpokenWord(formats::Cfi word);
    void describeViewport();
    void describeContent();

    const std::shared_ptr<PdfSource> m_source;
    PdfCanvas* const m_canvas;
    PdfPointer* const m_pointer;
    PdfMarks m_marks;
    QList<QuestionAnchor> m_questionAnchors;
    bool m_isContinuous = false;
    LatestJob<> m_move;
    /// It is still being drawn, and the page before it stays in sight.
    std::optional<int> m_pageAhead;
    LatestJob<> m_revealing;
    Timer m_scrollRest;
    LatestJob<> m_reportingPlace;

    /// How far down each of its pages the mark of a note begins, in points, by the mark's start.
    std::map<std::pair<formats::Cfi, int>, double> m_noteDepths;
    LatestJob<> m_measuring;
    bool m_hasLookedForLinks = false;
    LatestJob<> m_looking;
};

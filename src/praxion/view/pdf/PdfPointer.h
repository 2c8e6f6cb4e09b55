#pragma once

#include "formats/decoder/Protocol.h"
#include "platform/Published.h"
#include "platform/Timer.h"
#include "praxion/view/Renderer.h"

class PdfCanvas;
class PdfSource;
class QMouseEvent;

/// The mouse on a PDF's pages: a drag selects text, a double click a word, a triple click a paragraph, and a
/// click goes to the highlight or link beneath it. Select All takes the current page. Owned by the renderer,
/// through whose signals it reports.
class PdfPointer : public QObject
{
    Q_OBJECT

public:
    PdfPointer(std::shared_ptr<PdfSource> source, PdfCanvas* canvas, Renderer* renderer);

    void clearSelection();
    Job<TextSelection> describe(formats::CfiRange range);
    Job<> follow(formats::PdfLink link);

    /// What is selected, also while it is being dragged.
    Published<std::optional<formats::CfiRange>> selection;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    struct PagePoint
    {
        int page = 0;
        QPointF point;
    };

    void press(QPoint position);
    void move(const QMouseEvent& event);
    void dragTo(QPoint position);
    void release(QPoint position);
    void click(QPoint position);
    void showCursor(QPoint position);
    std::optional<PagePoint> pagePointAt(QPoint position) const;

    Job<> followDrag();
    using Chooser = std::optional<formats::CfiRange>(PdfSource&, int page, QPointF point);
    Job<> reportTextAt(PagePoint at);
    Job<> selectAt(PagePoint at, Chooser* choose);
    Job<> selectPage(int page);
    Job<> report(bool isByPointer);

    const std::shared_ptr<PdfSource> m_source;
    PdfCanvas* const m_canvas;
    Renderer* const m_renderer;

    std::optional<PagePoint> m_dragStart;
    QPoint m_pressPosition;
    bool m_isDragging = false;
    std::optional<formats::Cfi> m_dragOrigin; ///< the place at `m_dragStart`, once it is known
    Timer m_dragScroll;
    Timer m_awaitingThirdClick;

    /// The latest point of the drag, until the text beneath it has been looked up.
    std::optional<PagePoint> m_dragEnd;
    LatestJob<> m_selecting;
    bool m_isReported = false;
};

#pragma once

#include "platform/Published.h"
#include "praxion/view/Renderer.h"

class PdfCanvas;
class PdfSource;
class QMouseEvent;

/// The mouse on a PDF's pages: a drag selects text, a double click a word, and a click goes to the
/// highlight or link beneath it. Select All takes the current page. Owned by the renderer, through
/// whose signals it reports.
class PdfPointer : public QObject
{
    Q_OBJECT

public:
    PdfPointer(std::shared_ptr<PdfSource> source, PdfCanvas* canvas, Renderer* renderer);

    void clearSelection();
    Job<TextSelection> describe(formats::CfiRange range);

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
    void release(QPoint position);
    void click(QPoint position);
    void showCursor(QPoint position);
    std::optional<PagePoint> pagePointAt(QPoint position) const;

    Job<> followDrag();
    Job<> selectWord(PagePoint at);
    Job<> selectPage(int page);
    Job<> report(bool isByPointer);

    const std::shared_ptr<PdfSource> m_source;
    PdfCanvas* const m_canvas;
    Renderer* const m_renderer;

    std::optional<PagePoint> m_dragStart;
    QPoint m_pressPosition;
    bool m_isDragging = false;

    /// The latest point of the drag, until the text beneath it has been looked up.
    std::optional<PagePoint> m_dragEnd;
    Job<> m_selecting;
    bool m_isReported = false;
};

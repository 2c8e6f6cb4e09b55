#pragma once

#include "formats/decoder/Protocol.h"
#include "platform/Published.h"
#include "platform/Timer.h"
#include "praxion/view/Renderer.h"

class PdfCanvas;
class PdfSource;
class QMouseEvent;

/// The mouse on a PDF's pages: a drag selects text, a double click a word, a triple click a paragraph, either
/// of them more if it is dragged on, and a click goes to the highlight or link beneath it. With Shift, a
/// click or a key that moves a caret takes the selection's end along. Select All takes the page that is being
/// read, or both of a spread. Owned by the renderer, through whose signals it reports.
class PdfPointer : public QObject
{
    Q_OBJECT

public:
    PdfPointer(std::shared_ptr<PdfSource> source, PdfCanvas* canvas, Renderer* renderer);

    void clearSelection();
    /// Also what has yet to be looked up.
    void copySelection();
    Job<TextSelection> describe(formats::CfiRange range);
    /// What Select All takes in with `page`.
    Job<std::optional<formats::CfiRange>> allBeside(int page) const;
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

    void press(const QMouseEvent& event);
    void move(const QMouseEvent& event);
    void dragTo(QPoint position);
    void release(QPoint position);
    void click(QPoint position);
    void showCursor(QPoint position);
    std::optional<PagePoint> pagePointAt(QPoint position) const;

    /// From where a selection began to its other end, which may lie before it.
    using Ends = std::pair<formats::CaretPlace, formats::CaretPlace>;
    /// Looks up in the text what a gesture or key selects.
    using Choice = std::function<std::optional<Ends>(PdfSource&)>;
    Choice upTo(PagePoint end) const;
    /// The word or paragraph there.
    using UnitAt = std::optional<Ends>(int page, QPointF point, PdfSource& source);
    /// For a drag that goes on with a double or triple click.
    void chooseUnit(UnitAt* unit, PagePoint at);

    Job<> beginDrag();
    Job<> reportTextAt(PagePoint at);
    bool takeKey(const QKeyEvent& key);
    /// Moves the end that was selected last.
    void extend(std::function<formats::CaretPlace(PdfSource&, const Ends&)> move, bool isByPointer);
    void choose(Choice choice, bool isByPointer);
    Job<> followChoice();
    struct Found
    {
        std::optional<Ends> ends;
        std::optional<formats::CfiRange> range; ///< if there is anything between them
        bool isBackward = false;
    };
    Task<Found> lookUp(Choice choice) const;
    Job<> showEnd(formats::CaretPlace end);
    Job<> report();
    Job<> copy(Choice choice);

    const std::shared_ptr<PdfSource> m_source;
    PdfCanvas* const m_canvas;
    Renderer* const m_renderer;

    std::optional<PagePoint> m_dragStart;
    UnitAt* m_dragUnit = nullptr; ///< if the drag takes in whole ones
    QPoint m_pressPosition;
    bool m_isDragging = false;
    LatestJob<> m_beginning;
    Timer m_dragScroll;
    Timer m_awaitingThirdClick;

    Choice m_choice;            ///< of the latest click, gesture or key, until the selection goes
    bool m_isChoiceNew = false; ///< and yet to be looked up
    bool m_isByPointer = false;
    bool m_isBackward = false;
    Timer m_keysRest;
    LatestJob<> m_selecting;
    LatestJob<> m_tapping;
    LatestJob<> m_copying;
    bool m_isReported = false;
};

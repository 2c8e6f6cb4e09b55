#pragma once

#include "praxion/view/Renderer.h"
#include "praxion/view/pdf/PdfSource.h"

#include <QLabel>

#include <stop_token>

/// All that is drawn over a PDF's pages.
struct PdfMarks
{
    QList<DrawnHighlight> highlights;
    QString searchTerms;
    QColor searchColor;
    std::optional<SpokenText> spoken;
    std::optional<formats::CfiRange> selection;
    Caret caret;
    bool showsNoteIcons = true;
};

/// One page of a PDF that is in sight or next to it. It has its picture and its marks made on a worker
/// thread, and shows the old ones meanwhile. A label, so that a screen reader gets the page's text.
/// Owned by the canvas.
class PdfPageView : public QLabel
{
    Q_OBJECT

public:
    struct HighlightHit
    {
        LXHighlightToken token;
        QRect rect;
        bool onNoteIcon = false;
    };

    PdfPageView(std::shared_ptr<PdfSource> source, int page, QWidget* parent);
    ~PdfPageView() override;

    /// Has the picture made for the present size, unless it is at hand.
    void draw();
    void setMarks(const PdfMarks& marks);

    /// Ends once there is something to show.
    Job<> drawn() const { return m_drawn.job(); }
    /// What stands in for a page that could not be drawn.
    QString notice() const { return m_drawnPixels.isValid() && m_picture.isNull() ? text() : QString(); }

    std::optional<HighlightHit> highlightAt(QPoint point) const;
    std::optional<PdfLink> linkAt(QPoint point) const;

    QPointF toPoints(QPointF pixel) const;
    QRect toPixels(const QRectF& points) const;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    struct PlacedHighlight
    {
        DrawnHighlight highlight;
        QList<QRectF> boxes;
        QRectF lastRow; ///< with a note only: the whole line that it ends on
    };

    struct PlacedMarks
    {
        QList<PlacedHighlight> highlights;
        QList<QRectF> searchTerms;
        QList<QRectF> spokenSentence;
        QList<QRectF> spokenWord;
        QList<QRectF> selection;
        QRectF caret;
    };

    static PlacedMarks place(PdfSource& source, int page, const PdfMarks& marks);
    Job<> keepPictureCurrent();
    Job<> readText();
    Job<> keepMarksCurrent();
    QRectF areaOfPicture(const QPainter& painter) const;
    QSize wantedPixels() const;
    QRect bandOf(const QRectF& box) const;
    std::optional<QRect> noteIconOf(const PlacedHighlight& placed) const;
    void paintMarks(QPainter& painter) const;

    const std::shared_ptr<PdfSource> m_source;
    const int m_page;

    /// Spares the worker the pages that were scrolled past before their turn came.
    std::stop_source m_gone;

    QImage m_picture;
    QSize m_drawnPixels;
    Deferred<> m_drawn;
    LatestJob<> m_drawing;
    LatestJob<> m_reading;
    QList<PdfLink> m_links;

    PdfMarks m_marks;
    PlacedMarks m_placed;
    bool m_marksAreStale = false;
    LatestJob<> m_placing;
};

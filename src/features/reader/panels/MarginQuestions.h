#pragma once

#include "core/DynamicColor.h"
#include "platform/Published.h"

#include <QPointer>
#include <QWidget>

/// A set of practice questions, as the margin shows it beside the text that it is about.
struct MarginQuestion
{
    enum class Kind { Summative, Formative };
    enum class Status { Incomplete, Complete, Incorrect, Correct };

    qint32 id = 0;
    /// Where that text ends, in the coordinates of the view's points of interest, and on which of their
    /// pages.
    double yLocationBottom = 0;
    qint32 pageIndex = 0;
    Kind kind = Kind::Summative;
    Status status = Status::Incomplete;
    int contentsCount = 1;
    /// Of its button.
    QString name = {};
    QString toolTip = {};

    /// The face of its button, as large as `box`: a disc, the icon of its kind and status, and a count.
    void paint(QPainter& painter, const QRect& box) const;

    bool operator==(const MarginQuestion&) const = default;
};

/// Of the buttons' stars, and of questions that wait for an answer.
inline constexpr auto marginStarColor = DynamicColor::opaque(0x425BA1, 0xB2BEE0);

/// The disc, with its shadow, that every button of the margin stands on.
void paintMarginDisc(QPainter& painter, const QRect& box);

/// Where the practice questions meet the margin: they say what there is to show, and the margin says what the
/// student does with it. Owned by the reader's host.
class MarginQuestions : public QObject
{
    Q_OBJECT

public:
    /// Each gets a button. Empty while the questions are switched off.
    Published<QList<MarginQuestion>> points;

    /// Makes the card beside a point's button, once the margin is expanded. The margin owns it, gives it its
    /// `heightForWidth` and deletes it with the point. The card keeps its own content current.
    std::function<QWidget*(qint32 id)> makeCard;

    /// Floats at the top of the expanded margin, which makes it its child; collapsed, a star stands for it.
    /// Its maker deletes it.
    Published<QPointer<QWidget>> helpCard;

    /// Set by the margin whenever it changes: the points whose buttons are in sight, from the top down.
    Published<QList<qint32>> visible;

    /// Asked before a screen reader is told that questions are in sight: true once for each chapter.
    std::function<bool()> claimAnnouncement = [] { return true; };

signals:
    void pressed(qint32 id);

    /// The navigation bar makes `card`, which offers the questions in sight, its child and finds room for it.
    /// Its maker shows, hides and deletes it.
    void nudgeMade(QWidget* card);
};

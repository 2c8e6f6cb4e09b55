/*
 * Shows how a deck's cards are marked as three counted tiles above a closing button, on a painted
 * background with drifting stars. The counts are taken once, in the constructor. The stars are not
 * widgets but entries in m_stars: moveStars changes their drift and asks for repaints, and
 * paintEvent draws them where boxOf puts them. Showing the view starts the movement and hiding it
 * cancels it.
 */
#include "features/study/review/ReviewSummaryView.h"

#include "core/Colors.h"
#include "features/study/flashcards/model/Proficiency.h"
#include "features/study/review/CardMenu.h"
#include "platform/Appearance.h"
#include "ui/buttons/BasicButton.h"
#include "ui/images/TintedImageView.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Animate.h"
#include "ui/support/FocusRing.h"
#include "ui/support/Fonts.h"
#include "ui/support/Icons.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"
#include "ui/views/BasicView.h"

#include <QBoxLayout>
#include <QPaintEvent>
#include <QPainter>
#include <QRandomGenerator>

namespace {

constexpr int starSize = 11;
constexpr int longestStep = 30;
constexpr auto firstDriftDelay = 1s;
constexpr auto driftDuration = 5s;
constexpr auto starColor = DynamicColor::opaque(0xFFE08A);
constexpr auto tileColor = DynamicColor::opaque(0x334A88);
constexpr int tileWidth = 152;
constexpr int tileIconSize = 32;

BasicLabel* whiteLabel(const QString& text, const QFont& font)
{
    auto* label = new BasicLabel(text, font, Colors::colorFFFFFF);
    label->setAlignment(Qt::AlignCenter);
    return label;
}

// The tile as a whole is one stop for the Tab key and for a screen reader. It carries the spoken
// sentence itself, and its icon, number and caption are hidden from accessibility so that they are
// not read as loose pieces.
QWidget* countTile(int count, const QString& caption, const QString& spoken, const QString& image,
                   DynamicColor tint)
{
    auto* tile = new BasicView;
    tile->setSurface({.background = tileColor, .cornerRadius = Metrics::panelRadius});
    tile->setFixedWidth(tileWidth);
    tile->setToolTip(spoken);
    tile->setFocusPolicy(Qt::TabFocus);
    FocusRing::of(tile).setColor(Colors::colorFFFFFF);
    setAccessibleRole(tile, QAccessible::StaticText, spoken);

    auto* column = new QVBoxLayout(tile);
    column->setContentsMargins(Spacing::small, Spacing::large, Spacing::small, Spacing::large);
    column->setSpacing(Spacing::small);
    for (QWidget* part : QWidgetList{new TintedImageView(image, tileIconSize, tint),
                                     whiteLabel(QLocale().toString(count), Fonts::semibold(30)),
                                     whiteLabel(caption, Fonts::system(15))}) {
        setAccessibilityHidden(part);
        column->addWidget(part, 0, Qt::AlignHCenter);
    }
    return tile;
}

} // namespace

ReviewSummaryView::ReviewSummaryView(const LXFlashcardDeckRecord& deck, QWidget* parent)
    : QWidget(parent), closeButton(makeEndingButton(tr("Close"), tr("Close flashcard review")))
{
    BasicLabel* title = whiteLabel(tr("Review Complete!"), Fonts::system(24));
    setAccessibleHeading(title);

    auto* column = new QVBoxLayout(this);
    column->setAlignment(Qt::AlignCenter);
    column->setSpacing(Spacing::small);
    column->addWidget(title);
    column->addWidget(whiteLabel(tr("Here’s a breakdown of how you did."), Fonts::light(15)));
    column->addSpacing(Spacing::large);
    column->addLayout(makeCounts(deck));
    column->addSpacing(Spacing::large);
    column->addWidget(closeButton, 0, Qt::AlignHCenter);

    // Homes are shares from 0 up to, but not including, 1, so the stars stay spread over the view
    // when it is resized.
    QRandomGenerator& random = *QRandomGenerator::global();
    for (Star& star : m_stars)
        star.home = {random.generateDouble(), random.generateDouble()};
}

// Splits the deck into three counts that add up to cardCount, taking it that a marked card has one
// record. A record of any level but iDontKnowIt counts as known. With 10 cards and 7 records, 2 of
// them iDontKnowIt, the tiles show 5, 2 and 3.
QHBoxLayout* ReviewSummaryView::makeCounts(const LXFlashcardDeckRecord& deck)
{
    const int marked = int(deck.latestProficiencies.size());
    const int dontKnow =
        int(std::ranges::count(deck.latestProficiencies, qint32(ProficiencyType::iDontKnowIt),
                               &LXFlashcardProficiencyRecord::level));
    const int know = marked - dontKnow;
    const int unmarked = deck.cardCount - marked;
    auto* row = new QHBoxLayout;
    row->setSpacing(Spacing::medium);
    row->addWidget(countTile(know, tr("I Know it"),
                             know == 1 ? tr("1 card you know") : tr("%1 cards you know").arg(know),
                             "green-selected", Colors::colorC1EBC3));
    row->addWidget(
        countTile(dontKnow, tr("I Don't Know it"),
                  dontKnow == 1 ? tr("1 card you don't know") : tr("%1 cards you don't know").arg(dontKnow),
                  "red-selected", Colors::colorFED7DA));
    row->addWidget(
        countTile(unmarked, tr("Not marked"),
                  unmarked == 1 ? tr("1 card you didn't mark") : tr("%1 cards you didn't mark").arg(unmarked),
                  "unmarked-circle", Colors::colorFFFFFF));
    return row;
}

// The home scales with the view while the drift stays in pixels. In a view of 800 by 600, a home
// of (0.5, 0.25) and a drift of (10, -4) put the box at (410, 146).
QRect ReviewSummaryView::boxOf(const Star& star) const
{
    const QPointF home(star.home.x() * width(), star.home.y() * height());
    return {(home + star.drift).toPoint(), QSize(starSize, starSize)};
}

// Runs until it is cancelled or finds reduced motion switched on. That setting is read only
// between drifts, so one under way is finished first; after that, it takes another showEvent to
// start the stars again.
Job<> ReviewSummaryView::moveStars()
{
    // The upper end is left out, so a step is a whole number from -30 to 29.
    const auto step = [] { return qreal(QRandomGenerator::global()->bounded(-longestStep, longestStep)); };
    co_await delay(firstDriftDelay);
    while (!Appearance::shared().reducedMotion.value()) {
        // Each path starts at the star's present drift, so one movement runs into the next without
        // a jump.
        std::vector<QLineF> paths;
        for (const Star& star : m_stars)
            paths.emplace_back(star.drift, star.drift + QPointF(step(), step()));
        co_await animate(this, driftDuration, QEasingCurve::InOutQuad, [this, paths](double progress) {
            for (size_t i = 0; i < m_stars.size(); ++i) {
                // The box is in whole pixels, so a frame that leaves it in place needs no repaint.
                // Otherwise the old box has to be repainted along with the new one, or the star
                // would leave a trace.
                const QRect before = boxOf(m_stars[i]);
                m_stars[i].drift = paths[i].pointAt(progress);
                if (const QRect now = boxOf(m_stars[i]); now != before)
                    update(now | before);
            }
        });
    }
}

void ReviewSummaryView::paintEvent(QPaintEvent* event)
{
    QPainter painter(this);
    // The fill comes before the clip is set, because the background must also lie behind the child
    // widgets, which the clip shuts out.
    painter.fillRect(event->rect(), Colors::color425BA1.resolved());
    // They pass behind the words, too, and would be taken for punctuation there.
    painter.setClipRegion(QRegion(rect()) - childrenRect());
    for (const Star& star : m_stars)
        paintIcon(painter, boxOf(star), "review_star", starColor.resolved());
}

void ReviewSummaryView::showEvent(QShowEvent*)
{
    // A further show event leaves a drift under way alone.
    if (!m_drifting.isRunning())
        m_drifting = moveStars();
}

void ReviewSummaryView::hideEvent(QHideEvent*)
{
    // The drifts reached so far stay in m_stars, so the next showing goes on from there after the
    // first delay.
    m_drifting.cancel();
}

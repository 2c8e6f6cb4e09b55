/*
 * Lays out the card, its controls and the deck's bar once, then shows the part that belongs to a
 * scene. The constructor gives the card box its three pages, arranges the stage above the bar and
 * ends with setScene, so that visibility fits the scene from the start. After that, setScene alone
 * changes the page and what is visible. The buttons are not connected to anything here; whoever
 * uses the table does that through the public members.
 */
#include "features/study/review/StudyTable.h"

#include "core/Colors.h"
#include "features/study/review/CardBox.h"
#include "features/study/review/CardFace.h"
#include "features/study/review/CardMenu.h"
#include "features/study/review/MarkButtons.h"
#include "features/study/review/ReviewProgressView.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/FocusRing.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QGridLayout>

namespace {

constexpr int stepButtonSize = 44;
constexpr int stepIconSize = 24;

BasicButton* stepButton(const QString& toolTip)
{
    // Both step buttons start with the same chevron; showEvent gives each the one that suits the
    // layout direction.
    BasicButton* button = BasicButton::withImage("chevron_left_large", toolTip);
    button->setFixedSize(stepButtonSize, stepButtonSize);
    button->setCornerRadius(stepButtonSize);
    button->setImageColor(Colors::ThemeColor6A);
    return button;
}

BasicButton* barButton(const QString& image, const QString& toolTip)
{
    BasicButton* button = BasicButton::withImage(image, toolTip);
    button->setCircleOnMouseOver(false);
    button->setBackgroundColor(DynamicColor::opaque(0x7188C7));
    button->setTextColor(Colors::colorFFFFFF);
    FocusRing::of(button).setColor(Colors::colorFFFFFF);
    return button;
}

/// So that the card stays where it is from scene to scene.
void keepRoomOf(QWidget* view)
{
    QSizePolicy policy = view->sizePolicy();
    policy.setRetainSizeWhenHidden(true);
    view->setSizePolicy(policy);
}

} // namespace

StudyTable::StudyTable(const BookPtr& book, const QString& deckTitle, QWidget* parent)
    : QWidget(parent), cardBox(new CardBox), face(new CardFace(book)), studyMenu(new CardMenu),
      summaryMenu(new CardMenu), marks(new MarkButtons), nextButton(stepButton(tr("Show next card"))),
      previousButton(stepButton(tr("Show previous card"))),
      shuffleButton(barButton("shuffle blue", tr("Shuffle deck and start over"))),
      repeatButton(barButton("repeat blue", tr("Start deck over"))), progress(new ReviewProgressView),
      m_noCardsLabel(new BasicLabel(tr("No cards to study"), Fonts::system(16), Colors::PaletteBrightText))
{
    // Which page remains is settled by setScene at the end of the constructor, not by the order
    // here.
    for (QWidget* page : QWidgetList{face, studyMenu, summaryMenu})
        cardBox->showPage(page);
    // The two buttons in the bar are left out: when they are hidden, the title takes their room,
    // and the card is not affected.
    for (QWidget* view : QWidgetList{cardBox, marks, nextButton, previousButton, progress})
        keepRoomOf(view);

    // The outer rows and columns take what is left once the card has its full size.
    auto* stage = new QGridLayout;
    stage->setContentsMargins(QMargins() + Spacing::medium);
    stage->setSpacing(Spacing::small);
    stage->addWidget(cardBox, 1, 2);
    // It shares the card's cell, which works because setScene shows at most one of the two.
    stage->addWidget(m_noCardsLabel, 1, 2, Qt::AlignCenter);
    stage->addWidget(marks, 2, 1, 1, 3); // in a small window they are wider than the card
    stage->addWidget(nextButton, 1, 3, Qt::AlignVCenter);
    stage->addWidget(previousButton, 1, 1, Qt::AlignVCenter);
    // Spanning the top two rows lets the ring reach down beside the card instead of pushing it
    // down.
    stage->addWidget(progress, 0, 4, 2, 1, Qt::AlignTop | Qt::AlignTrailing);
    // The ring holds column 4 open, so column 0 gets the same least width, 80 pixels from the
    // ring's fixed size. Without it the card would sit off centre in a narrow window.
    stage->setColumnMinimumWidth(0, progress->width());
    for (const int column : {0, 4})
        stage->setColumnStretch(column, 1);
    for (const int row : {0, 3})
        stage->setRowStretch(row, 1);
    // Against a stretch of 1 on either side, the card's column has 100 of 102 parts, so extra room
    // goes almost wholly to the card while it can still grow.
    constexpr int cardsShare = 100;
    stage->setColumnStretch(2, cardsShare);
    stage->setRowStretch(1, cardsShare);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addLayout(stage, 1);
    column->addWidget(makeBar(deckTitle));
    setScene(Scene::Loading);
}

QWidget* StudyTable::makeBar(const QString& deckTitle)
{
    auto* title = new BasicLabel(deckTitle, Fonts::system(16), Colors::colorFFFFFF);
    title->setMaxLines(1);
    title->setToolTip(deckTitle);
    title->setMinimumHeight(Metrics::controlHeight);
    setAccessibleHeading(title);

    auto* bar = new BasicView;
    bar->setBackgroundColor(Colors::color425BA1);
    auto* row = new QHBoxLayout(bar);
    row->setContentsMargins(Spacing::large, Spacing::medium, Spacing::large, Spacing::medium);
    row->setSpacing(Spacing::medium);
    row->addWidget(title, 1);
    row->addWidget(shuffleButton);
    row->addWidget(repeatButton);
    return bar;
}

void StudyTable::setScene(Scene scene)
{
    using enum Scene;
    m_scene = scene;
    // Loading and NoCards fall through to the face as well, but the box is hidden in both. The
    // cast is needed because the two menus and the face have no common pointer type of their own.
    cardBox->showPage(scene == StudyMenu     ? studyMenu
                      : scene == SummaryMenu ? summaryMenu
                                             : static_cast<QWidget*>(face));
    cardBox->setVisible(scene != Loading && scene != NoCards);
    m_noCardsLabel->setVisible(scene == NoCards);
    for (QWidget* control : QWidgetList{marks, nextButton, previousButton})
        control->setVisible(scene == Card);
    for (QWidget* control : QWidgetList{shuffleButton, repeatButton, progress})
        control->setVisible(scene == Card || scene == SummaryMenu);
}

void StudyTable::showEvent(QShowEvent*)
{
    // The bool serves as an index: left to right, the previous button gets entry 0 and the next
    // button entry 1, and right to left they swap. This waits until the view is shown because a
    // widget takes its direction from its parent, which it may get after construction.
    const char* const chevrons[] = {"chevron_left_large", "chevron_right_list"};
    previousButton->setImage(chevrons[isRightToLeft()], stepIconSize);
    nextButton->setImage(chevrons[isLeftToRight()], stepIconSize);
}

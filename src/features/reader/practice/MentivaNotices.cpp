/*
 * Builds the notices about practice questions on a shared base. The base constructor lays out an
 * icon, a header and a close button over an empty column, and each subclass fills that column from
 * its own constructor. Presses leave as `closeWanted` and `linkPressed`. `showFrom` wraps a
 * finished notice in a popover and ties `closeWanted` to the popover's closing, while the link's
 * effect is left to whoever connects to it.
 */
#include "features/reader/practice/MentivaNotices.h"

#include "ui/buttons/LinkButton.h"
#include "ui/images/TintedImageView.h"
#include "ui/popups/Popovers.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"
#include "ui/text/Paragraph.h"

#include <QBoxLayout>

namespace {

constexpr int popoverWidth = 304;
constexpr int toastWidth = 368;
constexpr int dotSide = 5;
constexpr auto starColor = DynamicColor::opaque(0xD98E04, 0xFFC94D);
constexpr auto headlineColor = DynamicColor::opaque(0x425BA1, 0xB2BEE0);

} // namespace

MentivaNotice::MentivaNotice(const QString& icon, DynamicColor iconColor, BasicLabel* header,
                             const QString& closeName)
    : m_column(new QVBoxLayout)
{
    auto* picture = new TintedImageView(icon, Metrics::iconSize, iconColor);
    setAccessibilityHidden(picture);
    BasicButton* close = BasicButton::withImage("x", closeName, this);
    connect(close, &BasicButton::pressed, this, &MentivaNotice::closeWanted);

    auto* top = new QHBoxLayout;
    top->setSpacing(Spacing::small);
    top->addWidget(picture);
    top->addWidget(header, 1);
    top->addWidget(close);

    m_column->setContentsMargins(0, 0, Spacing::small, 0);
    m_column->setSpacing(Spacing::small);

    // The picture, the header and `m_column` were all made without a parent. They get their owner
    // here, when the outer layout is installed on this widget and the inner layouts are added to
    // it.
    auto* whole = new QVBoxLayout(this);
    whole->setContentsMargins(Spacing::medium, Spacing::small, Spacing::small, Spacing::medium);
    whole->setSpacing(Spacing::tiny);
    whole->addLayout(top);
    whole->addLayout(m_column);
}

MentivaNotice::MentivaNotice(const QString& closeName)
    : MentivaNotice("star fill", starColor,
                    new BasicLabel(tr("POWER FEATURE"), Fonts::bold(12), Colors::PaletteUnselectedButton),
                    closeName)
{}

Popup* MentivaNotice::showFrom(QWidget* anchor, Qt::Edge edge)
{
    auto* popover =
        new Popovers(this, {.title = tr("POWER FEATURE"), .sourceView = anchor, .preferredEdge = edge});
    // The description is copied at this moment, so the notice's texts have to be added before it
    // is shown.
    popover->setAccessibleDescription(accessibleDescription());
    connect(this, &MentivaNotice::closeWanted, popover, &Popup::closePopup);
    popover->show();
    return popover;
}

// Each call replaces the notice's accessible description, so a second text would silence the
// first; the notices here call it once each. The label is returned so that the caller can set its
// width.
BasicLabel* MentivaNotice::addText(const QString& text, const QFont& font, DynamicColor color)
{
    BasicLabel* label = paragraph(text, font, color);
    m_column->addWidget(label);
    setAccessibleDescription(text);
    return label;
}

void MentivaNotice::addLink(const QString& title, const QFont& font)
{
    auto* link = new LinkButton(title, this);
    link->setFont(font);
    link->setToolTip(title);
    // Without padding the link's title starts at the same edge as the texts above it.
    link->setHorizontalPadding(0);
    setAccessibleRole(link, QAccessible::Link);
    connect(link, &BasicButton::pressed, this, &MentivaNotice::linkPressed);
    // The alignment keeps the link at its natural width; without it the button would stretch
    // across the column and be pressable far beside its title. Leading also follows the reading
    // direction.
    m_column->addWidget(link, 0, Qt::AlignLeading);
}

MentivaGutterCardViewController::MentivaGutterCardViewController()
    : MentivaNotice(tr("Close Pellora Mentiva Help"))
{
    setAccessibleRole(this, QAccessible::Grouping, tr("Pellora Mentiva Help"));
    addText(tr("Prep and practice with Pellora Mentiva!"), Fonts::bold(26), headlineColor);
    addHint(tr("Practice questions—written for your textbook—appear as icons in the margin as you read"));
    addHint(tr("Launch questions to prep, practice and stay focused on your course material!"));
    addHint(tr("Never miss a question. Track your progress in the Mentiva Question Progress panel."));
}

// Adds to the column directly instead of going through `addText`, so that the headline remains the
// card's accessible description.
void MentivaGutterCardViewController::addHint(const QString& text)
{
    BasicLabel* label = paragraph(text, Fonts::system(13), Colors::PaletteBrightText);
    auto* dot = new TintedImageView("circle.fill", dotSide, Colors::PaletteBrightText);
    setAccessibilityHidden(dot);

    auto* besideFirstLine = new QVBoxLayout;
    // Sets the dot level with the middle of the first line, however many lines follow. With a line
    // height of 20, (20 - 5 + 1) / 2 gives 8 pixels above the dot, which leaves 7 below it.
    besideFirstLine->setContentsMargins(0, (label->fontMetrics().height() - dotSide + 1) / 2, 0, 0);
    besideFirstLine->addWidget(dot, 0, Qt::AlignTop);

    auto* row = new QHBoxLayout;
    row->setSpacing(Spacing::small);
    row->addLayout(besideFirstLine);
    // The stretch gives the label all the width that the dot leaves over.
    row->addWidget(label, 1);
    m_column->addLayout(row);
}

MentivaAAPopoverViewController::MentivaAAPopoverViewController() : MentivaNotice(tr("Close"))
{
    // The fixed width is set on the text, not on the notice, whose margins come on top of it.
    addText(tr("Mentiva practice questions are enabled for this book! Select the Mentiva icon to see your "
               "question progress and jump to questions in the book."),
            Fonts::system(13))
        ->setFixedWidth(popoverWidth);
}

MentivaTooltipViewController::MentivaTooltipViewController() : MentivaNotice(tr("Close"))
{
    // The margin lies on the other side in right-to-left layouts, hence two sentences. The notice
    // has no parent yet, so the direction read here is the application's, and the wording stays as
    // chosen.
    addText(isRightToLeft() ? tr("Answer Mentiva questions while you read by clicking on the popup nudge "
                                 "(below) or the icon in your margin (left)!")
                            : tr("Answer Mentiva questions while you read by clicking on the popup nudge "
                                 "(below) or the icon in your margin (right)!"),
            Fonts::system(13))
        ->setFixedWidth(popoverWidth);
    addLink(tr("Try it Out!"), Fonts::system(13));
}

// Takes the base's longer constructor, because the shorter one fixes both the star and the "POWER
// FEATURE" header.
MentivaUnavilableToastViewController::MentivaUnavilableToastViewController()
    : MentivaNotice("warning", Colors::warning,
                    new BasicLabel(tr("Mentiva Update"), Fonts::medium(16), Colors::PaletteBrightText),
                    tr("Close"))
{
    addText(tr("Mentiva practice questions have been disabled for this book."), Fonts::system(16))
        ->setFixedWidth(toastWidth);
    addLink(tr("More Info"), Fonts::system(16));
}

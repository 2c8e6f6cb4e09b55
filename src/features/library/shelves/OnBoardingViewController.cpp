/*
 * Lays out the introduction banner as one row: an icon, the welcome and details texts, an action
 * button and a close button. The banner keeps no state and does not hide itself. It only passes
 * the presses on as signals, and its owner opens the help or removes it.
 */
#include "features/library/shelves/OnBoardingViewController.h"

#include "core/Colors.h"
#include "features/library/shelves/CircledIcon.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/HeaderTextField.h"

#include <QBoxLayout>

namespace {

constexpr int cornerRadius = 12;
constexpr int circleSide = 48;

} // namespace

OnBoardingViewController::OnBoardingViewController(const Content& content, QWidget* parent)
    : BasicView(parent)
{
    setSurface({Colors::ThemeColor1A, Colors::ThemeColor2A, 1, cornerRadius});
    // The welcome text names the group, so a screen reader can announce what the controls inside
    // belong to.
    setAccessibleRole(this, QAccessible::Grouping, content.welcome);

    auto* welcome = new HeaderTextField(content.welcome);
    welcome->setFont(Fonts::semibold(16));
    welcome->setTextColor(Colors::PaletteBrightText);
    welcome->setWordWrap(true);

    auto* details = new BasicLabel(content.details, Fonts::system(13), Colors::PaletteNormalText);
    // Both texts wrap, so in a narrow window the banner grows taller instead of forcing the page
    // wider.
    details->setWordWrap(true);

    auto* button = new BasicButton(content.buttonTitle, BasicButton::Look::Primary);
    button->setToolTip(content.buttonHelp);
    connect(button, &BasicButton::pressed, this, &OnBoardingViewController::buttonPressed);

    BasicButton* close = BasicButton::withImage("x", tr("Close"));
    close->setAccessibleName(close->toolTip()); // the tooltip goes while the details panel is open
    connect(close, &BasicButton::pressed, this, &OnBoardingViewController::closePressed);

    auto* texts = new QVBoxLayout;
    texts->setSpacing(Spacing::tiny);
    texts->addWidget(welcome);
    texts->addWidget(details);

    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(QMargins() + Spacing::medium);
    row->setSpacing(Spacing::medium);
    row->addWidget(makeCircledIcon(content.icon, circleSide, Colors::PaletteAllOnes,
                                   Colors::PaletteBrandOnboardingPrimary));
    // Only the texts stretch, which keeps both buttons at the trailing end at their own size.
    row->addLayout(texts, 1);
    row->addWidget(button);
    row->addWidget(close);
}

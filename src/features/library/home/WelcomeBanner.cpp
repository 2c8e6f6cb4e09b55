/*
 * Builds and paints the head of the home page: a greeting on a gradient card, with either a short
 * invitation or an introduction and its two buttons below. The constructor creates both and lets
 * the published flag in the user state choose which one is visible. The dismiss button only sets
 * that flag, so the change comes back through the same subscription. Resizing and painting test
 * the same width limit, so room is kept beside the text exactly when the picture is drawn.
 */
#include "features/library/home/WelcomeBanner.h"

#include "clients/UserServiceClient.h"
#include "state/UserState.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/FocusRing.h"
#include "ui/support/Fonts.h"
#include "ui/support/Icons.h"
#include "ui/support/Spacing.h"
#include "ui/text/HeaderTextField.h"

#include <QBoxLayout>
#include <QPainter>
#include <QStyle>

namespace {

// The banner is dark in both appearances.
constexpr auto deepEnd = DynamicColor::opaque(0x093443);
constexpr auto lightEnd = DynamicColor::opaque(0x1B6F8C, 0x14607A);
constexpr auto headingColor = Colors::colorFFFFFF;
constexpr auto textColor = DynamicColor::opaque(0xDDEFF5);

constexpr int cornerRadius = 12;
constexpr QSize pictureSize{280, 160};
constexpr int narrowestWithPicture = 720;

BasicButton* bannerButton(const QString& title, DynamicColor text, DynamicColor background)
{
    auto* button = new BasicButton(title, BasicButton::Look::Primary);
    button->setTextColor(text);
    button->setBackgroundColor(background);
    // On hover both buttons take the same colours, whatever their own are.
    button->setMouseOverTextColor(deepEnd);
    button->setMouseOverBackgroundColor(textColor);
    FocusRing::of(button).setColor(Colors::color53A3F9);
    return button;
}

} // namespace

WelcomeBanner::WelcomeBanner(const QString& brand, UserState& userState, QWidget* parent) : QWidget(parent)
{
    auto* heading = new HeaderTextField;
    heading->setFont(Fonts::semibold(28));
    heading->setTextColor(headingColor);
    heading->setMaxLines(2);

    auto* invitation = new BasicLabel(tr("What will you study today?"), Fonts::system(15), textColor);
    QWidget* introduction = makeIntroduction(brand, userState);

    auto* column = new QVBoxLayout(this);
    column->setSpacing(Spacing::small);
    column->addWidget(heading);
    column->addWidget(invitation);
    column->addWidget(introduction);

    // Trimmed so that a name of blanks counts as empty and adds no stray comma to the greeting.
    const QString name = dependency<UserServiceClient>().getFirstName().trimmed();
    // The capture copies `brand` and `name`, because the lambda runs again long after the
    // constructor's arguments are gone.
    userState.hasUserSeen11_0_HomeOnBoarding.subscribe(this, [=](bool isKnown) {
        const QString greeting = isKnown ? tr("Welcome back") : tr("Welcome to %1").arg(brand);
        // For the name Ana, "Welcome back" becomes "Welcome back, Ana". Both values go into one
        // `arg` call, so a "%2" within the greeting would not be taken for a place marker.
        heading->setText(name.isEmpty() ? greeting : tr("%1, %2").arg(greeting, name));
        invitation->setVisible(isKnown);
        introduction->setVisible(!isKnown);
    });
}

QWidget* WelcomeBanner::makeIntroduction(const QString& brand, UserState& userState)
{
    auto* text = new BasicLabel(tr("All your course books are in one place. Download them once and read them "
                                   "anywhere, even without a connection."),
                                Fonts::system(15), textColor);
    text->setMaxLines(4);

    BasicButton* features = bannerButton(tr("Discover %1").arg(brand), deepEnd, headingColor);
    features->setToolTip(tr("Read about the features in your web browser"));
    connect(features, &BasicButton::pressed, this, &WelcomeBanner::featuresRequested);

    BasicButton* dismiss = bannerButton(tr("Got It"), headingColor, headingColor.withAlpha(0.16));
    dismiss->setToolTip(tr("Hide this introduction"));
    // With the user state as context, Qt drops the connection when that object is destroyed, so
    // the captured reference is not used afterwards.
    connect(dismiss, &BasicButton::pressed, &userState,
            [&userState] { userState.hasUserSeen11_0_HomeOnBoarding.set(true); });

    auto* buttons = new QHBoxLayout;
    buttons->setSpacing(Spacing::small);
    buttons->addWidget(features);
    buttons->addWidget(dismiss);
    buttons->addStretch();

    auto* introduction = new QWidget;
    auto* column = new QVBoxLayout(introduction);
    // The banner's own layout already has margins; more here would indent the text against the
    // heading.
    column->setContentsMargins({});
    column->setSpacing(Spacing::medium);
    column->addWidget(text);
    column->addLayout(buttons);
    return introduction;
}

QRect WelcomeBanner::pictureRect() const
{
    const QRect room = rect().adjusted(Spacing::huge, Spacing::medium, -Spacing::huge, 0);
    // The picture shrinks to fit but does not grow: in a room of 500 by 80, the bound is 280 by 80
    // and the result 140 by 80.
    const QSize size = pictureSize.scaled(pictureSize.boundedTo(room.size()), Qt::KeepAspectRatio);
    return QStyle::alignedRect(layoutDirection(), Qt::AlignTrailing | Qt::AlignBottom, size, room);
}

void WelcomeBanner::resizeEvent(QResizeEvent*)
{
    const int trailing =
        Spacing::huge + (width() < narrowestWithPicture ? 0 : pictureSize.width() + Spacing::huge);
    // Margins are physical left and right, so the wide side is swapped by hand for right-to-left
    // languages.
    layout()->setContentsMargins(isRightToLeft() ? trailing : Spacing::huge, Spacing::huge,
                                 isRightToLeft() ? Spacing::huge : trailing, Spacing::huge);
}

void WelcomeBanner::paintEvent(QPaintEvent*)
{
    QLinearGradient fill(rect().topLeft(), rect().bottomRight());
    // The gradient's end points stay put, so the stops swap to keep the dark end on the side where
    // the text starts.
    fill.setColorAt(isRightToLeft() ? 1 : 0, deepEnd);
    fill.setColorAt(isRightToLeft() ? 0 : 1, lightEnd);

    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    Surface{.cornerRadius = cornerRadius}.paint(painter, rect(), fill);
    if (width() >= narrowestWithPicture)
        paintIcon(painter, pictureRect(), "home_banner", headingColor);
}

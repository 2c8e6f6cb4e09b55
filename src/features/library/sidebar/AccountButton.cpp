/*
 * Paints the account row from three texts settled once in the constructor: name, e-mail address
 * and initials. The button itself gets an empty title, so `paintContent` draws all the content.
 * Positions are worked out from left to right, and each rectangle is passed through `mirrored`
 * just before it is drawn.
 */
#include "features/library/sidebar/AccountButton.h"

#include "core/Colors.h"
#include "ui/support/Fonts.h"
#include "ui/support/Icons.h"
#include "ui/support/Spacing.h"
#include "ui/support/TextBlock.h"

#include <QPainter>
#include <QTextBoundaryFinder>

namespace {

constexpr int buttonHeight = 48;
constexpr int avatarSide = 32;

QString initialOf(const QString& name)
{
    // Cuts at a grapheme boundary, so a letter with a combining accent stays whole.
    QTextBoundaryFinder letters(QTextBoundaryFinder::Grapheme, name);
    return name.left(letters.toNextBoundary()).toUpper();
}

} // namespace

AccountButton::AccountButton(const QString& firstName, const QString& lastName, const QString& email,
                             QWidget* parent)
    : BasicButton({}, Look::Plain, parent), m_name((firstName + ' ' + lastName).simplified()), m_email(email),
      m_initials(m_name.isEmpty() ? initialOf(email)
                                  : initialOf(firstName.trimmed()) + initialOf(lastName.trimmed()))
{
    // Set only after the initials have been made, which therefore come from the e-mail address and
    // not from this placeholder.
    if (m_name.isEmpty())
        m_name = tr("Account");
    setAccessibleName(tr("Account: %1").arg(email));
    setToolTip(email);
    setMouseOverBackgroundColor(Colors::ThemeColor1A);
}

QSize AccountButton::sizeHint() const
{
    return {buttonHeight, buttonHeight};
}

void AccountButton::paintContent(QPainter& painter)
{
    const QRect avatar(Spacing::small, (height() - avatarSide) / 2, avatarSide, avatarSide);
    Surface{.background = Colors::ThemeColor2A, .cornerRadius = avatarSide}.paint(painter, mirrored(avatar));
    TextBlock(m_initials, Fonts::semibold(12))
        .draw(painter, mirrored(avatar), Colors::ThemeColor9A, Qt::AlignCenter);

    const QRect arrows(width() - Spacing::large, (height() - Metrics::iconSize) / 2, Metrics::iconSize,
                       Metrics::iconSize);
    paintIcon(painter, mirrored(arrows), "DropdownArrows", Colors::PaletteLightText);

    // `QRect::right()` is the last column inside the rectangle, hence the 1. At a height of 48 the
    // avatar spans rows 8 to 39, with the name in the upper 16 rows and the address in the lower
    // 16. Both end short of the arrows.
    const int left = avatar.right() + 1 + Spacing::small;
    const QRect upper(left, avatar.top(), arrows.left() - Spacing::tiny - left, avatarSide / 2);
    TextBlock(m_name, Fonts::medium(13), upper.width(), 1)
        .draw(painter, mirrored(upper), Colors::PaletteBrightText);
    TextBlock(m_email, Fonts::system(12), upper.width(), 1)
        .draw(painter, mirrored(upper.translated(0, upper.height())), Colors::PaletteLightText);
}

/*
 * Builds a row of a back button and a one-line title, and passes the button's press on as the
 * ascend signal.
 */
#include "ui/popups/PopupHeaderViewController.h"

#include "ui/buttons/BasicButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>

// The direction can be asked here because the QWidget base is built before the button. The picture
// is chosen once, so a later change of direction leaves it.
PopupHeaderViewController::PopupHeaderViewController(const QString& title, QWidget* parent)
    : QWidget(parent), m_backButton(BasicButton::withImage(
                           isRightToLeft() ? "chevron_right_list" : "chevron_left_large", tr("Back"), this))
{
    auto* headerLabel = new BasicLabel(title);
    headerLabel->setFont(Fonts::semibold(13));
    headerLabel->setMaxLines(1);
    setAccessibleHeading(headerLabel);

    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(0, 0, 0, Spacing::tiny);
    row->setSpacing(Spacing::tiny);
    row->addWidget(m_backButton);
    row->addWidget(headerLabel, 1);
    connect(m_backButton, &BasicButton::pressed, this, &PopupHeaderViewController::ascend);
}

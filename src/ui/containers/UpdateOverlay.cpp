/*
 * Lays a dimming colour over what lies beneath, with a centred card that holds a running progress
 * indicator, a title and a subtitle. The constructor builds everything once and leaves it hidden.
 * present then fills in the texts, brings the overlay to the front and announces the title;
 * calling it again while the overlay shows replaces the texts.
 */
#include "ui/containers/UpdateOverlay.h"

#include "core/Colors.h"
#include "platform/Announcements.h"
#include "ui/containers/ProgressIndicatorViewController.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>

UpdateOverlay::UpdateOverlay(QWidget* parent)
    : PreventInteractionView(parent),
      m_title(new BasicLabel({}, Fonts::semibold(17), Colors::PaletteBrightText)),
      m_subtitle(new BasicLabel({}, Fonts::system(13), Colors::PaletteNormalText))
{
    setBackgroundColor(Colors::black30);

    // It keeps the keyboard from what it covers, as it does the mouse.
    setAcceptsFirst(true);
    setUseBasicFocusMe(false);
    setOverrideTabHandling(true);
    setOverrideArrowHandling(true);

    auto* card = new BasicView;
    card->setSurface({Colors::PaletteAllOnes, Colors::separator, 1, Metrics::panelRadius});
    // Clicks on the card go through to the overlay behind it, which thus takes them the same way
    // over its whole surface.
    card->setAttribute(Qt::WA_TransparentForMouseEvents);
    auto* busy = new ProgressIndicatorViewController(ProgressType::FiveDots);
    auto* column = new QVBoxLayout(card);
    column->setContentsMargins(2 * Spacing::large, Spacing::large, 2 * Spacing::large, Spacing::huge);
    column->setSpacing(Spacing::small);
    for (QWidget* part : std::initializer_list<QWidget*>{busy, m_title, m_subtitle})
        column->addWidget(part, 0, Qt::AlignHCenter);
    busy->showProgress(true);

    (new QVBoxLayout(this))->addWidget(card, 0, Qt::AlignCenter);
    // Hidden explicitly, or it would appear together with its parent.
    hide();
}

void UpdateOverlay::present(const QString& title, const QString& subtitle)
{
    m_title->setText(title);
    m_subtitle->setText(subtitle);
    setAccessibleRole(this, QAccessible::AlertMessage, title);
    // Siblings made later would otherwise lie above it.
    raise();
    show();
    announceForAccessibility(title);
}

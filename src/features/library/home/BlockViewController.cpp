/*
 * Builds a card out of an icon, a title and details inside a single button, and paints its
 * background according to the button's state. The captions are hidden from the mouse and from
 * screen readers, so the button itself carries their words as its accessible name and description.
 * The wide variant reuses the same layout and appends one more icon to it.
 */
#include "features/library/home/BlockViewController.h"

#include "core/Colors.h"
#include "features/library/shelves/CircledIcon.h"
#include "ui/images/TintedImageView.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

namespace {

constexpr int circleSide = 40;

/// The button speaks for its parts, and takes their clicks.
template <class View>
View* decoration(View* view)
{
    view->setAttribute(Qt::WA_TransparentForMouseEvents);
    setAccessibilityHidden(view);
    return view;
}

QWidget* caption(const QString& words, const QFont& font, DynamicColor color)
{
    auto* label = new BasicLabel(words, font, color);
    label->setMaxLines(4);
    return decoration(label);
}

} // namespace

BlockViewController::BlockViewController(const Content& content, QBoxLayout::Direction direction,
                                         QWidget* parent)
    : BasicButton({}, Look::Plain, parent), m_box(new QBoxLayout(direction, this))
{
    setAccessibleName(content.title);
    setAccessibleDescription(content.details);
    setCornerRadius(Metrics::panelRadius);
    setCursor(Qt::PointingHandCursor);
    // The width comes from the surrounding layout alone, so a long title can't make one card wider
    // than its neighbours.
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);

    auto* texts = new QVBoxLayout;
    texts->setSpacing(Spacing::tiny);
    texts->addWidget(caption(content.title, Fonts::semibold(15), Colors::PaletteBrightText));
    texts->addWidget(caption(content.details, Fonts::system(13), Colors::PaletteNormalText));
    // Takes up the spare height when a taller neighbour stretches the card, so that the details
    // stay close under the title.
    if (direction == QBoxLayout::TopToBottom)
        texts->addStretch();

    m_box->setContentsMargins(Spacing::medium, Spacing::medium, Spacing::medium, Spacing::medium);
    m_box->setSpacing(Spacing::medium);
    m_box->addWidget(makeCircledIcon(content.imageName, circleSide, Colors::PaletteBrandHomeIconColor,
                                     Colors::PaletteBrandHomeIconBackground));
    // The texts get all the spare width or height, which in a row pushes a part added later to the
    // far end.
    m_box->addLayout(texts, 1);
}

void BlockViewController::paintBackground(QPainter& painter)
{
    // A press changes the fill and the mouse pointer changes the border, so both can show at once.
    const Surface card{.background = isDown() ? Colors::cloud1 : Colors::PaletteAllOnes,
                       .borderColor = showsMouseOver() ? Colors::PaletteBrandPrimary : Colors::separator,
                       .borderWidth = 1,
                       .cornerRadius = Metrics::panelRadius};
    card.paint(painter, rect());
}

FeatureSideBlockViewController::FeatureSideBlockViewController(const Content& content, QWidget* parent)
    : BlockViewController(content, QBoxLayout::LeftToRight, parent)
{
    box().addWidget(
        decoration(new TintedImageView("external_link_icon", Metrics::iconSize, Colors::PaletteLightText)));
}

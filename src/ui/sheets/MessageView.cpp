/*
 * Lays out a message sheet in one column, in the order in which a subclass adds image, texts and
 * buttons. The width follows the buttons, and each change of it fits the height of the text anew.
 * A pressed button ends the sheet with the response it was made for. Once the sheet is shown, the
 * button noted in `m_firstFocus` gets the keyboard.
 */
#include "ui/sheets/MessageView.h"

#include "core/BrandImages.h"
#include "ui/buttons/BasicButton.h"
#include "ui/images/BasicImageView.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"
#include "ui/views/BasicScrollView.h"

#include <QBoxLayout>

namespace {

constexpr int margin = Spacing::large;
constexpr int narrowestColumn = 256;
constexpr int tallestText = 280;
constexpr int iconSide = 64;
constexpr int coverSide = 96;
constexpr int narrowestTitle = 180;
constexpr int narrowestPairedTitle = 120;
constexpr int widestTitleInRow = 250;
constexpr int widestStackedTitle = 300;

// Measures in each button's own font, which must therefore be set before. Gives 0 for an empty
// list.
int widestTitleOf(const QList<BasicButton*>& buttons)
{
    int widest = 0;
    for (const BasicButton* button : buttons)
        widest = std::max(widest, button->fontMetrics().horizontalAdvance(button->title()));
    return widest;
}

BasicLabel* makeText(const QString& text, const QFont& font)
{
    auto* label = new BasicLabel;
    label->setAttributedText(text);
    label->setFont(font);
    label->setAlignment(Qt::AlignHCenter | Qt::AlignTop);
    return label;
}

/// As a dialog opens, a screen reader reads out its labels of three words or more, and also its description.
bool isReadOutAsLabel(const QString& text)
{
    // Counts the gaps left once white space is collapsed: "Try it again" has two and passes, "Try
    // again" has one and does not.
    return text.simplified().count(' ') >= 2;
}

} // namespace

MessageView::MessageView() : m_column(new QVBoxLayout(this))
{
    m_column->setContentsMargins(margin, margin, margin, margin);
    m_column->setSpacing(Spacing::small);
    setColumnWidth(narrowestColumn);
}

void MessageView::addImage(const QPixmap& image)
{
    auto* view = new BasicImageView;
    view->setImage(image.isNull() ? applicationIcon().pixmap(iconSide) : image);
    // A square of 64 for the application's icon, or of 96 for an image that was given.
    view->setFixedSize(QSize(1, 1) * (image.isNull() ? iconSide : coverSide));
    setAccessibilityHidden(view);
    m_column->addWidget(view, 0, Qt::AlignHCenter);
    m_column->addSpacing(Spacing::small);
}

void MessageView::addTexts(const QString& header, const QString& text)
{
    if (!header.isEmpty()) {
        BasicLabel* headerLabel = makeText(header, Fonts::bold(13));
        setAccessibleHeading(headerLabel);
        m_column->addWidget(headerLabel);
    }
    if (!text.isEmpty()) {
        m_textArea = new BasicScrollView;
        m_textArea->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        m_textArea->setDocumentView(makeText(text, Fonts::system(11)));
        m_column->addWidget(m_textArea);
        // Only a short text becomes the description. A longer one is read out as a label already
        // and would be heard twice.
        if (!isReadOutAsLabel(text))
            setAccessibleDescription(text);
    }
    // The width is the same as before, but only now is there a text whose height can be set.
    setColumnWidth(narrowestColumn);
}

BasicButton* MessageView::makeButton(const QString& title, const QString& toolTip, SheetResponse response)
{
    const bool confirms = response == SheetResponse::Confirm;
    auto* button =
        new BasicButton(title, confirms ? BasicButton::Look::Primary : BasicButton::Look::Bordered, this);
    button->setFont(Fonts::medium(13));
    button->setHorizontalPadding(Spacing::tiny);
    button->setToolTip(toolTip);
    connect(button, &BasicButton::pressed, this, [this, response] { endSheet(this, response); });
    // Noted for `showEvent`, and for `setFirstFocus`, which takes the prominent look from this
    // button.
    if (confirms)
        m_firstFocus = button;
    return button;
}

void MessageView::setFirstFocus(BasicButton* button)
{
    // A confirming button must have been made before, or there is none to restyle. The old one
    // loses its look first, so that `button` ends up prominent even if both are the same.
    m_firstFocus->setLook(BasicButton::Look::Bordered);
    button->setLook(BasicButton::Look::Primary);
    m_firstFocus = button;
}

void MessageView::addButtonRow(const QList<BasicButton*>& buttons)
{
    const int narrowest = buttons.size() == 1 ? narrowestTitle : narrowestPairedTitle;
    // Titles of 90 and 100 pixels give two buttons of 120 plus padding, titles of 90 and 150 give
    // 150 plus padding. Above 250 a title no longer widens them.
    addButtons(buttons, std::clamp(widestTitleOf(buttons), narrowest, widestTitleInRow) + 2 * Spacing::small,
               Qt::Horizontal);
}

void MessageView::addStackedButtons(const QList<BasicButton*>& buttons)
{
    // Stacked buttons take no width from each other, so a title may count for up to 300 here. The
    // lower limit is that of a single button.
    addButtons(buttons,
               std::clamp(widestTitleOf(buttons), narrowestTitle, widestStackedTitle) + 2 * Spacing::medium,
               Qt::Vertical);
}

void MessageView::addButtons(const QList<BasicButton*>& buttons, int buttonWidth, Qt::Orientation orientation)
{
    auto* group =
        new QBoxLayout(orientation == Qt::Horizontal ? QBoxLayout::LeftToRight : QBoxLayout::TopToBottom);
    group->setAlignment(Qt::AlignHCenter);
    m_column->addSpacing(Spacing::small);
    m_column->addLayout(group);
    for (BasicButton* button : buttons) {
        button->setFixedSize(buttonWidth, Metrics::controlHeight);
        group->addWidget(button);
    }
    const int columns = orientation == Qt::Horizontal ? int(buttons.size()) : 1;
    // Each button brings a gap, and the last one's is taken off again: two buttons of 140 need 280
    // and one gap. The group sets no spacing of its own and so takes the column's, which is the
    // same `Spacing::small`.
    setColumnWidth(std::max(narrowestColumn, columns * (buttonWidth + Spacing::small) - Spacing::small));
}

/// A text that is too long for a sheet scrolls, so that the buttons stay on the screen.
void MessageView::setColumnWidth(int width)
{
    setFixedWidth(width + 2 * margin);
    if (!m_textArea)
        return;
    // The height depends on the width at which the lines break, so it is asked for again at each
    // change. A text 400 high is cut to 280 and scrolls, one of 200 keeps its height.
    const int height = m_textArea->widget()->heightForWidth(width);
    const bool scrolls = height > tallestText;
    m_textArea->setFixedHeight(std::min(height, tallestText));
    m_textArea->setAcceptsFirst(scrolls);
    m_textArea->setVerticalScrollBarPolicy(scrolls ? Qt::ScrollBarAlwaysOn : Qt::ScrollBarAlwaysOff);
}

void MessageView::showEvent(QShowEvent*)
{
    // The description goes to the window only now, since while the content is being built it does
    // not yet stand in its sheet.
    window()->setAccessibleDescription(accessibleDescription());
    if (m_firstFocus)
        m_firstFocus->setFocus();
}

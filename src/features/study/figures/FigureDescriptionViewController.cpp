/*
 * Shows a figure's title and description in a scrolling column, beside a link that only emits
 * viewInBookPressed. The constructor builds the layout once, and setFigureText then fills it for
 * each figure, along with the tooltips and what a screen reader is told.
 */
#include "features/study/figures/FigureDescriptionViewController.h"

#include "core/Colors.h"
#include "ui/buttons/LinkButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/FocusRing.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"
#include "ui/views/BasicScrollView.h"

#include <QBoxLayout>
#include <QScrollBar>

FigureDescriptionViewController::FigureDescriptionViewController(QWidget* parent)
    : QWidget(parent), m_scrollView(new BasicScrollView),
      m_figureTitle(new BasicLabel({}, Fonts::bold(16), Colors::PaletteBrighterText)),
      m_figureDescription(new BasicLabel({}, Fonts::system(16), Colors::PaletteBrighterText))
{
    auto* texts = new QWidget;
    auto* column = new QVBoxLayout(texts);
    column->setContentsMargins(Spacing::small, Spacing::tiny, Spacing::small, Spacing::tiny);
    column->setSpacing(Spacing::small);
    for (BasicLabel* label : {m_figureTitle, m_figureDescription}) {
        label->setWordWrap(true);
        column->addWidget(label);
    }
    // Takes up the spare height, so that a short caption stays at the top.
    column->addStretch();
    m_figureTitle->setMaxLines(2);
    m_scrollView->setDocumentView(texts);
    m_scrollView->setAccessibleName(tr("Caption"));
    m_scrollView->setAcceptsFirst(false);
    m_scrollView->setFocusPolicy(Qt::TabFocus); // to be read out, also when there is nothing to scroll
    FocusRing::of(m_scrollView);

    auto* viewInBookButton = new LinkButton(tr("View in Book"));
    viewInBookButton->setFont(Fonts::system(13));
    viewInBookButton->setToolTip(tr("View in Book navigates to the figure in the Book"));
    setAccessibleRole(viewInBookButton, QAccessible::Link);
    connect(viewInBookButton, &BasicButton::pressed, this,
            &FigureDescriptionViewController::viewInBookPressed);

    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(Spacing::medium, Spacing::small, Spacing::large, Spacing::small);
    row->setSpacing(Spacing::medium);
    row->addWidget(m_scrollView, 1);
    // Without the alignment the button would be centred in the height of the pane or stretched to
    // it.
    row->addWidget(viewInBookButton, 0, Qt::AlignTop);
}

void FigureDescriptionViewController::setFigureText(const QString& title, const QString& description)
{
    m_figureTitle->setText(title);
    m_figureTitle->setToolTip(title);
    // A hidden label takes no room and no spacing, so a figure without a title starts with its
    // description.
    m_figureTitle->setVisible(!title.isEmpty());
    m_figureDescription->setText(description);
    m_figureDescription->setToolTip(description);
    m_figureDescription->setVisible(!description.isEmpty());
    // Trimming drops the line break that a missing part leaves: no title and "A cell" give "A
    // cell", and two empty texts give an empty description.
    m_scrollView->setAccessibleDescription((title + '\n' + description).trimmed());
    // Or the next caption would open at the place the last one was scrolled to.
    m_scrollView->verticalScrollBar()->setValue(0);
}

/*
 * Stacks the kind of a title, its name and, if it has one, its edition. All of it is read from the
 * model once, in the constructor, so another title needs another view.
 */
#include "features/library/details/BookHeadingView.h"

#include "core/Colors.h"
#include "features/covers/ResourceKindViewController.h"
#include "state/BookViewModel.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/HeaderTextField.h"

#include <QBoxLayout>

namespace {

constexpr int mostTitleLines = 4;

}

BookHeadingView::BookHeadingView(const BookViewModel& book, QWidget* parent) : QWidget(parent)
{
    auto* kinds = new ResourceKindViewController(this);
    kinds->configure(book.resourceKinds());

    // The name is shown without its edition, which has a line of its own below. The tooltip and
    // the accessible description carry the full title, also when the name is cut off after four
    // lines.
    auto* title = new HeaderTextField(book.book->titleNoEdition());
    title->setFont(Fonts::system(16));
    title->setMaxLines(mostTitleLines);
    title->setToolTip(tr("Book Title: %1").arg(book.book->title()));
    title->setAccessibleDescription(title->toolTip());

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(0, Spacing::small, 0, 0);
    column->setSpacing(Spacing::small);
    column->addWidget(kinds, 0, Qt::AlignLeading);
    column->addWidget(title);
    if (const std::optional<QString> edition = book.editionText())
        column->addWidget(new BasicLabel(*edition, Fonts::system(14), Colors::PaletteBrightText));
    column->addStretch();
}

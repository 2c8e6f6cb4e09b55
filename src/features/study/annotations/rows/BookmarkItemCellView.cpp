#include "features/study/annotations/rows/BookmarkItemCellView.h"

#include "core/Colors.h"
#include "ui/buttons/BasicButton.h"
#include "ui/images/TintedImageView.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/PlainText.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>

namespace {

constexpr int widestPageLabel = 64;

} // namespace

BookmarkRow::BookmarkRow(const QString& title, const QString& pageLabel)
{
    if (pageLabel.isEmpty())
        setNames(tr("Go to %1").arg(title), tr("Currently on %1").arg(title));
    else
        setNames(tr("Go to Page %1, %2").arg(pageLabel, title),
                 tr("Currently on Page %1, %2").arg(pageLabel, title));
    setPlainToolTip(this, accessibleName());

    auto* icon =
        new TintedImageView("IconsPL Refreshbookmark", Metrics::iconSize, Colors::PaletteBrandPrimary);
    icon->setAttribute(Qt::WA_TransparentForMouseEvents);

    auto* chapter = new BasicLabel(title, Fonts::system(13), Colors::PaletteBrighterText);
    chapter->setMaxLines(2);

    auto* page = new BasicLabel(pageLabel, Fonts::system(11), Colors::PaletteLightText);
    page->setMaxLines(1);
    page->setMaximumWidth(widestPageLabel);
    page->setToolTip(tr("Page %1").arg(pageLabel));

    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(Spacing::medium, Spacing::small, Spacing::small, Spacing::small);
    row->setSpacing(Spacing::small);
    row->addWidget(icon);
    row->addWidget(chapter, 1);
    row->addWidget(page);
    row->addStrut(Metrics::controlHeight);

    for (QWidget* said : QWidgetList{icon, chapter, page})
        setAccessibilityHidden(said); // the row's name has them
    setItemsResponders({this});
}

BookmarkItemCellView::BookmarkItemCellView(const QString& title, const QString& pageLabel)
    : BookmarkRow(title, pageLabel)
{
    BasicButton* deleteButton =
        BasicButton::withImage("IconsEditingdelete", tr("Delete %1 bookmark").arg(title));
    connect(deleteButton, &BasicButton::pressed, this, &BookmarkItemCellView::deleteWanted);
    layout()->addWidget(deleteButton);
    setRevealedControl(deleteButton);
    setItemsResponders({this, deleteButton});
}

/*
 * Fits a button into the row only as its picture: mouse presses pass through it to the row, which
 * carries the tooltip and the description for a screen reader.
 */
#include "features/study/searchresults/HitRow.h"

#include "ui/buttons/PageRowButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/PlainText.h"
#include "ui/support/Spacing.h"

#include <QBoxLayout>

void HitRow::setContent(PageRowButton* content, const QString& place, const QString& page)
{
    content->setFont(Fonts::system(13));
    content->setPageLabel(page);
    content->setAcceptsFirst(false);
    content->setAttribute(Qt::WA_TransparentForMouseEvents);
    setAccessibilityHidden(content);

    // Call this once for each row, as a widget takes no second layout.
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(Spacing::medium, 0, Spacing::medium, 0);
    column->addWidget(content);

    setPlainToolTip(this,
                    page.isEmpty() ? tr("Go to %1").arg(place) : tr("Go to Page %1, %2").arg(page, place));
    // Or a screen reader would take the tooltip, and say the text twice.
    setAccessibleDescription(page.isEmpty() ? tr("Search result") : tr("Page %1").arg(page));
    setItemsResponders({this});
}

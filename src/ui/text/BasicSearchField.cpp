#include "ui/text/BasicSearchField.h"

#include "core/Colors.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Icons.h"

#include <QAction>
#include <QToolButton>

BasicSearchField::BasicSearchField(QWidget* parent) : BasicTextField(parent)
{
    setAccessibleName(tr("Search"));
    setPlaceholderText(tr("Search"));
    setOverrideEscapeHandling(true);
    setTextMargins({});

    addAction(namedIcon("search_icon", Colors::PaletteLightText), LeadingPosition);
    auto* magnifier = findChild<QToolButton*>();
    magnifier->setAttribute(Qt::WA_TransparentForMouseEvents);
    setAccessibilityHidden(magnifier);

    setClearButtonEnabled(true);
    auto* clearButton = findChildren<QToolButton*>().last();
    clearButton->defaultAction()->setIcon(namedIcon("x", Colors::PaletteLightText));
    clearButton->setAccessibleName(tr("Clear search"));
}

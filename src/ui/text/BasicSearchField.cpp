/*
 * Sets up the two buttons inside the field and reports clicks on them. The magnifier lets the
 * mouse through, so the field itself gets the press and finds the magnifier by position; the clear
 * button sends its own signal.
 */
#include "ui/text/BasicSearchField.h"

#include "core/Colors.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Icons.h"

#include <QAction>
#include <QMouseEvent>
#include <QToolButton>

BasicSearchField::BasicSearchField(QWidget* parent) : BasicTextField(parent)
{
    setAccessibleName(tr("Search"));
    setPlaceholderText(tr("Search"));
    setOverrideEscapeHandling(true);
    setTextMargins({});

    addAction(namedIcon("search_icon", Colors::PaletteLightText), LeadingPosition);
    m_magnifier = findChild<QToolButton*>();
    m_magnifier->setAttribute(Qt::WA_TransparentForMouseEvents);
    setAccessibilityHidden(m_magnifier);

    setClearButtonEnabled(true);
    // Must come after the clear button is made, which is then the last tool button. The magnifier
    // was looked up while it was the only one.
    auto* clearButton = findChildren<QToolButton*>().last();
    clearButton->defaultAction()->setIcon(namedIcon("x", Colors::PaletteLightText));
    clearButton->setAccessibleName(tr("Clear search"));
    connect(clearButton, &QToolButton::clicked, this, &BasicSearchField::cancelButtonClicked);
}

void BasicSearchField::mousePressEvent(QMouseEvent* event)
{
    BasicTextField::mousePressEvent(event);
    if (m_magnifier->geometry().contains(event->pos()))
        emit searchButtonClicked();
}

#include "ui/buttons/LinkButton.h"

LinkButton::LinkButton(const QString& title, QWidget* parent) : BasicButton(title, Look::Link, parent)
{
    setCursor(Qt::PointingHandCursor);
    setHorizontalPadding(0); // it has no background, so its text ends at the edge that it belongs to
}

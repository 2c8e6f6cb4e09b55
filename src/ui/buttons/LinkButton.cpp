#include "ui/buttons/LinkButton.h"

LinkButton::LinkButton(const QString& title, QWidget* parent) : BasicButton(title, Look::Link, parent)
{
    setCursor(Qt::PointingHandCursor);
}

/*
 * Fills the sheet once, in its constructor, icon before message.
 */
#include "ui/sheets/SingleMessageViewController.h"

SingleMessageViewController::SingleMessageViewController(const QString& message)
{
    addImage();
    addTexts(message, {});
}

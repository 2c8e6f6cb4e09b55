/*
 * Fills the view with an image and a single message.
 */
#include "ui/dialogs/SingleMessageViewController.h"

SingleMessageViewController::SingleMessageViewController(const QString& message)
{
    addImage();
    addTexts(message, {});
}

#pragma once

#include "ui/sheets/MessageView.h"

/// The content of a sheet that shows the application's icon and a message, and has no buttons.
class SingleMessageViewController : public MessageView
{
    Q_OBJECT

public:
    explicit SingleMessageViewController(const QString& message);
};

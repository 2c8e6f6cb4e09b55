#pragma once

#include <QByteArray>

/// What shows a compositor that the user asked for a window. Without it, none comes forward on Wayland.

/// The token that this process was started with, if any.
QByteArray activationToken();

/// Has the next window that is activated come forward by `token`.
void useActivationToken(const QByteArray& token);

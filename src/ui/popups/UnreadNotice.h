#pragma once

class QWidget;

/// For a notice that comes to where another stood. A press in its first moment is meant for the other, and
/// does nothing.
void ignorePressesUntilRead(QWidget* notice);

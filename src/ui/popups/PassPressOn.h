#pragma once

class QMouseEvent;
class QWidget;

/// A popup window holds the mouse, and on X11 the press that closes it is lost. This sends `press`, which
/// `popup` got, on to the window behind it at that place. The caller closes the popup.
void passPressOn(QWidget& popup, const QMouseEvent& press);

/// Has the press that closes a menu of Qt's count as well, such as one of the menu bar's.
void letQtsPopupsPassPressesOn();

#pragma once

class QWidget;

/// What every window that shows a web view needs, be it a title or a web panel. Neither call starts
/// the web engine.
namespace WebEngine {

/// For `main`, before the application object is made.
void configure();

/// Qt remakes a native window, which flickers, when the first web view goes into it. Call this
/// before a window that may come to hold one is first shown.
void prepareWindow(QWidget* window);

} // namespace WebEngine

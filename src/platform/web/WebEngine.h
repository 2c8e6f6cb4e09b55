#pragma once

class QWebEnginePage;
class QWidget;

/// What every window that shows a web view needs, be it a title or a web panel. None of these starts
/// the web engine.
namespace WebEngine {

/// For `main`, before the application object is made.
void configure();

/// Qt remakes a native window, which flickers, when the first web view goes into it. Call this
/// before a window that may come to hold one is first shown.
void prepareWindow(QWidget* window);

/// The web engine hears only of moves of the very widget that it draws in, not of what holds it, such as a
/// panel that slides in. This keeps it told, so that screen readers, magnifiers and its own popups find the
/// page's text where it is.
void followMoves(QWidget* view);

/// Has a screen reader speak the "alert" elements, such as a form's error, of each document that `page`
/// loads. The web engine itself says nothing of them.
void announceAlerts(QWebEnginePage* page);

/// The web engine has a list of authorities of its own. This has `page` also open sites whose certificate
/// only the system trusts, as everything else in the program does.
void trustSystemCertificates(QWebEnginePage* page);

} // namespace WebEngine

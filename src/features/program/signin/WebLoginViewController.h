#pragma once

#include "state/UserViewModel.h"
#include "ui/views/BasicView.h"

class BasicButton;
class ProgressIndicatorViewController;
class StatusText;

/// What the main window shows while nobody is signed in: it points to the browser window, says that the
/// library is on its way, or that the service is out of reach. Driven by `AuthCoordinator`.
class WebLoginViewController : public BasicView
{
    Q_OBJECT

public:
    WebLoginViewController();

    void showStatus(UserViewModel::Status status);

    /// Until the next status, says why there is no page to log in on.
    void showObstacle(const QString& obstacle);

    /// Until the next status, offers to bring back the browser window that the student closed.
    void offerToReopenBrowser();

signals:
    void backPressed();
    void retryPressed();

private:
    void showRetryButton(const QString& title);

    BasicButton* m_backButton;
    QWidget* m_offlineIcon;
    StatusText* m_text;
    BasicButton* m_retryButton;
    ProgressIndicatorViewController* m_progress;
};

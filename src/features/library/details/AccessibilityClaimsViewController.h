#pragma once

#include "platform/Job.h"

#include <QWidget>

class BasicButton;
class ForwardingWebView;
class ProgressIndicatorViewController;
class QWebEngineLoadingInfo;

/// The details panel's second tab: the service's page on how accessible a title is, at its full height, or
/// a notice while that cannot be reached. Nothing is loaded, and no web view made, until the tab is shown.
/// Owned by the panel.
class AccessibilityClaimsViewController : public QWidget
{
    Q_OBJECT

public:
    explicit AccessibilityClaimsViewController(QWidget* parent = nullptr);

    /// Forgets the former title's page.
    void setBookId(const QString& lxbid);

protected:
    void showEvent(QShowEvent* event) override;

private:
    enum class State { Empty, Loading, Loaded, Offline };

    QWidget* makeOfflineNotice();
    void makeWebView();
    void checkNetwork();
    Job<> loadClaims();
    void loadingChanged(const QWebEngineLoadingInfo& load);
    void measureContentHeight();
    void setState(State state);

    QString m_lxbid;
    State m_state = State::Empty;
    BasicButton* m_retryButton;
    QWidget* m_offlineNotice;
    ProgressIndicatorViewController* m_progress;
    ForwardingWebView* m_webView = nullptr;
    LatestJob<> m_load;
    Timer m_secondMeasurement;
};

#pragma once

#include "platform/Timer.h"

#include <QDialog>

class BasicLabel;
class QWebEngineLoadingInfo;
class QWebEngineNavigationRequest;
class QWebEngineView;

/// A private browser window that follows web addresses only, and stops at the first address in the
/// callback scheme. It leaves its parent usable. Made by `WebAuthSheet` for one showing.
class WebAuthWindow : public QDialog
{
    Q_OBJECT

public:
    explicit WebAuthWindow(QWidget* parent);

    void load(QUrl address, const QString& callbackScheme);

    /// Where the screen has no room beside the parent, it lies over it.
    void showBesideParent();

signals:
    void reachedCallback(const QUrl& callback);
    void loadFailed();

protected:
    bool focusNextPrevChild(bool next) override;
    void closeEvent(QCloseEvent* event) override;

private:
    void closeOrAsk();
    void decide(QWebEngineNavigationRequest& request);
    void followLoading(const QWebEngineLoadingInfo& loading);
    void applyAppearance();

    QWebEngineView* m_view;
    BasicLabel* m_waitingNotice;
    QString m_callbackScheme;
    Timer m_failure;
    Timer m_patience;
};

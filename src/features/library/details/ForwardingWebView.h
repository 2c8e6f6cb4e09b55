#pragma once

#include <QWebEngineView>

/// A web view that is as tall as its page, and so leaves the wheel to the scroll area around it.
/// Escape goes to the panel too.
class ForwardingWebView : public QWebEngineView
{
public:
    explicit ForwardingWebView(QWidget* parent = nullptr);

protected:
    void childEvent(QChildEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;
};

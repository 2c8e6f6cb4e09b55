#pragma once

#include "platform/Job.h"
#include "state/WebAuthSession.h"

#include <QPointer>

class QWidget;
class WebAuthWindow;

/// Shows the publisher's sign-in pages in a browser window that belongs to the main window. Each showing
/// starts with an empty profile, and nothing of it is kept. Owned by the application.
class WebAuthSheet : public WebAuthSession
{
    Q_OBJECT

public:
    /// `anchor` is any view of the main window.
    explicit WebAuthSheet(QWidget* anchor);
    ~WebAuthSheet() override;

    /// Starts the web engine, so that the next showing doesn't have to.
    void warmUp();

    void start(const QUrl& address, const QString& callbackScheme) override;
    void cancel() override;

signals:
    void closedByUser();

private:
    Job<> present(QUrl address, QString callbackScheme);

    QWidget* m_anchor;
    QPointer<WebAuthWindow> m_window;
    LatestJob<> m_presenting;
};

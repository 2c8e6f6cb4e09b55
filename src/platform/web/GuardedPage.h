#pragma once

#include <QWebEnginePage>

/// A page of a web panel, which asks before it goes anywhere and has its alerts spoken. It shows no error
/// page and never takes the focus by itself. Owned by its view.
class GuardedPage : public QWebEnginePage
{
public:
    /// Answers whether the page may go there.
    using Guard = std::function<bool(const QUrl&, bool isUserInitiated)>;

    GuardedPage(QWebEngineProfile* profile, Guard guard, QObject* parent);

protected:
    bool acceptNavigationRequest(const QUrl& url, NavigationType type, bool isMainFrame) override;

private:
    Guard m_guard;
};

#pragma once

#include <QWebEnginePage>

/// A web page that reaches one title's site and nothing else: no network, no file, no other title.
/// It goes only where `open` sends it. Owned by a renderer, or by a print job.
class BookPage : public QWebEnginePage
{
public:
    /// Has a page waiting for the next `take`.
    static void keepSpare();
    /// A page that has opened a shell of its own.
    static std::unique_ptr<BookPage> take();

    BookPage();

    void open(const QUrl& url);
    const QUrl& address() const { return m_url; }

protected:
    bool acceptNavigationRequest(const QUrl& url, NavigationType type, bool isMainFrame) override;
    void javaScriptConsoleMessage(JavaScriptConsoleMessageLevel level, const QString& message, int line,
                                  const QString& source) override;

private:
    class Gate;

    bool allows(const QUrl& url) const;

    QUrl m_url;
};

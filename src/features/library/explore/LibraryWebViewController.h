#pragma once

#include "features/library/explore/LibraryWebViewModel.h"

#include <QWidget>

class BasicButton;
class BasicLabel;
class QStackedLayout;
class QWebEngineView;

/// The publisher's Explore page. The web engine starts only once there is an address to load, and keeps
/// nothing on disk. Made anew for each visit, by the container coordinator.
class LibraryWebViewController : public QWidget
{
    Q_OBJECT

public:
    LibraryWebViewController(const QString& title, const QString& urlScheme, QWidget* parent = nullptr);
    ~LibraryWebViewController() override;

    void reload() { m_model.load(); }
    const LibraryWebViewModel& viewModel() const { return m_model; }

signals:
    /// A link on the page leads into the program.
    void linkActivated(const QUrl& link);

private:
    QWidget* makeFailureView();
    void makeWebView();
    void showState(LibraryWebViewModel::State state);
    bool follow(const QUrl& url, bool isUserInitiated);

    LibraryWebViewModel m_model;
    const QString m_title;
    QStackedLayout* m_stack;
    QWidget* m_loading;
    BasicLabel* m_failureTitle = nullptr;
    QWidget* m_failure;
    QWidget* m_webFrame = nullptr;
    QWebEngineView* m_webView = nullptr;
};

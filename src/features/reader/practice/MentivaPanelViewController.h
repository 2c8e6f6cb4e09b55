#pragma once

#include "platform/Job.h"
#include "praxion/LXMentivaManifest.h"

#include <QUrl>
#include <QWidget>

class MentivaBridge;
class MentivaViewModel;
class ProgressIndicatorViewController;
class QStackedLayout;
class QWebEngineLoadingInfo;
class QWebEngineView;

/// The content of the Mentiva panel: one of the service's pages, or why it can't be shown. The web engine
/// starts only once there is an address to load, and keeps nothing on disk. Owned by the panel's frame.
class MentivaPanelViewController : public QWidget
{
    Q_OBJECT

public:
    explicit MentivaPanelViewController(const MentivaViewModel& model, QWidget* parent = nullptr);
    ~MentivaPanelViewController() override;

    /// Each takes the place of any earlier request. Offline, it waits for the network.
    void showEnrichment(LXMentivaEnrichmentToken token) { request(token); }
    void showProgressList() { request(std::nullopt); }

    /// Drops the page and all that is under way, until the next request.
    void clear();

signals:
    /// The student may have answered something.
    void pageLoaded();

    // What the page asks for.
    void done();
    void showFlashcards();
    void goToCFI(const QString& cfi);

private:
    enum class State { Idle, Pending, Loading, Shown, Failed };

    void request(std::optional<LXMentivaEnrichmentToken> token);
    void followNetwork(bool isOnline);
    Job<> checkNetwork();
    Job<> load();
    void makeWebView();
    bool mayGoTo(const QUrl& address);
    void followLoading(const QWebEngineLoadingInfo& loading);
    void applyAppearance();
    void setState(State state);

    const MentivaViewModel& m_model;
    State m_state = State::Idle;
    /// None for the progress list.
    std::optional<LXMentivaEnrichmentToken> m_token;
    /// The one page that opens in the browser instead.
    QUrl m_helpArticle;
    LatestJob<> m_loading;
    LatestJob<> m_networkCheck;

    ProgressIndicatorViewController* const m_busyIndicator;
    QStackedLayout* const m_stack;
    QWidget* const m_blank;
    QWidget* const m_offlineNotice;
    QWidget* const m_failureNotice;
    QWebEngineView* m_webView = nullptr;
    MentivaBridge* m_bridge = nullptr;
};

#pragma once

#include <QObject>
#include <QUrl>

class QWebEnginePage;

/// Gives each document of a page `window.LXT`, with `done()`, `showFlashcards()` and `goToCFI(cfi)`, and
/// passes on the calls of one trusted origin. Owned by the page.
class MentivaBridge : public QObject
{
    Q_OBJECT

public:
    explicit MentivaBridge(QWebEnginePage* page);

    /// Its scheme, host and port count. With an empty address, nobody is trusted.
    void trust(const QUrl& address) { m_trusted = address; }
    bool hasTrust() const { return !m_trusted.isEmpty(); }
    bool trusts(const QUrl& address) const;

signals:
    void done();
    void showFlashcards();
    void goToCFI(const QString& cfi);

private:
    friend class MentivaMailbox;

    void receive(const QUrl& origin, const QString& name, const QVariant& body);

    QUrl m_trusted;
};

/// All that the web channel can reach.
class MentivaMailbox : public QObject
{
    Q_OBJECT

public:
    explicit MentivaMailbox(MentivaBridge* bridge) : QObject(bridge), m_bridge(bridge) {}

    Q_INVOKABLE void post(const QString& origin, const QString& name, const QVariant& body);

private:
    MentivaBridge* const m_bridge;
};

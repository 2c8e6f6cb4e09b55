#pragma once

#include <QUrl>

#include <memory>
#include <optional>

class LXAppConfig;

/// A link that signs a user in, points into a title, does both, or leads out to the browser.
/// From `Session::createLink`; a cheap handle, equal by address.
class LXLink
{
public:
    /// A title, and optionally where to open it.
    struct Target
    {
        QString bookId = {};
        QString cfi = {};

        /// For whoever reads the link; the CFI decides where it leads.
        QString pageLabel = {};
        QString searchTerms = {};
    };

    /// The URL schemes that lead into the app, in lower case, its own first.
    static QStringList schemesOf(const LXAppConfig& config);

    static std::optional<LXLink> parse(const QString& text, const LXAppConfig& config);

    /// The address that opens `target` when it is handed to the app.
    static QString addressOf(const Target& target, const LXAppConfig& config);

    /// True for an address that the browser or the mail program opens.
    bool isSystemLink() const { return m_isSystemLink; }

    /// The whole address, with any secret in it. For logs, use `description`.
    const QUrl& url() const { return m_url; }
    QString description() const;

    const Target& target() const { return m_target; }
    QString getBookIdentifier() const { return m_target.bookId; }
    QString getSearchTerms() const { return m_target.searchTerms; }

    bool isSSORequest() const { return m_ssoToken.has_value(); }

    /// Whether the token is well formed. Only the service can tell that it is genuine and has not run out, as
    /// this computer's clock may be wrong.
    bool isSSOValid() const;

    /// Whether the service has accepted this link, or a copy of it.
    bool isSSOAuthorized() const { return *m_isAuthorized; }

    bool operator==(const LXLink& other) const { return m_url == other.m_url; }

private:
    friend class Accounts;

    explicit LXLink(QUrl url) : m_url(std::move(url)) {}

    /// The account that the token claims to be for.
    QString ssoUserGuid() const;

    QUrl m_url;
    Target m_target;
    bool m_isSystemLink = false;
    std::optional<QString> m_ssoToken;
    std::shared_ptr<bool> m_isAuthorized = std::make_shared<bool>(false);
};

QDebug operator<<(QDebug debug, const LXLink& link);

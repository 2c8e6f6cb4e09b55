/*
 * Turns addresses into links and targets into addresses. `parse` first tries the address as one of
 * the app's own, by scheme or by web host, and takes the book, the place and the sign-in token
 * from its path and query. If that yields neither a token nor a book, the address may still count
 * as one for the browser or mail program. `addressOf` goes the other way, with the same item
 * names, so both must change together.
 */
#include "praxion/LXLink.h"

#include "platform/Addresses.h"
#include "praxion/LXAppConfig.h"
#include "praxion/store/Files.h"

#include <QJsonDocument>
#include <QJsonObject>
#include <QUrlQuery>

namespace {

constexpr QLatin1String genericScheme{"lbk"};
constexpr QLatin1String booksSegment{"books"};
constexpr QLatin1String ticketItem{"ticket"};
constexpr QLatin1String bookItem{"book"};
constexpr QLatin1String cfiItem{"cfi"};
constexpr QLatin1String pageItem{"page"};
constexpr QLatin1String searchItem{"search"};

/// What follows the app's scheme or web host, split at the slashes; none for a foreign address.
std::optional<QStringList> routeOf(const QUrl& url, const LXAppConfig& config)
{
    if (LXLink::schemesOf(config).contains(url.scheme()))
        return (url.host() + url.path()).split('/', Qt::SkipEmptyParts);
    if (isWebAddress(url) && config.getBookLinkingUrlHostnames().contains(url.host(), Qt::CaseInsensitive))
        return url.path().split('/', Qt::SkipEmptyParts);
    return std::nullopt;
}

/// The claims of a JSON web token, unverified.
QJsonObject claimsOf(const QString& token)
{
    const QStringList parts = token.split('.');
    if (parts.size() != 3)
        return {};
    // The claims are the middle of the three parts. If it doesn't decode to a JSON object, the
    // result is empty.
    return QJsonDocument::fromJson(QByteArray::fromBase64(parts[1].toLatin1(), QByteArray::Base64UrlEncoding))
        .object();
}

} // namespace

QStringList LXLink::schemesOf(const LXAppConfig& config)
{
    QStringList schemes;
    for (const QString& scheme : config.getBookLinkingUrlSchemes()) {
        if (!scheme.isEmpty())
            schemes.append(scheme.toLower());
    }
    // Keeps the list from ever being empty, which `addressOf` relies on when it takes the first.
    if (!schemes.contains(genericScheme))
        schemes.append(genericScheme);
    return schemes;
}

std::optional<LXLink> LXLink::parse(const QString& text, const LXAppConfig& config)
{
    LXLink link{QUrl(text.trimmed())};
    if (!link.m_url.isValid())
        return std::nullopt;

    if (const auto route = routeOf(link.m_url, config)) {
        const QUrlQuery query(link.m_url);
        const auto item = [&](QLatin1String name) { return query.queryItemValue(name, QUrl::FullyDecoded); };
        // The book is either in the path, as in "books/42", or in the query, as in "book=42".
        const QString bookId = route->value(0) == booksSegment ? route->value(1) : item(bookItem);
        // A refused id leaves the whole target empty, its place and search terms included.
        if (isSafeName(bookId))
            link.m_target = {bookId, item(cfiItem), item(pageItem), item(searchItem)};
        if (query.hasQueryItem(ticketItem))
            link.m_ssoToken = item(ticketItem);
        if (link.isSSORequest() || !link.m_target.bookId.isEmpty())
            return link;
    }

    link.m_isSystemLink = isForBrowserOrMail(link.m_url);
    return link.m_isSystemLink ? std::optional(link) : std::nullopt;
}

QString LXLink::addressOf(const Target& target, const LXAppConfig& config)
{
    const QString host = config.getBookLinkingUrlHostnames().value(0);
    const QString root = host.isEmpty() || config.preferOfflineDeepLinks() ? schemesOf(config).first() + "://"
                                                                           : "https://" + host + '/';

    QStringList items;
    for (const auto& [name, value] :
         {std::pair(cfiItem, target.cfi), {pageItem, target.pageLabel}, {searchItem, target.searchTerms}}) {
        // Encoding keeps a value from splitting the query: the search "a&b" becomes
        // "search=a%26b".
        if (!value.isEmpty())
            items.append(name + '=' + QString::fromLatin1(QUrl::toPercentEncoding(value, "/:")));
    }
    return root + booksSegment + '/' + target.bookId + (items.isEmpty() ? "" : '?' + items.join('&'));
}

QString LXLink::description() const
{
    // The sign-in token travels in the query, so that has to go before the address reaches a log.
    return m_url.toString(QUrl::RemoveUserInfo | QUrl::RemoveQuery | QUrl::RemoveFragment);
}

bool LXLink::isSSOValid() const
{
    return !ssoUserGuid().isEmpty();
}

QString LXLink::ssoUserGuid() const
{
    // Without a token the text is empty, which has one part instead of three, so there are no
    // claims and the GUID is empty.
    return claimsOf(m_ssoToken.value_or(QString())).value("sub").toString();
}

QDebug operator<<(QDebug debug, const LXLink& link)
{
    return debug << link.description();
}

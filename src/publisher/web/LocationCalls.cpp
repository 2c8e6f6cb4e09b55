/*
 * Tells a client where things are: the addresses of the service's pages, the support email
 * address, and the current release with its package. The feed and the package both go through
 * currentRelease, so they agree as long as the settings don't change between the two requests. No
 * call here asks for a token.
 */
#include "publisher/Service.h"
#include "publisher/web/Routes.h"

#include <QFileInfo>

namespace publisher {
namespace {

// Each name becomes a key of the answer and each path follows the origin, so a path starts with a
// slash and a name stands here once; a repeated one would replace the earlier. Parts in braces go
// out as they stand.
constexpr std::pair<const char*, const char*> pages[] = {
    {"userHelp", "/account"},
    {"support", "/help"},
    {"classes", "/classes"},
    {"explore", "/explore?q="},
    {"registration", "/register?redirect={url-to-redirect-to}"},
    {"forgotPassword", "/forgot-password"},
    {"privacyPolicy", "/privacy"},
    {"termsOfService", "/terms"},
    {"cookies", "/cookies"},
    {"bookExpireCta", "/store/?"},
    {"portvane", "/sign-in?redirect={callback}"},
    {"ssoAuth", "/sign-in"},
    {"storeMain", "/store"},
    {"storeToolbar", "/store"},
    {"mentivaLearnMore", "/help/practice"},
    {"mentivaProduct", "/help/practice"},
    {"macAppCenterSoftwareUpgrade", "/updates/feed.json"},
    {"macSoftwareUpgrade", "/updates/feed.json"},
    {"accessCodeInstructions", "/help/courseware"},
    {"libraryFeedbackSurvey", "/feedback"},
    {"readerFeedbackSurvey", "/feedback"},
    {"accessibilityStatement", "/accessibility"},
    {"accessibilityPanelBase", "/accessibility/claims"},
    {"online", "/"},
    {"contactSupport", "/contact"},
    {"cloudReadAloudFeedback", "/feedback"},
    {"readAloudFeedback", "/feedback"},
    {"favoritesSupport", "/help/favorites"},
    {"librarySupport", "/help/library"},
    {"titleSearchSupport", "/help/search"},
    {"contentSearchSupport", "/help/search"},
    {"missingTextbookSupport", "/help/missing-title"},
    {"accessCodeCoursewareSupport", "/help/courseware"},
    {"pelloraFeaturesSupport", "/help/features"},
    {"redeemCodesSupport", "/help/codes"},
    {"readAloudSupport", "/help/read-aloud"},
    {"marginNotesSupport", "/help/notes"},
    {"readerPrefsSupport", "/help/reading"},
};

Reply status(const Request&)
{
    return Reply::json({{"service", "pellora-publisher"}});
}

Reply locations(Service& service, const Request& request)
{
    QJsonObject addresses{{"supportEmail", service.catalog.settings().supportEmail}};
    for (const auto& [name, page] : pages)
        addresses.insert(name, request.origin + page);
    return Reply::json(addresses);
}

Release currentRelease(Service& service)
{
    // Without a release in the settings, the version that this program was built with is offered,
    // with no path and so no package.
    return service.catalog.settings().release.value_or(Release{.version = PELLORA_VERSION});
}

Reply updateFeed(Service& service, const Request& request)
{
    const Release release = currentRelease(service);
    const QFileInfo package(release.path);
    // Without a path the url and the checksum are empty and the size is 0, but the keys are all
    // there.
    const bool hasPackage = !release.path.isEmpty();
    // Encoding keeps the name a single part of the path: "Reader 2.dmg" becomes "Reader%202.dmg".
    const QString address =
        request.origin + "/updates/packages/" + QUrl::toPercentEncoding(package.fileName());
    return Reply::json({{"version", release.version},
                        {"notes", release.notes},
                        {"url", hasPackage ? address : QString()},
                        {"size", package.size()},
                        {"sha256", hasPackage ? sha256OfFile(release.path) : QString()}});
}

/// The name in the address only tells the client what to call the file.
Reply updatePackage(Service& service, const Request&)
{
    return Reply::download(currentRelease(service).path);
}

} // namespace

void addLocationCalls(Router& router, Service& service)
{
    // status needs nothing from the service, so it is registered as it is, without bind_front.
    router.add("GET /api/status", status);
    router.add("GET /api/locations", std::bind_front(locations, std::ref(service)));
    router.add("GET /updates/feed.json", std::bind_front(updateFeed, std::ref(service)));
    router.add("GET /updates/packages/*", std::bind_front(updatePackage, std::ref(service)));
}

} // namespace publisher

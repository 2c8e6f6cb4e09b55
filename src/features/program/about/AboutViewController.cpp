/*
 * Builds the content of the About window from the configuration: logo, name, two version lines and
 * a row of links to the legal pages. The links know which operation of the locations client gives
 * their address, and call it when pressed. A free function opens the window through the window
 * manager and logs the event.
 */
#include "features/program/about/AboutViewController.h"

#include "clients/LocationsClient.h"
#include "core/AnalyticsLogger.h"
#include "core/AppConfiguration.h"
#include "core/BrandImages.h"
#include "core/Colors.h"
#include "features/common/Browser.h"
#include "features/common/WindowManaging.h"
#include "ui/buttons/LinkButton.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/HeaderTextField.h"

#include <QBoxLayout>

namespace {

constexpr QSize logoSize(96, 96);

// The page is a pointer to a member of the client, not an address. Each press looks the client up,
// picks that operation and calls it, so an address that changes while the window is open is still
// followed.
QWidget* makeLink(const QString& title, Operation<LocationsClient::Address()> LocationsClient::*page)
{
    auto* link = new LinkButton(title);
    QObject::connect(link, &BasicButton::pressed, link,
                     [page] { openInBrowser((dependency<LocationsClient>().*page)()); });
    return link;
}

} // namespace

AboutViewController::AboutViewController(const AppConfiguration& config, QWidget* parent) : QWidget(parent)
{
    auto* logo = new QLabel;
    logo->setPixmap(brandImage(config.signInLogoAbout, logoSize));
    // A pixmap has no text for a screen reader, so the logo gets a name.
    logo->setAccessibleName(tr("%1 logo").arg(config.brand));
    auto* name = new HeaderTextField(config.getAppName());
    name->setFont(Fonts::semibold(24));

    auto* links = new QHBoxLayout;
    links->setSpacing(Spacing::medium);
    links->addWidget(makeLink(tr("Terms of Use"), &LocationsClient::getTermsOfServiceUrl));
    links->addWidget(makeLink(tr("Privacy Policy"), &LocationsClient::getPrivacyPolicyUrl));
    links->addWidget(makeLink(tr("Cookie Policy"), &LocationsClient::getCookiesUrl));

    // The widgets above are made without a parent; they get this one as the layouts take them in,
    // and are deleted with it.
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(Spacing::huge, Spacing::huge, Spacing::huge, Spacing::large);
    column->setSpacing(Spacing::tiny);
    column->addWidget(logo, 0, Qt::AlignHCenter);
    column->addSpacing(Spacing::small);
    column->addWidget(name, 0, Qt::AlignHCenter);
    // Both lines share one style. With an app version of 4.1, the first reads “Version 4.1”.
    for (const QString& line :
         {tr("Version %1").arg(config.getAppVersion()), tr("Praxion %1").arg(config.getPrxVersion())})
        column->addWidget(new BasicLabel(line, Fonts::system(13), Colors::PaletteLightText), 0,
                          Qt::AlignHCenter);
    column->addSpacing(Spacing::medium);
    column->addLayout(links);
}

void showAbout(WindowManaging& windows, const AppConfiguration& config)
{
    // The window manager gets a maker, not a finished widget. The configuration is captured by
    // reference, so it must outlive any call of the maker. The event is logged on each request,
    // even if the window was open.
    windows.openUtilityWindow(UtilityWindow::About, [&config] { return new AboutViewController(config); });
    logEvent(AnalyticsEvent::main_menu_about);
}

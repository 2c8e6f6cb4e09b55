/*
 * Puts together the home page as a scrolling stack: the banner, the recent titles, and a section
 * with the feature blocks and two wide cards. After construction the page keeps itself up to date
 * through subscriptions, which change the section's heading with the book list and show or hide
 * the practice card. Resizing alters just the margins, to limit the width of the content.
 */
#include "features/library/home/HomeViewController.h"

#include "core/Colors.h"
#include "features/common/Browser.h"
#include "features/library/home/BlockViewController.h"
#include "features/library/home/FeatureBlocksViewController.h"
#include "features/library/home/WelcomeBanner.h"
#include "features/library/model/LibraryActions.h"
#include "features/library/shelves/PageHeading.h"
#include "features/library/shelves/recent/RecentActivityViewController.h"
#include "ui/containers/NoScrollStackViewController.h"
#include "ui/support/Accessibility.h"
#include "ui/support/MirroredMargins.h"
#include "ui/support/Spacing.h"
#include "ui/text/HeaderTextField.h"

namespace {

constexpr int widestContent = 1200;

// Shared by the banner and the first wide card, which lead to the same place.
void showFeaturesInBrowser()
{
    openInBrowser(dependency<LocationsClient>().getPelloraFeaturesSupportUrl());
}

} // namespace

HomeViewController::HomeViewController(LibraryActions& library, BookOptionsMenuCoordinator& optionsMenu,
                                       UserState& userState, QWidget* parent)
    : StackViewController(parent)
{
    setAccessibleRole(&stackView(), QAccessible::Pane, tr("Home Page"));
    stackView().setBackgroundColor(Colors::PaletteTOCBackground);
    stackView().setSpacing(Spacing::huge);

    auto* banner = addItem(new WelcomeBanner(library.switches.brand, userState));
    connect(banner, &WelcomeBanner::featuresRequested, this, showFeaturesInBrowser);
    addItem(new RecentActivityViewController(library, optionsMenu, &stackView()));
    addBlocks(library);
}

void HomeViewController::addBlocks(LibraryActions& library)
{
    // A stack within the stack, so that the heading and its cards stand closer together than the
    // page's own sections, which are a huge gap apart.
    auto* section = addItem(new NoScrollStackViewController);
    section->setBackgroundColor(Colors::clear);
    section->setSpacing(Spacing::medium);

    auto* heading = section->addItem(makePageHeading({}));
    library.unfilteredBooklist.subscribe(this, [heading](const std::optional<BookList>& books) {
        // A list that has not loaded yet is not taken for an empty one: the invitation to add a
        // first book waits until the library is known to have none.
        heading->setText(books && books->isEmpty() ? tr("Add Your First Book") : tr("Grow Your Library"));
    });

    section->addItem(new FeatureBlocksViewController(library));

    auto* features = section->addItem(new FeatureSideBlockViewController(
        {"tips_icon", tr("Get More from %1").arg(library.switches.brand),
         tr("Learn how to find your way around a book, make the page comfortable to read, and more.")}));
    connect(features, &BasicButton::pressed, this, showFeaturesInBrowser);

    auto* practice = section->addItem(new FeatureSideBlockViewController(
        {"question circle", tr("Practice with %1 Mentiva").arg(library.switches.brand),
         tr("Check what you have understood with questions beside the text, in books that have them.")}));
    connect(practice, &BasicButton::pressed, this,
            [] { openInBrowser(dependency<LocationsClient>().getMentivaProductUrl()); });
    // The subscription belongs to the card that it shows and hides, not to the page, so it can't
    // outlast the pointer it captures.
    library.mentivaEnabled.subscribe(practice,
                                     [practice](bool isEnabled) { practice->setVisible(isEnabled); });
}

void HomeViewController::resizeEvent(QResizeEvent* event)
{
    // What exceeds the widest content goes to the trailing margin, so the content keeps to the
    // leading side. If the huge spacing is 32, a viewport of 1500 gives 1500 - 32 - 1200 = 268;
    // one of 1000 gives a negative number, and the margin stays at 32.
    const int trailing = std::max(Spacing::huge, viewport()->width() - Spacing::huge - widestContent);
    stackView().setContentsMargins(mirroredMargins(Spacing::huge, Spacing::huge, trailing, Spacing::huge));
    // Comes after the margins, so that the base class handles the new size with them already in
    // place.
    StackViewController::resizeEvent(event);
}

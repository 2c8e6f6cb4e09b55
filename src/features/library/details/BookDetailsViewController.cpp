/*
 * Builds the details of one title as a column: the facts, then a stretch, then the actions on the
 * device copy at the foot. A side-loaded title gets a badge with an explanation, any other its
 * identifiers and, if there is one to tell, its expiry. Update checks, copying and removal are
 * passed to the library, while the address follows the model as it changes.
 */
#include "features/library/details/BookDetailsViewController.h"

#include "clients/DateClient.h"
#include "core/Colors.h"
#include "features/covers/ExpiryText.h"
#include "features/library/details/BookFactsView.h"
#include "features/library/details/DeviceCopyActionsView.h"
#include "features/library/model/LibraryActions.h"
#include "ui/buttons/BasicButton.h"
#include "ui/images/TintedImageView.h"
#include "ui/popups/InfoViewController.h"
#include "ui/popups/Popovers.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>

namespace {

/// As good as no limit, but unlike none it lets a long address break.
constexpr int mostLines = 100;

} // namespace

// The facts are built from m_book, not from the parameter, which has been moved from by then. This
// relies on m_book being declared before m_facts in the class.
BookDetailsViewController::BookDetailsViewController(BookViewModelPtr book, LibraryActions& library,
                                                     QWidget* parent)
    : QWidget(parent), m_book(std::move(book)), m_library(library),
      m_facts(new BookFactsView(*m_book->book, mostLines, this))
{
    if (m_book->book->isSideLoaded()) {
        addSideLoadedBadge();
    } else {
        addIdentifiers();
        addExpiration();
    }

    auto* actions = new DeviceCopyActionsView(*m_book, this);
    connect(actions, &DeviceCopyActionsView::checkForUpdatesPressed, this,
            [this] { m_library.checkForBookUpdate(m_book, true); });
    connect(actions, &DeviceCopyActionsView::removePressed, this, &BookDetailsViewController::confirmRemoval);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(m_facts);
    column->addStretch(1);
    column->addWidget(actions);
}

void BookDetailsViewController::addSideLoadedBadge()
{
    auto* badge =
        new BasicLabel(tr("SIDELOADED (UNLIMITED USE)"), Fonts::system(14), Colors::PaletteUnselectedButton);
    badge->setSurface(
        {.borderColor = Colors::PaletteUnselectedButton, .borderWidth = 2, .cornerRadius = Spacing::tiny});
    badge->setContentsMargins(Spacing::small, Spacing::tiny, Spacing::small, Spacing::tiny);

    auto* button = BasicButton::withImage("question circle", tr("Show Tooltip"));
    connect(button, &BasicButton::pressed, this, [button] {
        auto* tip = new InfoViewController(tr("Sideloaded eBooks have no limits on downloading or copying."));
        (new Popovers(tip, {.title = tr("View Options"), .sourceView = button}))->show();
    });
    // Of the two views only the badge is a label, so only its text joins what a screen reader
    // hears for the facts.
    m_facts->addLine({badge, button});
}

void BookDetailsViewController::addIdentifiers()
{
    auto* copy = BasicButton::withImage("copy-icon", tr("Copy URL"));
    connect(copy, &BasicButton::pressed, this, [this] { m_library.copyBookURL(m_book); });
    BasicLabel* label = m_facts->addIdentifiers(m_book->bookid, copy);
    // The row starts without an address. The title's own link fills in while onlineURL has no
    // value, and the label is the subscriber because it is what the callback writes to.
    m_book->onlineURL.subscribe(label,
                                [label, link = m_book->book->urlString()](const std::optional<QString>& url) {
                                    label->setText(url.value_or(link));
                                });
    // Asked for after subscribing, so that the label is already listening when an address comes
    // in.
    m_book->updateOnlineURL();
}

// Adds nothing if the switch is off or if expiryText has nothing to say about the time left.
void BookDetailsViewController::addExpiration()
{
    if (!m_library.switches.showExpirationBadging)
        return;
    const std::optional<QString> text =
        expiryText(m_book->secondsUntilExpiration(), dependency<DateClient>().now());
    if (!text)
        return;

    auto* icon = new TintedImageView("expiration-red_outline", Metrics::iconSize, Colors::PaletteRedError);
    icon->setToolTip(*text);
    // The label beside it says the same in words, so a screen reader need not stop at the icon.
    setAccessibilityHidden(icon);
    auto* label = new BasicLabel(*text, Fonts::helveticaItalic(13), Colors::PaletteBrightText);
    label->setToolTip(*text);
    m_facts->addLine({icon, label});
}

void BookDetailsViewController::confirmRemoval()
{
    // The panel is told to close before the question is put, so the two do not compete for the
    // user.
    m_library.closeBookInfoPanel(true, true);
    m_library.confirmRemoveFromDevice(m_book);
}

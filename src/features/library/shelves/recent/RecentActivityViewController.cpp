/*
 * Shows the first two books of the library's unfiltered list on two cards that are reused for as
 * long as the block lives. Each new list goes through `showBooks`, which first swaps the cards if
 * a book has changed sides, then rescues the keyboard focus, and only then gives the cards their
 * books. A button beside the heading leads to the full list, and the cards stack when the block is
 * narrow.
 */
#include "features/library/shelves/recent/RecentActivityViewController.h"

#include "core/Colors.h"
#include "features/library/model/LibraryActions.h"
#include "features/library/shelves/PageHeading.h"
#include "features/library/shelves/recent/RecentActivityBookCardViewController.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/support/TabOrder.h"
#include "ui/text/HeaderTextField.h"

#include <QBoxLayout>

namespace {

constexpr int narrowestSideBySide = 760;

BasicButton* makeViewAllButton(LibraryActions& library)
{
    auto* button =
        new BasicButton(RecentActivityViewController::tr("View All Books"), BasicButton::Look::Plain);
    button->setFont(Fonts::system(14));
    button->setToolTip(button->title());
    button->setTextColor(Colors::ThemeColor6A);
    button->setMouseOverTextColor(Colors::PaletteAllOnes);
    button->setMouseOverBackgroundColor(Colors::PaletteLinkText);
    // The view model is looked up at each press, as there may be none at that moment.
    QObject::connect(button, &BasicButton::pressed, &library, [&library] {
        if (LibraryViewModel_V2* model = library.libraryViewModel())
            model->setSelectedTab(LibraryViewModel_V2::Tab::myLibrary);
    });
    return button;
}

} // namespace

RecentActivityViewController::RecentActivityViewController(LibraryActions& library,
                                                           BookOptionsMenuCoordinator& optionsMenu,
                                                           QWidget* parent)
    : QWidget(parent), m_first(new RecentActivityBookCardViewController(library, optionsMenu)),
      m_second(new RecentActivityBookCardViewController(library, optionsMenu)), m_cards(new QHBoxLayout),
      m_viewAll(makeViewAllButton(library))
{
    auto* header = new QHBoxLayout;
    header->addWidget(makePageHeading(tr("Recent Activity")), 1);
    header->addWidget(m_viewAll);

    m_cards->addWidget(m_first, 1);
    m_cards->addWidget(m_second, 1);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(Spacing::medium);
    column->addLayout(header);
    column->addLayout(m_cards);

    library.unfilteredBooklist.subscribe(
        this, [this](const std::optional<BookList>& books) { showBooks(books.value_or(BookList())); });
}

/// A card stays with its title, and the keyboard with both, or the next key would open the neighbour.
void RecentActivityViewController::showBooks(const BookList& books)
{
    // `value` gives null past the end, so with a single book the second card gets null and hides.
    const BookList wanted{books.value(0), books.value(1)};
    // If the list goes from A, B to B, A, the cards trade places and each keeps its book. If it
    // goes from A, B to C, A, the card of A moves to second place and the other one takes C.
    if (m_first->book() == wanted[1] || m_second->book() == wanted[0]) {
        std::swap(m_first, m_second);
        m_cards->removeWidget(m_first);
        m_cards->insertWidget(0, m_first, 1);
        m_second->raise(); // screen readers go through the cards in stacking order
        arrangeTabOrder({m_first, m_second});
    }
    m_viewAll->setVisible(books.size() > 2);
    // Has to run before the cards are configured, while `book()` still gives the old title and the
    // focus is still where the user left it.
    const auto losesFocusedTitle = [&](const RecentActivityBookCardViewController* card) {
        return card->isAncestorOf(window()->focusWidget()) && !wanted.contains(card->book());
    };
    if (m_viewAll->isVisible() && (losesFocusedTitle(m_first) || losesFocusedTitle(m_second)))
        m_viewAll->setFocus();
    m_first->configure(wanted[0]);
    m_second->configure(wanted[1]);
    setHidden(books.isEmpty());
}

void RecentActivityViewController::resizeEvent(QResizeEvent*)
{
    // At a width of 759 the cards stack; from 760 they stand side by side.
    m_cards->setDirection(width() < narrowestSideBySide ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
}

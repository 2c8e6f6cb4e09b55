#include "features/library/shelves/recent/RecentActivityViewController.h"

#include "core/Colors.h"
#include "features/library/model/LibraryActions.h"
#include "features/library/shelves/PageHeading.h"
#include "features/library/shelves/recent/RecentActivityBookCardViewController.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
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
    : QWidget(parent), m_cards(new QHBoxLayout)
{
    BasicButton* viewAll = makeViewAllButton(library);
    auto* header = new QHBoxLayout;
    header->addWidget(makePageHeading(tr("Recent Activity")), 1);
    header->addWidget(viewAll);

    auto* first = new RecentActivityBookCardViewController(library, optionsMenu);
    auto* second = new RecentActivityBookCardViewController(library, optionsMenu);
    m_cards->addWidget(first, 1);
    m_cards->addWidget(second, 1);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(Spacing::medium);
    column->addLayout(header);
    column->addLayout(m_cards);

    library.unfilteredBooklist.subscribe(this, [=, this](const std::optional<BookList>& list) {
        const BookList books = list.value_or(BookList());
        first->configure(books.value(0));
        second->configure(books.value(1));
        viewAll->setVisible(books.size() > 2);
        setHidden(books.isEmpty());
    });
}

void RecentActivityViewController::resizeEvent(QResizeEvent*)
{
    m_cards->setDirection(width() < narrowestSideBySide ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
}

/*
 * Sets a cover, a place for the heading and a Close button side by side, and passes presses on as
 * signals for the owner to act on. The cover button lives as long as the header and is given each
 * new title, whereas the heading is made afresh, since it reads its title only when constructed.
 */
#include "features/library/details/BookPanelHeader.h"

#include "features/library/details/BookCoverButton.h"
#include "features/library/details/BookHeadingView.h"
#include "ui/containers/LayoutHelpers.h"
#include "ui/support/Spacing.h"

#include <QBoxLayout>

BookPanelHeader::BookPanelHeader(QWidget* parent)
    : QWidget(parent), m_cover(new BookCoverButton), m_headingHolder(new QWidget)
{
    auto* closeButton = BasicButton::withImage("x_medium_icon", tr("Close Panel"));
    connect(closeButton, &BasicButton::pressed, this, &BookPanelHeader::closePressed);
    connect(m_cover, &BasicButton::pressed, this, &BookPanelHeader::coverPressed);

    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(Spacing::medium + Spacing::tiny, Spacing::medium, Spacing::small, Spacing::small);
    row->setSpacing(0);
    row->addWidget(m_cover, 0, Qt::AlignTop);
    row->addSpacing(Spacing::medium);
    // The holder takes all the spare width, which keeps the Close button at the far edge even
    // before a title is set.
    row->addWidget(m_headingHolder, 1);
    row->addWidget(closeButton, 0, Qt::AlignTop);
}

void BookPanelHeader::configure(const BookViewModelPtr& book)
{
    m_cover->configure(book);
    myPresent(new BookHeadingView(*book), m_headingHolder);
}

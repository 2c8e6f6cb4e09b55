/*
 * Stacks a title's toolbar above its split view, and takes the features apart before the rest.
 */
#include "features/reader/panels/support/HostedTitle.h"

#include <QBoxLayout>

HostedTitle::HostedTitle(const BookPtr& book)
    : OpenTitle(book), host({windows, user, library, configuration, *this}, model, *this)
{
    host.splitView.presentCenter(&view);
    auto* column = static_cast<QBoxLayout*>(layout());
    column->addWidget(&host.toolbar);
    column->addWidget(&host.splitView, 1);
    resize(1100, 650);
}

HostedTitle::~HostedTitle()
{
    host.tearDown();
    // Drops the newest feature first, an order the vector's own destructor does not promise.
    while (!m_features.empty())
        m_features.pop_back();
    view.setParent(this); // it must outlast its model
}

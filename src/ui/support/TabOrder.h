#pragma once

#include <QWidgetList>

/// Makes Tab run through `regions` one after the other, from where the first of them is now. Within a
/// region the order stays. Qt by itself goes by the order of creation, and a web view moves to the very
/// end of its window whenever it starts a new page process. Costs little if all is in order already.
void arrangeTabOrder(const QWidgetList& regions);

/// Makes Tab pass over `view` and all that is in it, for a list that leads the focus through its items.
void leaveTabOrder(QWidget* view);

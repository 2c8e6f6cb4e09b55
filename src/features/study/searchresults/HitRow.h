#pragma once

#include "features/study/common/PlaceRow.h"

class PageRowButton;

/// The base of the result rows whose content one `PageRowButton` draws. The row itself is what is pressed,
/// focused and named.
class HitRow : public PlaceRow
{
    Q_OBJECT

protected:
    /// Takes `content`. `place` is what the tooltip says that the row goes to; `page` may be empty.
    void setContent(PageRowButton* content, const QString& place, const QString& page);
};

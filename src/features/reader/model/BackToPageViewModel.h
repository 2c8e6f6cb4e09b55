#pragma once

#include "platform/Published.h"

class BookReaderDelegate;
class LXBookLocation;
class ViewerBookViewController;

/// The way back to the place that a jump left. It lasts through scrolling and ends at the next page turn.
/// Owned by the reader's view model.
class BackToPageViewModel : public QObject
{
public:
    BackToPageViewModel(ViewerBookViewController& reader, const BookReaderDelegate& events);

    Published<bool> shouldShowBackToPageButton;

    /// Goes one step back, or forward again if there is none left.
    void backToPreviousPage();

private:
    std::optional<LXBookLocation> placeLeft() const;

    ViewerBookViewController& m_reader;
};

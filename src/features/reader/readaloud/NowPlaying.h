#pragma once

#include "platform/MediaControls.h"
#include "platform/SleepMonitor.h"
#include "state/BookViewModel.h"

class ReadAloudViewModel;

/// Puts a title that is being read aloud under the desktop's player controls and media keys, and pauses it
/// when the computer goes to sleep. Owned by the read-aloud coordinator while its player is open.
class NowPlaying : public MediaControls
{
public:
    NowPlaying(ReadAloudViewModel& model, const BookViewModelPtr& book);

private:
    Job<> showCover(BookViewModelPtr book);

    SleepMonitor m_sleep;
};

#pragma once

#include "platform/Timer.h"

#include <QObject>
#include <QRect>

class TabWindow;

/// Sizes the main window: small and centred until the library starts, then where the user last left
/// it. Owned by the window manager.
class WindowPosition : public QObject
{
    Q_OBJECT

public:
    explicit WindowPosition(TabWindow& window);

    void setWindowSizeCentered(QSize size);

    /// Gives the window its saved frame and starts saving. Does nothing while it is saving already.
    void restoreSavedWindowSize();

    /// Stores a position that was still waiting for its turn.
    void stopSaving();

    /// The frame for `saved` on that screen; nine tenths of the screen if `saved` is empty.
    static QRect frameOnScreen(QRect saved, const QRect& screen);

private:
    void noteChange();
    void store();

    TabWindow& m_window;
    bool m_isSaving = false;
    Timer m_nextStore;
};

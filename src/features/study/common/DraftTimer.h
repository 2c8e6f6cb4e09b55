#pragma once

#include "platform/Timer.h"

/// Says when to keep what stands in an open editor, in case the program is killed.
class DraftTimer
{
public:
    /// For each change. Runs `keep` every second while they go on, and until it answers true.
    void noteChange(const std::function<bool()>& keep)
    {
        if (m_timer.isActive())
            return;
        m_timer.start(std::chrono::seconds(1), [this, keep] {
            if (!keep()) // the disk may soon have room again
                noteChange(keep);
        });
    }

    void stop() { m_timer.stop(); }

private:
    Timer m_timer;
};

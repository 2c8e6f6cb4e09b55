#pragma once

#include "platform/Timer.h"

/// Says when to keep what stands in an open editor, in case the program is killed.
class DraftTimer
{
public:
    /// For each change. Runs `keep` every second while they go on.
    void noteChange(std::function<void()> keep)
    {
        if (!m_timer.isActive())
            m_timer.start(std::chrono::seconds(1), std::move(keep));
    }

    void stop() { m_timer.stop(); }

private:
    Timer m_timer;
};

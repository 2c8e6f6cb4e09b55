#pragma once

#include "voices/Voice.h"
#include "voices/values/Speech.h"

#include <map>
#include <memory>
#include <mutex>

class ConfinedProcess;

namespace voices {

/// Turns text into sound in confined processes, which it starts when they are first needed and keeps until
/// it goes. Any threads but the main one may use it at the same time.
class Synthesizer
{
public:
    Synthesizer();
    ~Synthesizer();

    /// Blocks. None if the voice's program is missing, dies or overruns; the next call starts another.
    std::optional<Speech> speak(const Voice& voice, const QString& text);

private:
    std::unique_ptr<ConfinedProcess> take(Voice::Program program);
    void keep(Voice::Program program, std::unique_ptr<ConfinedProcess> process);

    std::mutex m_mutex;
    std::map<Voice::Program, std::unique_ptr<ConfinedProcess>> m_idle;
};

} // namespace voices

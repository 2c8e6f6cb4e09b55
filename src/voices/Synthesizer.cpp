/*
 * Has child processes speak, and keeps at most one idle process for each program. speak takes a
 * process out of the map, waits for its reply without holding the lock, and puts it back only if
 * the reply decodes. Otherwise the process is destroyed with the local pointer.
 */
#include "voices/Synthesizer.h"

#include "platform/process/ConfinedProcess.h"

using namespace std::chrono_literals;

namespace voices {
namespace {

constexpr auto patience = 10s;
constexpr qsizetype mostSpeechBytes = 16 << 20;

} // namespace

Synthesizer::Synthesizer() = default;
// Defined where ConfinedProcess is complete, which unique_ptr needs to delete it.
Synthesizer::~Synthesizer() = default;

std::optional<Speech> Synthesizer::speak(const Voice& voice, const QString& text)
{
    try {
        auto process = take(voice.program);
        auto speech = Speech::decode(process->request(Request{voice.key, text}.encoded(), patience));
        if (speech)
            keep(voice.program, std::move(process));
        return speech;
    } catch (const ProcessError& error) {
        qWarning() << "The voice" << voice.id() << "failed:" << error.what();
        return std::nullopt;
    }
}

std::unique_ptr<ConfinedProcess> Synthesizer::take(Voice::Program program)
{
    const std::scoped_lock lock(m_mutex);
    // The move leaves null behind, so a second thread gets a process of its own.
    if (auto idle = std::move(m_idle[program]); idle && idle->isRunning())
        return idle;
    return std::make_unique<ConfinedProcess>(program == Voice::Program::Flite ? "pellora-flite"
                                                                              : "pellora-espeak",
                                             ConfinedProcess::Options{.mostReplyBytes = mostSpeechBytes});
}

void Synthesizer::keep(Voice::Program program, std::unique_ptr<ConfinedProcess> process)
{
    const std::scoped_lock lock(m_mutex);
    // Replaces, and so destroys, one that another thread put back meanwhile.
    m_idle[program] = std::move(process);
}

} // namespace voices

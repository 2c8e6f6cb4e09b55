/*
 * Makes whatever the installed factory makes, or a `PulseOutput` while the factory is empty.
 */
#include "platform/audio/AudioOutput.h"

#include "platform/audio/PulseOutput.h"

namespace {

AudioOutput::Factory installed;

} // namespace

std::unique_ptr<AudioOutput> AudioOutput::make()
{
    return installed ? installed() : std::make_unique<PulseOutput>();
}

void AudioOutput::install(Factory factory)
{
    installed = std::move(factory);
}

/*
 * Keeps one engine session for the process, with its configuration and link processor, in three
 * file-level objects that the static functions share. `configure` comes first and stores the
 * configuration; the session and the processor are then built on first request. `reset` drops all
 * three.
 */
#include "praxion/PraxionSession.h"

#include "praxion/LinkProcessor.h"
#include "praxion/Session.h"

#include <QCoreApplication>

namespace {

std::optional<LXSessionConfig> configuration;
std::unique_ptr<Session> session;
std::unique_ptr<LinkProcessor> processor;

} // namespace

void PraxionSession::configure(std::shared_ptr<const LXAppConfig> appConfig)
{
    configure(LXSessionConfig(std::move(appConfig)));
}

void PraxionSession::configure(LXSessionConfig config)
{
    // A session made from an earlier configuration has to go, or `shared` would keep returning it
    // and ignore the new one.
    reset();
    configuration = std::move(config);

    // The session's threads and sockets must go before the application object does.
    qRemovePostRoutine(reset);
    qAddPostRoutine(reset);
}

bool PraxionSession::isConfigured()
{
    return configuration.has_value();
}

void PraxionSession::reset()
{
    processor.reset();
    session.reset();
    configuration.reset();
}

Session& PraxionSession::shared()
{
    if (!session)
        session = std::make_unique<Session>(sessionConfig());
    return *session;
}

LinkProcessor& PraxionSession::linkProcessor()
{
    if (!processor)
        processor = std::make_unique<LinkProcessor>();
    return *processor;
}

const LXSessionConfig& PraxionSession::sessionConfig()
{
    // `qFatal` ends the process, so the dereference below is reached only with a configuration.
    if (!configuration)
        qFatal("Unable to create session: PraxionSession::configure has not been called");
    return *configuration;
}

std::shared_ptr<const LXAppConfig> PraxionSession::appConfig()
{
    return configuration ? configuration->appConfig : nullptr;
}

#pragma once

#include "praxion/LXSessionConfig.h"

class LinkProcessor;
class Session;

/// The way into the engine: holds the one session of the process. Like all of the engine's public
/// classes, it is for the main thread.
class PraxionSession
{
public:
    /// Called once, before anything else. The session is made when it is first asked for.
    static void configure(std::shared_ptr<const LXAppConfig> appConfig);
    static void configure(LXSessionConfig config);
    static bool isConfigured();

    /// Ends the session and forgets the configuration, as quitting does.
    static void reset();

    static Session& shared();
    static LinkProcessor& linkProcessor();
    static const LXSessionConfig& sessionConfig();

    /// The object given to `configure`; null before that.
    static std::shared_ptr<const LXAppConfig> appConfig();
};

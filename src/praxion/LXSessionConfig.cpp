/*
 * Fills in a session's folders and service address on construction; an unset environment variable
 * leaves the address empty.
 */
#include "praxion/LXSessionConfig.h"

#include "platform/AppFolders.h"

LXSessionConfig::LXSessionConfig(std::shared_ptr<const LXAppConfig> config)
    : appConfig(std::move(config)), dataFolder(AppFolders::data()), cacheFolder(AppFolders::cache()),
      serviceUrl(qEnvironmentVariable("PELLORA_SERVICE_URL"))
{}

QString LXSessionConfig::getPraxionVersion() const
{
    return PRAXION_VERSION;
}

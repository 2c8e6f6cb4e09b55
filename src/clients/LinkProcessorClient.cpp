/*
 * Forwards each live operation to the session's link processor, which is looked up again at every
 * call instead of being kept in the client.
 */
#include "clients/LinkProcessorClient.h"

#include "clients/Forwarding.h"
#include "praxion/PraxionSession.h"

LinkProcessorClient LinkProcessorClient::liveValue()
{
    LinkProcessorClient client;
    // This is the address of an existing object and so never null; the empty result that
    // `forwardTo` has for a missing target doesn't occur here.
    const auto processor = [] { return &PraxionSession::linkProcessor(); };
    client.linksReadyForLibraryProcessing =
        forwardTo(processor, &LinkProcessor::linksReadyForLibraryProcessing);
    client.clearLinksForLibraryProcessing =
        forwardTo(processor, &LinkProcessor::clearLinksForLibraryProcessing);
    client.setSignOutAllowedDelegate = forwardTo(processor, &LinkProcessor::setSignOutAllowedDelegate);
    client.getIsSigningInPublisher = forwardTo(processor, &LinkProcessor::isSigningIn);
    client.getProgressPublisher = forwardTo(processor, &LinkProcessor::progress);
    client.getLinkErrorsPublisher = forwardTo(processor, &LinkProcessor::linkErrors);
    return client;
}

// All six operations are ignored: a call does nothing or gives a default-constructed stream,
// without a report.
LinkProcessorClient LinkProcessorClient::testValue()
{
    LinkProcessorClient client;
    client.linksReadyForLibraryProcessing.ignore();
    client.clearLinksForLibraryProcessing.ignore();
    client.setSignOutAllowedDelegate.ignore();
    client.getIsSigningInPublisher.ignore();
    client.getProgressPublisher.ignore();
    client.getLinkErrorsPublisher.ignore();
    return client;
}

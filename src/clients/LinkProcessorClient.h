/*
 * Declares what the application can ask of link processing: a stream of links with a way to clear
 * them, and streams for sign-in, progress and errors.
 */
#pragma once

#include "clients/Operation.h"
#include "praxion/LinkProcessor.h"

/// The engine's link processor, which follows a link without asking the student anything.
struct LinkProcessorClient
{
    static constexpr auto clientName = "LinkProcessorClient";

    CLIENT_OPERATION(linksReadyForLibraryProcessing, Stream<std::optional<LXLink>>());
    CLIENT_OPERATION(clearLinksForLibraryProcessing, void());
    // The weak pointer doesn't keep the delegate alive, so its owner must.
    CLIENT_OPERATION(setSignOutAllowedDelegate, void(std::weak_ptr<SSOSignOutAllowedDelegate> delegate));
    CLIENT_OPERATION(getIsSigningInPublisher, Stream<bool>());
    CLIENT_OPERATION(getProgressPublisher, Stream<ProgressEvent>());
    CLIENT_OPERATION(getLinkErrorsPublisher, Stream<PraxionError>());

    static LinkProcessorClient liveValue();
    // Previews work on the real processor, unlike tests.
    static LinkProcessorClient previewValue() { return liveValue(); }
    static LinkProcessorClient testValue();
};

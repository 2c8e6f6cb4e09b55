#pragma once

#include "platform/Job.h"
#include "platform/Published.h"
#include "praxion/LXLink.h"
#include "praxion/PraxionError.h"
#include "praxion/ProgressEvent.h"

/// Decides whether a link for another account may sign the current user out.
class SSOSignOutAllowedDelegate
{
public:
    virtual ~SSOSignOutAllowedDelegate() = default;
    virtual bool isSignOutAllowed(const LXLink& link) = 0;
};

/// Follows a link without asking the student anything: signs in where the link calls for it, then
/// offers the link to the library. Owned by `PraxionSession`.
class LinkProcessor : public QObject
{
public:
    Job<> process(LXLink link);

    Stream<std::optional<LXLink>> linksReadyForLibraryProcessing() const { return m_readyLink; }
    void clearLinksForLibraryProcessing() { m_readyLink.set(std::nullopt); }

    Stream<bool> isSigningIn() const { return m_isSigningIn; }
    Stream<ProgressEvent> progress() const { return m_progress; }
    Stream<PraxionError> linkErrors() const { return m_errors; }

    /// Without a delegate, nobody is signed out.
    void setSignOutAllowedDelegate(std::weak_ptr<SSOSignOutAllowedDelegate> delegate);

private:
    Job<> signIn(LXLink link);

    Published<std::optional<LXLink>> m_readyLink;
    Published<bool> m_isSigningIn;
    EventStream<ProgressEvent> m_progress;
    EventStream<PraxionError> m_errors;
    std::weak_ptr<SSOSignOutAllowedDelegate> m_signOutAllowedDelegate;
};

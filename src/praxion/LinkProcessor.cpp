/*
 * Signs in for a link where needed, then publishes it as ready. A PraxionError on the way goes to
 * the error stream instead of the caller, and the ready link keeps its earlier value.
 */
#include "praxion/LinkProcessor.h"

#include "praxion/PraxionUserService.h"

Job<> LinkProcessor::process(LXLink link)
{
    try {
        if (!PraxionUserService().isSSOLinkForCurrentUser(link))
            co_await signIn(link);
        m_readyLink.set(link);
    } catch (const PraxionError& error) {
        m_errors.send(error);
    }
}

void LinkProcessor::setSignOutAllowedDelegate(std::weak_ptr<SSOSignOutAllowedDelegate> delegate)
{
    m_signOutAllowedDelegate = std::move(delegate);
}

Job<> LinkProcessor::signIn(LXLink link)
{
    const PraxionUserService users;
    if (!link.isSSORequest())
        throw PraxionError::link(LinkError::NotSignedIn);
    if (!link.isSSOValid())
        throw PraxionError::link(LinkError::Invalid);
    // The delegate is asked only while somebody is signed in, and one that has expired counts as a
    // refusal. These checks precede the progress events, so a refused link never shows as a
    // sign-in.
    if (const auto delegate = m_signOutAllowedDelegate.lock();
        users.isSignedIn() && !(delegate && delegate->isSignOutAllowed(link)))
        throw PraxionError::link(LinkError::SignOutRefused);

    m_isSigningIn.set(true);
    m_progress.send({.fraction = 0});
    try {
        co_await users.signIn(link);
    } catch (const PraxionError& error) {
        m_progress.send({ProgressEvent::Kind::Stopped});
        m_isSigningIn.set(false);
        throw error.kind() == PraxionError::Kind::Auth ? PraxionError::link(LinkError::NotAuthorized) : error;
    }
    m_progress.send({ProgressEvent::Kind::Completed});
    m_isSigningIn.set(false);
}

/*
 * Drives a coroutine's frame through its waits and settles the outcome that it shares with its
 * handles. A wait ends with a result, and the coroutine resumes, or without one, and the frame is
 * destroyed. Cancelling and the owner's destruction both lead to unwind.
 */
#include "platform/JobFrame.h"

#include <QDebug>

namespace detail {

OutcomeBase::~OutcomeBase()
{
    if (!m_error || m_errorSeen)
        return;
    try {
        std::rethrow_exception(m_error);
    } catch (const Cancelled&) {
    } catch (const std::exception& error) {
        qWarning() << "A job failed and nobody was waiting for it:" << error.what();
    } catch (...) {
        qWarning() << "A job failed and nobody was waiting for it";
    }
}

void OutcomeBase::fail(std::exception_ptr error)
{
    if (isSettled())
        return;
    keep(std::move(error));
    settle();
}

void OutcomeBase::keep(std::exception_ptr error)
{
    m_error = std::move(error);
    m_hasResult = true;
}

void OutcomeBase::cancel()
{
    // Taken out before it is called: it may destroy the frame, whose destructor clears m_unwind
    // and would destroy the function while it runs.
    if (const auto unwind = std::exchange(m_unwind, nullptr))
        unwind();
    else
        settle();
}

void OutcomeBase::settle()
{
    if (std::exchange(m_isSettled, true))
        return;
    // The list is moved out first, since a waiter may run code that changes m_waiters.
    for (const auto& waiter : std::exchange(m_waiters, {}))
        waiter();
}

void OutcomeBase::throwIfFailed()
{
    if (isAbandoned())
        throw Cancelled();
    // From here on somebody knows of the error, so the destructor won't log it.
    m_errorSeen = true;
    if (m_error)
        std::rethrow_exception(m_error);
}

JobFrame::JobFrame(const QObject* owner, std::coroutine_handle<> coroutine,
                   std::shared_ptr<OutcomeBase> outcome)
    : m_coroutine(coroutine), m_outcome(std::move(outcome)),
      m_ownerTie(QObject::connect(owner, &QObject::destroyed, [this] { unwind(); }))
{
    m_outcome->whenCancelled([this] { unwind(); });
}

JobFrame::~JobFrame()
{
    QObject::disconnect(m_ownerTie);
    // The outcome may outlive the frame, to which this callback holds a bare pointer.
    m_outcome->whenCancelled(nullptr);
}

bool JobFrame::mayProceed(const OutcomeBase& awaited) const
{
    return !m_doomed && awaited.isSettled() && !awaited.isAbandoned();
}

void JobFrame::waitFor(OutcomeBase& awaited)
{
    if (m_doomed || awaited.isAbandoned())
        return end();
    m_waiting = true;
    // The awaited outcome can't drop a waiter, so this may be called after the frame is gone. The
    // weak pointer has to be checked before any member is read.
    awaited.whenSettled([this, &awaited, alive = std::weak_ptr(m_alive)] {
        if (alive.expired() || m_doomed)
            return;
        if (awaited.isAbandoned()) {
            unwind();
            return;
        }
        m_waiting = false;
        m_coroutine.resume();
    });
}

// A frame that is running, and so further up the stack, is unwound at its next wait.
void JobFrame::unwind()
{
    if (!std::exchange(m_doomed, true) && m_waiting)
        end();
}

// Whoever waits for the job goes on once its locals and parameters are gone.
void JobFrame::end()
{
    // The copy keeps the outcome alive when destroying the frame takes m_outcome with it.
    const auto outcome = m_outcome;
    m_coroutine.destroy(); // and this frame with it
    outcome->settle();
}

} // namespace detail

#pragma once

#include "publisher/accounts/Throttle.h"

#include <optional>

namespace publisher {

class Accounts;
class Store;
struct Account;
struct ServerOptions;

/// Lets whoever sits at a computer choose a new password in place of a forgotten one, at the service that
/// runs in the program there. If several people have accounts on it, they are asked a question of their own
/// first. Elsewhere only the operator can help. Owned by the Service. Failures are Refusals for the form.
class Recovery
{
public:
    Recovery(Store& store, Accounts& accounts, const ServerOptions& options);

    bool isOffered() const { return m_isOffered; }
    /// No question is asked, as nobody else has an account here.
    bool isFree();
    /// Whether somebody should choose a question before they need it.
    bool needsQuestion(const QString& email);
    std::optional<QString> questionOf(const QString& email);
    /// So that another one is chosen.
    void forgetQuestion(const QString& account);
    void setQuestion(const QString& account, const QString& question, const QString& answer);

    /// `answer` counts only if a question is asked.
    void choosePassword(const QString& email, const QString& answer, const QString& password);

private:
    void refuseUnlessOffered() const;
    void checkAnswer(const QString& email, const QString& answer);

    Store& m_store;
    Accounts& m_accounts;
    const bool m_isOffered;
    Throttle m_guesses{5};
};

} // namespace publisher

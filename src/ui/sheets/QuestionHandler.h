#pragma once

#include <QCoreApplication>

#include <functional>
#include <optional>

/// Shows a view model's alert as a question sheet on the active window.
class QuestionHandler
{
    Q_DECLARE_TR_FUNCTIONS(QuestionHandler)

public:
    /// `state` has a `title`, a `message` and up to two `buttons`, each with a `label`, an optional `action`
    /// and perhaps a `toolTip`. On a later turn, and while `owner` lives, `handler` gets the chosen
    /// button's action. A sheet that is dismissed counts as its second button, or as no action.
    template <class Alert, class Handler>
    static void alert(const Alert& state, const QObject* owner, Handler handler)
    {
        using OptionalAction = decltype(state.buttons.front().action);
        QList<Choice> choices;
        for (const auto& button : state.buttons) {
            choices.append(
                {.label = button.label, .deliver = [handler, action = button.action] { handler(action); }});
            if constexpr (requires { button.toolTip; })
                choices.last().toolTip = button.toolTip;
        }
        ask(state.title, state.message, choices, owner, [handler] { handler(OptionalAction()); });
    }

private:
    struct Choice
    {
        QString label;
        QString toolTip;
        std::function<void()> deliver;
    };

    static void ask(const QString& title, const QString& message, const QList<Choice>& choices,
                    const QObject* owner, const std::function<void()>& deliverNothing);
};

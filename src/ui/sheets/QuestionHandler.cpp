/*
 * Turns a list of up to two choices into a question sheet on the active window, and passes the
 * outcome back through `callSoon` rather than from inside the sheet's own callback. An empty list
 * becomes a notice with one button.
 */
#include "ui/sheets/QuestionHandler.h"

#include "core/Log.h"
#include "platform/Scheduler.h"
#include "ui/sheets/Question.h"

void QuestionHandler::ask(const QString& title, const QString& message, const QList<Choice>& choices,
                          const QObject* owner, const std::function<void()>& deliverNothing)
{
    const auto later = [owner](const std::function<void()>& deliver) {
        return [owner, deliver] { callSoon(owner, deliver); };
    };
    const auto toolTipOf = [](const Choice& choice) {
        return choice.toolTip.isEmpty() ? tr("Select %1").arg(choice.label) : choice.toolTip;
    };

    // No sheet comes up and nothing is delivered here, so the handler never hears of this alert.
    if (choices.size() > 2)
        return logMessage("QuestionHandler.alert: " + title + " - contains too many buttons, bailing ...");
    if (choices.isEmpty()) {
        // Some alerts say all that there is to say in their title.
        if (message.isEmpty() && !title.isEmpty())
            askQuestion(nullptr, {.title = title, .trueChoice = tr("OK"), .trueTooltip = tr("Close Window")});
        else
            presentAlert(nullptr, title, message);
        // Queued at once, without waiting for the notice to be closed.
        return callSoon(owner, deliverNothing);
    }

    // With a single choice the empty label leaves the sheet one button, and Escape delivers no
    // action. With two, Escape delivers the second.
    const Choice second = choices.value(1, {.deliver = deliverNothing});
    askQuestion(nullptr, {.title = title,
                          .question = message,
                          .trueChoice = choices[0].label,
                          .trueTooltip = toolTipOf(choices[0]),
                          .falseChoice = second.label,
                          .falseToolTip = toolTipOf(second),
                          .owner = owner,
                          .okMethod = later(choices[0].deliver),
                          .cancelMethod = later(second.deliver)});
}

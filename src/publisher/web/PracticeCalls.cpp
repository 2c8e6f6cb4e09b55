/*
 * Tells a client which sets of questions a title has and how far the caller has come with each.
 * Both calls get the bank through questionsFor, with the caller's account and the title in the
 * address.
 */
#include "publisher/Service.h"
#include "publisher/web/Routes.h"

#include <QJsonArray>

namespace publisher {
namespace {

Reply manifest(Service& service, const Request& request, const Claims& caller)
{
    const auto bank = service.practice.questionsFor(caller.account, request.arguments[0]);
    QJsonArray sets;
    for (const QuestionSet& set : bank->sets) {
        sets.append(QJsonObject{{"id", set.id},
                                {"type", "assessment"},
                                {"kind", set.isSummative ? "summative" : "formative"},
                                {"questions", set.questions.size()},
                                {"cfi", set.place.toString()}});
    }
    // Without sets the answer is the empty list alone, with neither version nor date.
    if (sets.isEmpty())
        return Reply::json({{"sets", sets}});
    return Reply::json({{"version", bank->version()},
                        {"created", isoTime(bank->modified.toSecsSinceEpoch())},
                        {"sets", sets}});
}

Reply states(Service& service, const Request& request, const Claims& caller)
{
    const QString& titleId = request.arguments[0];
    const auto bank = service.practice.questionsFor(caller.account, titleId);
    const QJsonValue asked = request.json().value("sets");
    if (!asked.isArray())
        throw Refusal(Refusal::BadRequest, tr("Name the sets of questions."));

    const Progress progress = service.practice.progress(caller.account, titleId, *bank);
    QJsonArray states;
    for (const QJsonValue id : asked.toArray()) {
        const QuestionSet* set = bank->find(id.toString());
        // Answers match the request by position, so an unknown set still needs one and counts as
        // incomplete: if "a" is correct and "b" is unknown, asking for both gives [3, 0].
        states.append(int(set ? progress.stateOf(*set) : PracticeState::Incomplete));
    }
    return Reply::json({{"states", states}});
}

} // namespace

void addPracticeCalls(Router& router, Service& service)
{
    router.add("GET /api/titles/*/practice", withToken(service, manifest));
    router.add("POST /api/titles/*/practice/states", withToken(service, states));
}

} // namespace publisher

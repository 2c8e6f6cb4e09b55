/*
 * Lists the service's voices and speaks text with them, for a title named in the address. Both
 * calls first go through requireVoicesForTitle, which looks at the caller's licence and at whether
 * the title allows such voices, so no speech is made before that.
 */
#include "publisher/Service.h"
#include "publisher/web/Routes.h"

#include <QJsonArray>

namespace publisher {
namespace {

void requireVoicesForTitle(Service& service, const Request& request, const Claims& caller)
{
    // A copy, as nothing here holds on to the listing after this statement.
    const Title title = service.catalog.latest()->title(request.arguments[0]);
    service.licences.currentLicence(caller.account, title);
    if (!title.allowsServiceVoices)
        throw Refusal(Refusal::VoicesForbidden, tr("This title does not allow for AI-enhanced voices."));
}

Reply listVoices(Service& service, const Request& request, const Claims& caller)
{
    requireVoicesForTitle(service, request, caller);
    QJsonArray list;
    for (const voices::Voice& voice : voices::serviceVoices())
        list.append(QJsonObject{{"id", voice.id()}, {"name", voice.name}, {"language", voice.language}});
    return Reply::json({{"voices", list}});
}

Reply speak(Service& service, const Request& request, const Claims& caller)
{
    requireVoicesForTitle(service, request, caller);
    const QJsonObject body = request.json();
    const voices::Voice* voice = findVoice(voices::serviceVoices(), body["voice"].toString());
    const QString text = body["text"].toString();
    if (!voice)
        throw Refusal(Refusal::BadRequest, tr("The service has no such voice."));
    // The size counts UTF-16 units, so a character such as an emoji may count as two towards the
    // limit.
    if (text.isEmpty() || text.size() > voices::Request::longestText)
        throw Refusal(Refusal::BadRequest, tr("The text is empty or too long."));

    // An empty result means that synthesis failed, which is answered as a passing condition and
    // not as a mistake in the request.
    const auto speech = service.synthesizer.speak(*voice, text);
    if (!speech)
        throw Refusal(Refusal::Unavailable, tr("The service's voices are not available just now."));
    return {.contentType = "application/cbor", .body = speech->encoded()};
}

} // namespace

void addSpeechCalls(Router& router, Service& service)
{
    router.add("GET /api/titles/*/voices", withToken(service, listVoices));
    router.add("POST /api/titles/*/speech", withToken(service, speak));
}

} // namespace publisher

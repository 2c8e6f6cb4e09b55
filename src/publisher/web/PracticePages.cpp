/*
 * Shows a title's practice questions, marks the answers and shows the progress. The handlers for
 * one set begin with a Visit, which finds the set or refuses. The form goes out through
 * questionPage and comes back to markSet, where attemptFrom turns its fields into an Attempt; once
 * that is recorded, a redirect leads to showSet, which renders the stored attempt. Unfinished
 * answers are stored by keepDraft and read back by the same attemptFrom, so the names from
 * fieldName tie the form, the drafts and the marking together.
 */
#include "publisher/Service.h"
#include "publisher/web/Page.h"
#include "publisher/web/Routes.h"

namespace publisher {
namespace {

/// The set that an address names, for the visitor.
struct Visit
{
    // The members are initialized in the order of their declaration, and each uses the one before:
    // titleId, then bank, then set. Reordering the declarations would break this.
    Visit(Service& service, const Request& request, const Claims& visitor)
        : titleId(request.arguments[0]), bank(service.practice.questionsFor(visitor.account, titleId)),
          set(bank->find(request.arguments[1]))
    {
        if (!set)
            throw Refusal(Refusal::NotFound, tr("These questions are no longer part of the title."));
    }

    QString progressAddress() const { return "/practice/" + titleId; }
    QString address() const { return progressAddress() + '/' + set->id; }

    QString titleId;
    std::shared_ptr<const QuestionBank> bank;
    // Points into the bank, which the shared pointer beside it keeps alive.
    const QuestionSet* set;
};

QString describe(const QuestionSet& set)
{
    const qsizetype count = set.questions.size();
    if (set.isSummative)
        return tr("Knowledge check");
    return count == 1 ? tr("1 practice question") : tr("%1 practice questions").arg(count);
}

Page pageOf(const Visit& visit, const QString& file, Html::Values values)
{
    // merge leaves keys that are already there, so a value from the caller wins over the one set
    // here.
    values.merge(Html::Values{{"kind", describe(*visit.set)},
                              {"address", visit.address()},
                              {"progress", visit.progressAddress()},
                              {"cfi", visit.set->place.toString()}});
    return {visit.set->title, Html::fromFile(file, values), Page::Layout::Practice};
}

/// The radio buttons of a question share a field, and each check box has its own.
QString fieldName(const Question& question, int choice)
{
    // With the field "q1", a radio button is named "q1" for each choice, and the third check box
    // "q1-2".
    return question.takesSeveral ? question.field + '-' + QString::number(choice) : question.field;
}

/// What was picked stays with its question, whatever else has changed in the set since the page was made.
Attempt attemptFrom(const Request& request, const QuestionSet& set)
{
    Attempt attempt;
    for (const Question& question : set.questions) {
        // Each question gets an entry, even an empty one, so that positions in `picked` match
        // those in the set.
        Choices& picked = attempt.picked.emplace_back();
        for (int choice = 0; choice < question.choices.size(); ++choice) {
            // The value has to be the number of a choice that exists. For check boxes, "q1-0=0"
            // and "q1-2=2" give the picks 0 and 2, in rising order whatever order they came in.
            if (request.fields.value(fieldName(question, choice)) == QString::number(choice))
                picked.append(choice);
        }
    }
    return attempt;
}

/// Whether something was picked for a question that the set no longer has.
bool isOutdated(const Request& request, const QuestionSet& set)
{
    // section drops the number of a check box, turning "q1-2" into "q1". So a question's field
    // must not contain a hyphen itself, and any other named input in the form would make it count
    // as outdated.
    return std::ranges::any_of(request.fields.keys(), [&](const QString& field) {
        return std::ranges::none_of(set.questions, [&](const Question& question) {
            return field.section('-', 0, 0) == question.field;
        });
    });
}

/// A complaint about the question stands in it, and brings the keyboard there.
Html askQuestion(const Question& question, qsizetype index, const Choices& picked, const QString& complaint)
{
    Html choices;
    for (int choice = 0; choice < question.choices.size(); ++choice) {
        // The first choice takes the focus, and only in a question that has a complaint.
        choices += Html::fill(
            R"(<label class="choice"><input type="{{type}}" name="{{name}}" value="{{value}}" {{focus}} {{checked}}>{{text}}</label>)",
            {{"type", QString(question.takesSeveral ? "checkbox" : "radio")},
             {"name", fieldName(question, choice)},
             {"value", QString::number(choice)},
             {"checked", QString(picked.contains(choice) ? "checked" : "")},
             {"focus", QString(!complaint.isEmpty() && choice == 0 ? "autofocus" : "")},
             {"text", question.choices[choice]}});
    }
    return Html::fill("<fieldset><legend>{{number}}. {{text}} "
                      "<small>{{hint}}</small></legend>{{alert}}{{choices}}</fieldset>",
                      {{"number", QString::number(index + 1)},
                       {"text", question.text},
                       {"hint", question.takesSeveral ? tr("Choose all that apply.") : tr("Choose one.")},
                       {"alert", Page::alert(complaint)},
                       {"choices", choices}});
}

/// A complaint is about the whole set, or one question in it.
Page questionPage(const Visit& visit, const Attempt& soFar = {}, const QString& complaint = {},
                  qsizetype faulty = -1)
{
    Html questions;
    for (qsizetype i = 0; i < visit.set->questions.size(); ++i)
        questions += askQuestion(visit.set->questions[i], i, soFar.picked.value(i),
                                 i == faulty ? complaint : QString());
    // With `faulty` at -1 the complaint stands above the questions; otherwise askQuestion has
    // already put it in its question.
    Page page = pageOf(visit, "practice-questions.html",
                       {{"alert", faulty < 0 ? Page::alert(complaint) : Html()}, {"questions", questions}});
    // The focus is in the faulty question then, and replyTo must not give it to the title as well.
    page.hasOwnFocus = faulty >= 0;
    return page;
}

QString verdictClass(bool isRight)
{
    return isRight ? "correct" : "incorrect";
}

/// Only the choices that were picked, or should have been.
Html markChoices(const Question& question, const Choices& picked)
{
    Html choices;
    for (int choice = 0; choice < question.choices.size(); ++choice) {
        const bool isRight = question.answer.contains(choice);
        // With the answer 0 and 2 and the picks 0 and 1, choice 0 is marked right, 1 wrong and 2
        // missed, and choice 3 is left out.
        if (!isRight && !picked.contains(choice))
            continue;
        const QString remark = !isRight                  ? tr("Your answer, which is wrong:")
                               : picked.contains(choice) ? tr("Your answer, which is right:")
                                                         : tr("The answer that you missed:");
        choices += Html::fill(R"(<li class="choice {{class}}"><small>{{remark}}</small> {{text}}</li>)",
                              {{"class", picked.contains(choice) ? verdictClass(isRight) : QString()},
                               {"remark", remark},
                               {"text", question.choices[choice]}});
    }
    return choices;
}

/// Each question is a Tab stop named by all its text, since a screen reader cannot roam a panel's page.
Page resultPage(const Visit& visit, const Attempt& attempt)
{
    const QuestionSet& set = *visit.set;
    Html questions;
    for (qsizetype i = 0; i < set.questions.size(); ++i) {
        const Question& question = set.questions[i];
        // The picks must equal the answer as a whole, so one missing or extra choice makes the
        // question incorrect.
        const bool isRight = attempt.picked.value(i) == question.answer;
        questions += Html::fill(
            R"(<section tabindex="0" role="group" aria-labelledby="q{{number}} a{{number}} e{{number}}">)"
            R"(<h2 id="q{{number}}"><small class="{{class}}">{{verdict}}</small> {{number}}. {{text}}</h2>)"
            R"(<ul id="a{{number}}">{{choices}}</ul><p id="e{{number}}">{{explanation}}</p></section>)",
            {{"class", verdictClass(isRight)},
             {"verdict", isRight ? tr("Correct") : tr("Incorrect")},
             {"number", QString::number(i + 1)},
             {"text", question.text},
             {"choices", markChoices(question, attempt.picked.value(i))},
             {"explanation", question.explanation}});
    }
    const int score = attempt.score(set);
    // A summative set gets no class for its score; another is correct only when the score equals
    // the number of questions.
    return pageOf(visit, "practice-results.html",
                  {{"class", set.isSummative ? QString() : verdictClass(score == set.questions.size())},
                   {"score", tr("You answered %1 of %2 correctly.").arg(score).arg(set.questions.size())},
                   {"questions", questions}});
}

/// A set that is to be retried starts afresh, and one that is done shows its results.
Reply showSet(Service& service, const Request& request, const Claims& visitor)
{
    const Visit visit(service, request, visitor);
    const Progress progress = service.practice.progress(visitor.account, visit.titleId, *visit.bank);
    const PracticeState state = progress.stateOf(*visit.set);
    // An address with "view=results" shows the results of an incorrect set too, as markSet needs
    // after a wrong attempt. An incomplete set shows its questions whatever the view.
    const QString view =
        request.fields.value("view", state == PracticeState::Incorrect ? "questions" : "results");
    if (state == PracticeState::Incomplete || view != "results") {
        // The stored draft is the body of a form, so an empty Request takes in its fields and
        // attemptFrom can read it like a posted one.
        Request draft;
        draft.addFields(service.practice.draft(visitor.account, visit.titleId, visit.set->id));
        return questionPage(visit, attemptFrom(draft, *visit.set)).replyTo(request);
    }
    return resultPage(visit, progress.attempts.value(visit.set->id)).replyTo(request);
}

Reply markSet(Service& service, const Request& request, const Claims& visitor)
{
    const Visit visit(service, request, visitor);
    const Attempt attempt = attemptFrom(request, *visit.set);
    // Finds the first question without picks, or -1. An index of 2 is shown to the visitor as
    // question 3, and the form keeps the other answers.
    if (const qsizetype open = attempt.picked.indexOf(Choices()); open >= 0) {
        const QString complaint = isOutdated(request, *visit.set)
                                      ? tr("The questions have changed. Question %1 has no answer yet.")
                                      : tr("Question %1 has no answer yet.");
        return questionPage(visit, attempt, complaint.arg(open + 1), open).replyTo(request);
    }
    try {
        service.practice.record(visitor.account, visit.titleId, *visit.set, attempt);
    } catch (const sqlite::Error& error) {
        // The choices come back with the form, to be sent again once there is room.
        qCWarning(serviceLog) << "Could not store an attempt:" << error.what();
        const QString complaint = tr("Your answers could not be saved. Check that the disk has room.");
        return questionPage(visit, attempt, complaint).replyTo(request);
    }
    // The view is named because an incorrect set would otherwise open as a form to fill in again.
    return Reply::redirect(QUrl(request.origin + visit.address() + "?view=results"));
}

Reply keepDraft(Service& service, const Request& request, const Claims& visitor)
{
    const Visit visit(service, request, visitor);
    // The body is handed over unparsed and without a check for open questions; showSet reads the
    // fields later.
    service.practice.keepDraft(visitor.account, visit.titleId, visit.set->id, request.body);
    return {.status = 204};
}

Reply showProgress(Service& service, const Request& request, const Claims& visitor)
{
    // Both lists follow the order of PracticeState, whose value is the index.
    static const QStringList classes{"incomplete", "complete", "incorrect", "correct"};
    const QStringList labels{tr("Incomplete"), tr("Complete"), tr("Incorrect"), tr("Correct")};

    const QString& titleId = request.arguments[0];
    const auto bank = service.practice.questionsFor(visitor.account, titleId);
    const Progress progress = service.practice.progress(visitor.account, titleId, *bank);
    Html sets;
    int done = 0;
    for (const QuestionSet& set : bank->sets) {
        const PracticeState state = progress.stateOf(set);
        // Correct and complete sets count as done and incorrect ones do not, so one set in each of
        // the four states gives 2 of 4.
        done += state == PracticeState::Complete || state == PracticeState::Correct;
        sets += Html::fill(
            R"(<li><a href="/practice/{{book}}/{{id}}">{{title}} <small class="{{class}}">{{state}} · {{kind}}</small></a>)"
            R"(<button class="secondary" data-call="goToCFI" data-cfi="{{cfi}}" aria-label="{{showWhat}}">{{show}}</button></li>)",
            {{"book", titleId},
             {"id", set.id},
             {"title", set.title},
             {"class", classes[int(state)]},
             {"state", labels[int(state)]},
             {"kind", describe(set)},
             {"cfi", set.place.toString()},
             {"show", tr("Show")},
             {"showWhat", tr("Show in Book: %1").arg(set.title)}});
    }
    const Html content = Html::fromFile(
        "practice-progress.html",
        {{"done", QString::number(done)}, {"count", QString::number(bank->sets.size())}, {"sets", sets}});
    return Page{tr("Question Progress"), content, Page::Layout::Practice}.replyTo(request);
}

} // namespace

void addPracticePages(Router& router, Service& service)
{
    // The first star is the title and the second the set, in the order in which Visit reads them.
    router.add("GET /practice/*", withCookie(service, showProgress));
    router.add("GET /practice/*/*", withCookie(service, showSet));
    router.add("POST /practice/*/*", withCookie(service, markSet));
    router.add("POST /practice/*/*/draft", withCookie(service, keepDraft));
}

} // namespace publisher

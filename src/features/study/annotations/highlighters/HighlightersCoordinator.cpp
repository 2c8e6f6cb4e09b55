/*
 * Carries out what the reader's views ask for highlights and highlighters, and adds the logging,
 * the spoken announcements and the questions around it. The sheets only collect a choice: their
 * confirm callbacks come back here, where the highlighter is created, edited or removed. A
 * highlight is recoloured at once, but deleted through callSoon, so deleteHighlight returns before
 * anything has been asked or removed. m_addSheet is shared by adding and editing, which therefore
 * cannot be open together.
 */
#include "features/study/annotations/highlighters/HighlightersCoordinator.h"

#include "clients/UserServiceClient.h"
#include "core/AnalyticsLogger.h"
#include "features/study/annotations/highlighters/AddHighlighterViewController.h"
#include "features/study/annotations/highlighters/HighlighterColors.h"
#include "features/study/annotations/highlighters/HighlighterListViewModel.h"
#include "features/study/annotations/highlighters/RemoveHighlighterViewController.h"
#include "platform/Announcements.h"
#include "platform/Scheduler.h"
#include "state/UserViewModel.h"
#include "ui/sheets/Question.h"
#include "ui/sheets/SheetTitlebarViewController.h"

HighlightersCoordinator::HighlightersCoordinator(UserViewModel& user, QString bookId, QWidget& view)
    : m_user(user), m_bookId(std::move(bookId)), m_view(view)
{}

HighlighterListViewModel& HighlightersCoordinator::highlighterListViewModel() const
{
    return *m_user.childViewModel<HighlighterListViewModel>();
}

bool HighlightersCoordinator::recolorHighlight(const LXHighlightCollection& collection,
                                               LXHighlightToken token, const LXHighlighter& highlighter) const
{
    // A recolouring that could not be stored is not announced; the caller learns of it from the
    // result.
    const bool isStored = collection.setHighlighter(token, highlighter);
    if (isStored)
        announceForAccessibility(tr("Highlight changed to %1").arg(highlighter.getLabel()));
    return isStored;
}

void HighlightersCoordinator::deleteHighlight(const LXHighlightCollection& collection, LXHighlightToken token,
                                              Confirm confirm)
{
    // Holds copies of the collection and the token, because it runs after deleteHighlight has
    // returned and its reference arguments may be gone.
    const auto remove = [this, collection, token] {
        // Logged before the removal, since the length is measured on the passage that the token
        // still marks. The event is therefore sent even if remove then fails, while the
        // announcement depends on success.
        logEvent(AnalyticsEvent::highlight_delete,
                 {{"lxbid", m_bookId},
                  {"sync_id", token.id},
                  {"length", QString::number(collection.getSelectionText(token).size())}});
        if (collection.remove(token))
            announceForAccessibility(tr("Highlight deleted"));
    };
    // With Never the note is not looked at and no question is asked.
    if (confirm == Confirm::Never)
        return callSoon(this, remove);
    // Without a note only the marked passage is at stake, so deleteOrAsk gets that passage to
    // show. It is read now, not when the question appears.
    if (collection.getNoteText(token).isEmpty()) {
        return callSoon(this, [this, remove, passage = collection.getSelectionText(token)] {
            deleteOrAsk(&m_view, tr("Delete this highlight?"), passage, this, remove);
        });
    }
    // With a note the question names both losses, and the focus starts on Cancel, so that a key
    // pressed out of habit keeps the note.
    callSoon(this, [this, remove] {
        askQuestion(&m_view, {.title = tr("Delete note & highlight?"),
                              .question = tr("Deleting the highlight will also delete the note. Are you sure "
                                             "you want to continue?"),
                              .trueChoice = tr("Delete"),
                              .trueTooltip = tr("Yes, delete the highlight and the note"),
                              .falseChoice = tr("Cancel"),
                              .falseToolTip = tr("No, do not delete the highlight or the note"),
                              .focusesFalseChoice = true,
                              .owner = this,
                              .okMethod = remove});
    });
}

void HighlightersCoordinator::showAddHighlighter(const std::optional<LXHighlighter>& highlighter,
                                                 const QList<LXHighlighter>& existing, QWidget* presenter,
                                                 SheetTitle title)
{
    // m_addSheet is a QPointer and turns null when the sheet is destroyed. The visibility test
    // also lets a new sheet open while a closed one still awaits deletion.
    if (m_addSheet && m_addSheet->isVisible())
        return;
    auto* content = new AddHighlighterViewController(highlighter, existing, title == SheetTitle::Shown);
    // Reads the colour, name and sharing from the content when the sheet is confirmed, not when it
    // opens. The highlighter is copied, as the caller's reference need not last that long; whether
    // there was one decides between editing and creating.
    const auto save = [this, content, highlighter] {
        if (highlighter)
            editHighlighter(*highlighter, content->color(), content->name(), content->isPublic());
        else
            createHighlighter(content->color(), content->name(), content->isPublic());
    };
    announceForAccessibility(highlighter ? tr("Edit highlighter panel active")
                                         : tr("Create highlighter panel active"));
    m_addSheet = SheetTitlebarViewController::showWithoutTitlebar(
        presenter, content, highlighter ? tr("Edit Highlighter") : tr("Add New Highlighter"), "sheet",
        {.owner = this, .confirmMethod = save});
}

void HighlightersCoordinator::showRemoveHighlighter(const LXHighlighter& highlighter, QWidget* presenter)
{
    // The lambda has its own copy of the highlighter, because the sheet is confirmed after this
    // method has returned.
    const auto remove = [highlighter] {
        logEvent(AnalyticsEvent::highlighter_manage_delete);
        highlighter.remove();
    };
    announceForAccessibility(tr("Remove highlighter panel active"));
    SheetTitlebarViewController::showWithoutTitlebar(
        presenter, new RemoveHighlighterViewController(highlighter, m_bookId), tr("Remove Highlighter"),
        "sheet", {.owner = this, .confirmMethod = remove});
}

void HighlightersCoordinator::createHighlighter(LXHighlighterColorEnum color, const QString& label,
                                                bool shared)
{
    // Logged before the request, so the count leaves out the new highlighter: a student with three
    // who adds a fourth is logged with 3.
    logEvent(AnalyticsEvent::highlighter_add,
             {{"lxbid", m_bookId},
              {"color", defaultHighlighterName(color)},
              {"number_of_highlighters", highlighterListViewModel().myHighlighters.value().size()}});
    dependency<UserServiceClient>().createHighlighter(label, color, shared);
}

void HighlightersCoordinator::editHighlighter(const LXHighlighter& highlighter, LXHighlighterColorEnum color,
                                              const QString& label, bool shared)
{
    highlighter.setColor(color);
    // The name is logged and set only if it differs, so a sheet confirmed with just a new colour
    // does not count as a rename. Colour and sharing are set regardless.
    if (label != highlighter.getLabel()) {
        logEvent(AnalyticsEvent::highlighter_edit_name, {{"lxbid", m_bookId}, {"name", label}});
        highlighter.setLabel(label);
    }
    highlighter.setShared(shared);
}

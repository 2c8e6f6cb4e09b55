/*
 * Builds the rows of the selection menu in its constructor, from one subject, and carries out what
 * is chosen from them. The subject decides which rows appear: someone else's highlight, one's own
 * highlight and a plain selection each get a different set. A choice goes through act, which emits
 * aboutToAct, runs a method of SelectionActions and then clears the text selection. Keys arrive in
 * keyPressEvent, where copying is the one choice that bypasses act.
 */
#include "features/reader/selection/ContextMenuViewController.h"

#include "core/Colors.h"
#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/panels/ReaderHost.h"
#include "features/reader/selection/FlashcardMenuViewController.h"
#include "features/reader/selection/HighlighterPalette.h"
#include "features/reader/selection/SubmenuRow.h"
#include "features/study/annotations/highlighters/HighlighterListViewModel.h"
#include "praxion/ViewerBookViewController.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"
#include "ui/views/Divider.h"

#include <QBoxLayout>
#include <QKeyEvent>

namespace {

constexpr int narrowestMenu = 224;
constexpr int rowInset = Spacing::small + Spacing::tiny;

} // namespace

// Another person's highlight gets the sharer's name in place of colours and a note row. One's own
// highlight or a plain selection gets both, except in a side-loaded book, which has neither. The
// text rows and reading aloud follow in all three cases.
ContextMenuViewController::ContextMenuViewController(ReaderHost& host, const MenuSubject& subject)
    : m_host(host), m_subject(subject), m_actions(host, subject)
{
    setContentsMargins(QMargins() + Spacing::tiny);
    // An item of no height that keeps the menu from getting narrower than 224 when its titles are
    // short.
    layout()->addItem(new QSpacerItem(narrowestMenu, 0, QSizePolicy::Minimum, QSizePolicy::Fixed));

    if (subject.highlight && !subject.highlight->isMine()) {
        addSharedBy(*subject.highlight);
        addLine();
    } else if (!host.reader.navigationProtocol.book()->isSideLoaded()) {
        addColors();
        addLine();
        addNoteRow();
    }
    addTextRows();
    if (canCopy() && FlashcardMenuViewController::isOffered(host))
        addFlashcardRow();
    // A line is added only after a button. If a shared highlight can be neither copied nor
    // defined, the last item is still the line from above, and a second would follow it directly.
    // In a side-loaded book there may be no item at all yet.
    if (!itemVCs().isEmpty() && qobject_cast<BasicButton*>(itemVCs().last()))
        addLine();
    addRow(tr("Read aloud from here"), {}, &SelectionActions::startReadAloud)
        ->setEnabled(subject.start.has_value());
}

// The order matters: aboutToAct comes first so that the menu closes before the action opens
// anything, and the selection is cleared last because the action may still read it. This object
// has to outlive the signal, since m_actions and m_host are used after it. For a plain Action the
// parameter pack is empty.
template <class... Parameters>
void ContextMenuViewController::act(void (SelectionActions::*action)(const Parameters&...) const,
                                    const Parameters&... arguments)
{
    emit aboutToAct();
    (m_actions.*action)(arguments...);
    m_host.reader.navigationProtocol.clearTextSelection();
}

void ContextMenuViewController::addSharedBy(const HighlightItem& highlight)
{
    auto* swatch = new BasicView;
    swatch->setFixedSize(Metrics::iconSize, Metrics::iconSize);
    swatch->setCornerRadius(4);
    const QRgb color = QColor(highlight.collection.getHexColor(highlight.token)).rgb();
    swatch->setBackgroundColor({color, color});

    // Without a known publisher the row stays, with nothing after the colon.
    const QString name = highlight.collection.publishedBy(highlight.token).value_or(QString());
    auto* label = new BasicLabel(tr("Shared by: %1").arg(name), Fonts::medium(11), Colors::PaletteNormalText);
    label->setMaxLines(1);
    label->setMaximumWidth(narrowestMenu);

    auto* row = new QHBoxLayout(addItem(new QWidget));
    row->setContentsMargins(rowInset, Spacing::small, rowInset, Spacing::small);
    row->setSpacing(Spacing::small);
    row->addWidget(swatch);
    row->addWidget(label, 1);
}

void ContextMenuViewController::addColors()
{
    const HighlighterListViewModel& list = m_host.highlighters.highlighterListViewModel();
    const auto& highlight = m_subject.highlight;
    // For an existing highlight its own highlighter goes in as the selected one, which makes the
    // palette offer deletion and recolouring. With nullopt it offers to create a highlight.
    auto* palette = addItem(new HighlighterPalette(
        list.myHighlighters.value(), list.activeHighlighter.value(),
        highlight ? highlight->collection.getHighlighter(highlight->token) : std::nullopt));
    connect(palette, &HighlighterPalette::highlighterChosen, this,
            [this](const LXHighlighter& chosen) { act(&SelectionActions::applyHighlighter, chosen); });
    connect(palette, &HighlighterPalette::newHighlighterWanted, this,
            [this] { act(&SelectionActions::openHighlighterSettings); });
}

void ContextMenuViewController::addNoteRow()
{
    // All three rows run the same action. Only the wording depends on whether there is a highlight
    // and whether it has a note.
    const Action action = &SelectionActions::addOrViewNote;
    if (!m_subject.highlight)
        addRow(tr("Add Note"), tr("Create a highlight of the selected text with a note"), action);
    else if (m_subject.highlight->hasNoteText())
        addRow(tr("View note"), tr("View the note for the highlight"), action);
    else
        addRow(tr("Add Note"), tr("Add a note to the highlight"), action);
}

void ContextMenuViewController::addTextRows()
{
    if (canCopy()) {
        addRow(tr("Copy"),
               m_subject.highlight ? tr("Copy the highlight to the clipboard")
                                   : tr("Copy the selected text to the clipboard"),
               &SelectionActions::copyText);
    }
    // Does not depend on canCopy, so a single word can be looked up even where the book forbids
    // copying.
    if (m_subject.isOneWord()) {
        const QString toolTip = m_subject.highlight ? tr("Get the definition and more of the highlight")
                                                    : tr("Get the definition and more of the selected text");
        addRow(tr("Define"), toolTip, &SelectionActions::showDefinition);
        addRow(tr("Search with Wikipedia"), toolTip, &SelectionActions::searchEncyclopedia);
    }
}

void ContextMenuViewController::addFlashcardRow()
{
    // The function makes a new chooser on each call, so its decks are read at that time. An empty
    // uuid, which stands for having no deck yet, is passed on to createFlashcard unchanged.
    auto* row = addItem(new SubmenuRow(tr("Create Flashcard"), [this] {
        auto* chooser = new FlashcardMenuViewController(m_host, tr("Choose a Deck"), tr("FLASHCARD DECKS"));
        chooser->setContentsMargins(QMargins() + Spacing::tiny);
        connect(chooser, &FlashcardMenuViewController::deckChosen, this,
                [this](const QString& uuid) { act(&SelectionActions::createFlashcard, uuid); });
        return chooser;
    }));
    row->setToolTip(m_subject.highlight ? tr("Create a flashcard using the highlight text")
                                        : tr("Create a flashcard using the selected text"));
}

void ContextMenuViewController::addLine()
{
    auto* column = new QVBoxLayout(addItem(new QWidget));
    column->setContentsMargins(0, Spacing::tiny, 0, Spacing::tiny);
    column->addWidget(new Divider);
}

BasicButton* ContextMenuViewController::addRow(const QString& title, const QString& toolTip, Action action)
{
    auto* row = addItem(new SingleButtonViewController(title));
    row->setToolTip(toolTip);
    connect(row, &BasicButton::pressed, this, [this, action] { act(action); });
    return row;
}

// Also decides whether flashcards are offered, as they take text out of the book too. A limit of 0
// forbids copying, and so does missing metadata; any other limit passes.
bool ContextMenuViewController::canCopy() const
{
    const MetadataPtr metadata = m_host.reader.navigationProtocol.book()->metadata();
    return !m_subject.text.isEmpty() && metadata && metadata->getCopyLimit() != 0;
}

/// Return means the ringed colour, also while no button has the focus. On a highlight, that would delete it.
bool ContextMenuViewController::isToHighlight(const QKeyEvent& key) const
{
    const bool isReturn = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
    // hasFocus is true for the menu itself, not for a focused button, which must get Return for
    // its own row. Where no palette was added there is no ringed colour to apply.
    return isReturn && !key.isAutoRepeat() && hasFocus() && !m_subject.highlight
           && findChild<HighlighterPalette*>();
}

void ContextMenuViewController::keyPressEvent(QKeyEvent* event)
{
    const auto& active = m_host.highlighters.highlighterListViewModel().activeHighlighter.value();
    if (event->matches(QKeySequence::Copy) && canCopy()) {
        // Emitted here directly, because going through act would clear the selection afterwards.
        emit aboutToAct();
        m_actions.copyText(); // the text stays selected, as it does before the menu opens
    } else if (active && isToHighlight(*event)) {
        // Without an active highlighter this branch is passed over, and Return goes to the base
        // class like other keys.
        act(&SelectionActions::applyHighlighter, *active);
    } else {
        NoScrollStackViewController::keyPressEvent(event);
    }
}

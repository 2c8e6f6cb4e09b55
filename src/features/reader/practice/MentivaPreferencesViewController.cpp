/*
 * Builds the controls that switch practice questions and their nudges on and off, for a
 * preferences tab and for a section of the settings, and a tab without switches for titles that
 * may not have questions. Both sets of switches come from makeMentivaSwitches(), which reads its
 * state from the coordinator and hands presses back to it. The two places differ in what they tell
 * the coordinator about the nudges, and its switchesChanged() signal keeps both in step.
 */
#include "features/reader/practice/MentivaPreferencesViewController.h"

#include "features/common/Browser.h"
#include "features/reader/practice/MentivaCoordinator.h"
#include "ui/buttons/CheckmarkButton.h"
#include "ui/buttons/LinkButton.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QVBoxLayout>

namespace {

QWidget* makeExplanation(const QString& text)
{
    auto* label = new BasicLabel(text, Fonts::system(13), Colors::PaletteNormalText);
    label->setWordWrap(true);
    return label;
}

// The stretch takes up the space that is left, so this belongs after everything else in the
// column.
void addLearnMore(QVBoxLayout& column)
{
    auto* link = new LinkButton(MentivaPreferencesViewController::tr("Learn more about Mentiva"));
    QObject::connect(link, &BasicButton::pressed, link,
                     [] { openInBrowser(dependency<LocationsClient>().getMentivaLearnMoreUrl()); });
    column.addWidget(link, 0, Qt::AlignLeading);
    column.addStretch();
}

/// A title's two switches, for the questions and for their nudges, which follow changes made elsewhere.
/// `setNudges` is told what the student has made of the second.
QWidget* makeMentivaSwitches(MentivaCoordinator& coordinator, std::function<void(bool)> setNudges)
{
    auto* questions =
        new CheckmarkButton(MentivaPreferencesViewController::tr("Show Mentiva questions in reader"));
    auto* nudges =
        new CheckmarkButton(MentivaPreferencesViewController::tr("Display nudge for each question"));

    auto* switches = new QWidget;
    auto* column = new QVBoxLayout(switches);
    column->setContentsMargins({});
    column->setSpacing(Spacing::small);
    for (CheckmarkButton* box : {questions, nudges})
        column->addWidget(box, 0, Qt::AlignLeading);

    // The second box depends on both answers: with nudges on but questions hidden, it is shown
    // unticked and disabled.
    const auto updateControls = [&coordinator, questions, nudges] {
        questions->setOn(coordinator.showsQuestions());
        nudges->setEnabled(coordinator.showsQuestions());
        nudges->setOn(coordinator.showsQuestions() && coordinator.showsNudges());
    };
    // The signal reports only later changes, so the first state is set by hand.
    updateControls();
    // Tied to `switches`, the parent of both boxes, so the update is never called with boxes that
    // are gone.
    QObject::connect(&coordinator, &MentivaCoordinator::switchesChanged, switches, updateControls);
    QObject::connect(questions, &BasicButton::pressed, &coordinator,
                     &MentivaCoordinator::toggleMentivaQuestions);
    // Reads the box when it is pressed, which relies on the button having changed its state before
    // the signal goes out.
    QObject::connect(nudges, &BasicButton::pressed, &coordinator,
                     [nudges, set = std::move(setNudges)] { set(nudges->isOn()); });
    return switches;
}

} // namespace

MentivaPreferencesViewController::MentivaPreferencesViewController(MentivaCoordinator& coordinator,
                                                                   QWidget* parent)
    : PreferencesPane(parent)
{
    m_column->addLayout(
        section(tr("Practice Questions"),
                makeExplanation(
                    tr("This book has questions on what you read. They appear as icons in the margin, and a "
                       "nudge can offer each set as you reach it."))));
    // The coordinator is held by reference and has to outlive the pane.
    m_column->addWidget(
        makeMentivaSwitches(coordinator, [&coordinator](bool isOn) { coordinator.setShowInReader(isOn); }));
    addLearnMore(*m_column);
}

MentivaSettings::MentivaSettings(MentivaCoordinator& coordinator)
{
    addDivider();
    // The new value is not passed on here; the coordinator learns only that the box was pressed.
    m_column->addLayout(section(tr("Mentiva"), makeMentivaSwitches(coordinator, [&coordinator](bool) {
                                    coordinator.setShowInReaderFromSettings();
                                })));
    // Hides the whole section, divider included, for as long as the title has no questions.
    coordinator.viewModel().hasMentiva.subscribe(this, [this](bool hasMentiva) { setVisible(hasMentiva); });
}

MentivaNotAvailablePreferencesViewController::MentivaNotAvailablePreferencesViewController(QWidget* parent)
    : PreferencesPane(parent)
{
    m_column->addLayout(
        section(tr("Practice Questions"),
                makeExplanation(
                    tr("The publisher does not allow Mentiva practice questions for this book. Your other "
                       "books are not affected."))));
    addLearnMore(*m_column);
}

/*
 * Builds a settings tab with two reading modes and a link for feedback. The pane keeps no choice
 * of its own: `simplifiedContentFiltering` in the model sets the chosen button, and choosing a
 * button writes back to it.
 */
#include "features/reader/readaloud/ContentSettingsViewController.h"

#include "features/common/Browser.h"
#include "features/reader/readaloud/ReadAloudViewModel.h"
#include "features/reader/readaloud/VoiceControls.h"
#include "platform/Dependencies.h"
#include "ui/buttons/LinkButton.h"
#include "ui/support/Fonts.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>

ContentSettingsViewController::ContentSettingsViewController(ReadAloudViewModel& model, QWidget* parent)
    : PreferencesPane(parent)
{
    m_column->addWidget(new BasicLabel(tr("Select your preferred reading mode."), Fonts::system(13),
                                       Colors::PaletteBrighterText));
    m_column->addWidget(makeModeChoices(model));

    auto* feedback = new LinkButton(tr("Leave Feedback"));
    feedback->setToolTip(tr("Go to our feedback page in your browser"));
    // The address is asked for on each press, not when the pane is built.
    connect(feedback, &BasicButton::pressed, this,
            [] { openInBrowser(dependency<LocationsClient>().getReadAloudFeedbackUrl()); });
    // The alignment keeps the link at its own width; otherwise it would fill the column.
    m_column->addWidget(feedback, 0, Qt::AlignLeading);
    m_column->addStretch();
}

QWidget* ContentSettingsViewController::makeModeChoices(ReadAloudViewModel& model)
{
    // The values must follow the order of the `addMode` calls below, as they serve as the buttons'
    // positions. The second button reports 1, which is not `Simplified`, so filtering is switched
    // off.
    enum Mode { Simplified, Detailed };
    auto* modes = new ChoiceGroup(tr("Reading mode"), ChoiceGroup::SpokenState::Never);
    const auto addMode = [&](const QString& title, const QString& description) {
        // Without content modes both buttons are disabled, and the first one's description gives
        // the reason instead of explaining the mode.
        modes->addRadio(title, description)->setEnabled(model.hasContentModes());
        addUnderChoice(*modes, makeNote(description));
    };
    addMode(tr("Simplified Reading Mode"),
            model.hasContentModes()
                ? tr("A focused listening experience that automatically skips content that "
                     "may be distracting (i.e. figures, footnotes, etc.)")
                : tr("This setting is unavailable for this book type"));
    addMode(tr("Detailed Reading Mode"),
            tr("A comprehensive listening experience that reads all content in the book."));

    model.simplifiedContentFiltering.subscribe(
        modes, [modes](bool isOn) { modes->setChosen(isOn ? Simplified : Detailed); });
    // With the model as the receiver, Qt drops the connection when either side is destroyed, so
    // the captured reference is not used after the model has gone.
    connect(modes, &ChoiceGroup::chosen, &model,
            [&model](int mode) { model.simplifiedContentFiltering.set(mode == Simplified); });
    return modes;
}

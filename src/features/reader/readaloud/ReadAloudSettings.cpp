/*
 * Fills a settings section with language, voice and speed controls that all act on one model, and
 * adds a simplified-reading switch only for a title that has content modes.
 */
#include "features/reader/readaloud/ReadAloudSettings.h"

#include "features/reader/readaloud/ReadAloudSlider.h"
#include "features/reader/readaloud/ReadAloudViewModel.h"
#include "features/reader/readaloud/VoiceControls.h"
#include "ui/buttons/CheckmarkButton.h"

#include <QBoxLayout>

ReadAloudSettings::ReadAloudSettings(ReadAloudViewModel& model)
{
    addDivider();
    m_column->addLayout(section(tr("Read Aloud"), QList<QWidget*>()));
    addRow(tr("Language"), new LanguagePopup(model));
    auto* voices = new VoiceChooser(model, VoiceChooser::Form::Compact);
    voices->grid()->setColumnMinimumWidth(0, labelWidth);
    m_column->addWidget(voices);

    auto* slider = new ReadAloudSlider(model);
    addRow(tr("Speed"), slider);
    // The slider owns this subscription, so the captured pointer is not used after the slider is
    // gone.
    model.readingSpeed.subscribe(slider, [slider](double speed) {
        slider->setToolTip(tr("Current reading speed: %1").arg(formatReadingSpeed(speed)));
    });

    if (!model.hasContentModes())
        return;
    CheckmarkButton* box = addSwitch(tr("Simplified Reading Mode"),
                                     [&model](bool isOn) { model.simplifiedContentFiltering.set(isOn); });
    // The binding runs both ways: a click sets the model's value, and a change made elsewhere,
    // such as restored settings, moves the switch.
    model.simplifiedContentFiltering.subscribe(box, [box](bool isOn) { box->setOn(isOn); });
}

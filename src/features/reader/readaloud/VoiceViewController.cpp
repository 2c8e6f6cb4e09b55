/*
 * Builds the voice tab as one column: the language popup, the voice chooser, a note, and a button
 * for the desktop's sound settings. The popup and the chooser work on the same model, while the
 * button leads to openSoundSettings, which starts an outside program.
 */
#include "features/reader/readaloud/VoiceViewController.h"

#include "features/reader/readaloud/VoiceControls.h"
#include "ui/buttons/BasicButton.h"
#include "ui/sheets/Question.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>
#include <QProcess>

VoiceViewController::VoiceViewController(ReadAloudViewModel& model, QWidget* parent) : PreferencesPane(parent)
{
    auto* language = new LanguagePopup(model, this);
    m_column->addLayout(section(tr("Language"), language));
    m_column->addWidget(new VoiceChooser(model, VoiceChooser::Form::Explained));
    addDivider();
    m_column->addWidget(makeNote(tr("Read Aloud uses your book’s language settings. To choose where it plays "
                                    "and how loud, go to ‘Sound’ in your system settings.")));

    auto* settings = new BasicButton(tr("Open System Settings"), BasicButton::Look::Bordered);
    connect(settings, &BasicButton::pressed, this, &VoiceViewController::openSoundSettings);
    m_column->addWidget(settings, 0, Qt::AlignLeading);
    m_column->addStretch();
}

/// Desktops have no common way to ask for it.
void VoiceViewController::openSoundSettings()
{
    // Each entry is a program followed by its arguments. They are tried in this order, so an
    // earlier program wins where several are installed.
    static const QList<QStringList> commands{{"gnome-control-center", "sound"},
                                             {"systemsettings", "kcm_pulseaudio"},
                                             {"cinnamon-settings", "sound"},
                                             {"mate-volume-control"},
                                             {"pavucontrol-qt"},
                                             {"pavucontrol"}};
    for (const QStringList& command : commands) {
        // startDetached returns false if the program could not be started, and the loop goes on to
        // the next. The alert below comes only after every one has failed.
        if (QProcess::startDetached(command.first(), command.mid(1)))
            return;
    }
    presentAlert(this, tr("System Settings Not Found"),
                 tr("Open the sound settings from your desktop’s own menu."));
}

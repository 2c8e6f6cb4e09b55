#pragma once

// The controls that choose a voice, in the read-aloud settings and in a title's tab of the Settings window.
// Each shows and changes the model, and keeps nothing itself.

#include "features/reader/readaloud/VoiceLists.h"
#include "ui/buttons/BasicPopupButton.h"
#include "ui/buttons/ChoiceGroup.h"

class BasicLabel;
class ReadAloudViewModel;

class LanguagePopup : public BasicPopupButton
{
    Q_OBJECT

public:
    explicit LanguagePopup(ReadAloudViewModel& model, QWidget* parent = nullptr);

private:
    QList<LanguageItem> m_languages;
};

/// Voices under the names of their regions, or "Not Available".
class VoicePopup : public BasicPopupButton
{
    Q_OBJECT

public:
    explicit VoicePopup(const QString& name, QWidget* parent = nullptr);

    void setVoices(const VoiceList& list, const QString& selectedId);
    QString selectedId() const { return currentData().toString(); }

private:
    void addSection(const VoiceListSection& section);

    VoiceList m_list;
};

/// The choice between AI-enhanced and device voices, with a popup for each. In a language that has no
/// AI-enhanced voice, only the device's are on show.
class VoiceChooser : public ChoiceGroup
{
    Q_OBJECT

public:
    enum class Form {
        Compact,   ///< One row for each kind.
        Explained, ///< With a caption and notes, and the popups under their buttons.
    };

    VoiceChooser(ReadAloudViewModel& model, Form form, QWidget* parent = nullptr);

private:
    enum Kind { AI, Device };

    void layOutCompact(QWidget* aiRow);
    void layOutExplained(QWidget* aiRow);
    void refresh();
    void choose(int kind);
    void explainRefusal();

    ReadAloudViewModel& m_model;
    BasicButton* m_aiVoicesButton;
    BasicButton* m_infoButton;
    VoicePopup* m_aiPopup;
    BasicButton* m_deviceVoicesButton;
    VoicePopup* m_voicePopup;
    QList<QWidget*> m_aiSection;
    BasicLabel* m_caption = nullptr;
    BasicLabel* m_offlineLabel = nullptr;
};

/// A few lines of small print.
BasicLabel* makeNote(const QString& text);

/// Adds a row that is in line with the titles of the group's radio buttons.
void addUnderChoice(ChoiceGroup& group, QWidget* row);

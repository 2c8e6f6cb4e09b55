/*
 * Controls that show the model's voices and send the user's choices back to it. The language popup
 * and the chooser subscribe to the model's changes and set themselves from it, while the voice
 * popup knows no model and is filled by the chooser. Choices are taken from the activated signal,
 * which Qt emits for the user's picks but not for setCurrentIndex(), so an update from the model
 * doesn't come back as a choice.
 */
#include "features/reader/readaloud/VoiceControls.h"

#include "features/common/Browser.h"
#include "features/reader/readaloud/ReadAloudViewModel.h"
#include "platform/Dependencies.h"
#include "ui/buttons/BasicRadioButton.h"
#include "ui/popups/Popovers.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/HeaderTextField.h"
#include "ui/text/LinkCursorTextView.h"

#include <QGridLayout>
#include <QStandardItemModel>

namespace {

using Status = LXCloudSpeechStatusEnum;

/// As wide as a radio button's mark and the gap after it.
constexpr int noteIndent = 26;

void addRow(ChoiceGroup& group, QWidget* row, int column = 0, Qt::Alignment alignment = {})
{
    // An empty grid already reports one row, so the first row has to be asked for as 0. A row in
    // column 0 spans both columns, and one in column 1 spans just that one.
    group.grid()->addWidget(row, group.grid()->isEmpty() ? 0 : group.grid()->rowCount(), column, 1,
                            2 - column, alignment);
}

} // namespace

BasicLabel* makeNote(const QString& text)
{
    auto* note = new BasicLabel(text, Fonts::system(12), Colors::PaletteLightText);
    note->setWordWrap(true);
    return note;
}

void addUnderChoice(ChoiceGroup& group, QWidget* row)
{
    addRow(group, row, 1);
    // Without spacing, column 1 starts right after the indent of 26. The settings are the same at
    // each call, so repeating them changes nothing.
    group.grid()->setHorizontalSpacing(0);
    group.grid()->setColumnMinimumWidth(0, noteIndent);
    group.grid()->setColumnStretch(1, 1);
}

LanguagePopup::LanguagePopup(ReadAloudViewModel& model, QWidget* parent) : BasicPopupButton(parent)
{
    setAccessibleName(tr("Language"));
    model.voicesChanged().subscribe(this, [this, &model] {
        const VoiceChoice& voices = model.voices();
        // The exchange stores the new list and yields the old one, so the items are rebuilt only
        // if the languages differ.
        if (std::exchange(m_languages, voices.languageList()) != voices.languageList()) {
            clear();
            for (const LanguageItem& language : std::as_const(m_languages))
                addItem(language.displayName());
        }
        // Item and list positions are the same, which the handler below relies on too. A language
        // that isn't listed gives -1, which leaves nothing selected.
        setCurrentIndex(int(m_languages.indexOf(voices.selectedLanguage())));
    });
    connect(this, &QComboBox::activated, &model,
            [this, &model](int row) { model.selectLanguage(m_languages.at(row)); });
}

VoicePopup::VoicePopup(const QString& name, QWidget* parent) : BasicPopupButton(parent)
{
    setAccessibleName(name);
}

void VoicePopup::setVoices(const VoiceList& list, const QString& selectedId)
{
    // The count matters at the first call: an empty list equals the initial m_list, and "Not
    // Available" would not be added without it.
    if (std::exchange(m_list, list) != list || count() == 0) {
        clear();
        for (const VoiceListSection& section : list)
            addSection(section);
        if (list.isEmpty())
            addItem(tr("Not Available"));
    }
    // Headers and separators take up rows as well, so the voice is found by its id and not by its
    // position. The "Not Available" item has no data, which makes selectedId() empty.
    setCurrentIndex(list.isEmpty() ? 0 : findData(selectedId));
}

void VoicePopup::addSection(const VoiceListSection& section)
{
    // Separates a section from the one before it; the first has none above.
    if (count() > 0)
        insertSeparator(count());

    const LanguageItem& region = section.language;
    auto* header = new QStandardItem((region.flagEmoji() + ' ' + region.displayName()).trimmed());
    // The name without the flag, so that a screen reader doesn't read out the emoji.
    header->setAccessibleText(region.displayName());
    header->setFont(Fonts::bold(11));
    // A disabled item can't be picked, so a header is never taken for a voice.
    header->setEnabled(false);
    // A QComboBox has a QStandardItemModel unless it is given another, and the cast depends on
    // that.
    static_cast<QStandardItemModel*>(model())->appendRow(header);

    for (const LXSpeechVoice& voice : section.voices)
        addItem(voiceMenuTitle(voice), voice.id());
}

// The AI button is added before the device one, in the order of Kind, whose values are passed to
// setChosen() and expected by choose(). Changing the order of the members would change that of the
// calls.
VoiceChooser::VoiceChooser(ReadAloudViewModel& model, Form form, QWidget* parent)
    : ChoiceGroup(tr("Voice Options"), SpokenState::Never, parent), m_model(model),
      m_aiVoicesButton(add(new BasicRadioButton(tr("AI-Enhanced Voices")), tr("AI-Enhanced Voices"))),
      m_infoButton(BasicButton::withImage("info.circle", tr("Feature Not Available."))),
      m_aiPopup(new VoicePopup(tr("AI-enhanced voice"))),
      m_deviceVoicesButton(add(new BasicRadioButton(tr("Device Voices")), tr("Device Voices"))),
      m_voicePopup(new VoicePopup(tr("Device voice")))
{
    auto* aiRow = new QWidget;
    auto* row = new QHBoxLayout(aiRow);
    row->setContentsMargins({});
    row->setSpacing(0);
    row->addWidget(m_aiVoicesButton);
    row->addWidget(m_infoButton);
    row->addStretch();
    // Assigned before the layout is made, because layOutExplained() appends to it.
    m_aiSection = {aiRow, m_aiPopup};
    if (form == Form::Compact)
        layOutCompact(aiRow);
    else
        layOutExplained(aiRow);

    connect(this, &ChoiceGroup::chosen, this, &VoiceChooser::choose);
    // Picking a voice and picking its radio button both end in choose(), which reads the id from
    // the popup.
    connect(m_aiPopup, &QComboBox::activated, this, [this] { choose(AI); });
    connect(m_voicePopup, &QComboBox::activated, this, [this] { choose(Device); });
    connect(m_infoButton, &BasicButton::pressed, this, &VoiceChooser::explainRefusal);
    model.voicesChanged().subscribe(this, [this] { refresh(); });
}

void VoiceChooser::layOutCompact(QWidget* aiRow)
{
    // This form makes no caption or offline label; refresh() tests the caption to tell the forms
    // apart.
    grid()->addWidget(aiRow, 0, 0);
    grid()->addWidget(m_aiPopup, 0, 1);
    grid()->addWidget(m_deviceVoicesButton, 1, 0, Qt::AlignLeading);
    grid()->addWidget(m_voicePopup, 1, 1);
    grid()->setColumnStretch(1, 1);
}

void VoiceChooser::layOutExplained(QWidget* aiRow)
{
    m_caption = new HeaderTextField;
    m_caption->setFont(Fonts::bold(12));
    m_caption->setTextColor(Colors::PaletteLightText);

    auto* betaNote = new LinkCursorTextView;
    betaNote->setFont(Fonts::system(12));
    betaNote->setTextWithLink(
        tr("AI-enhanced voices is a beta feature. Available on select titles and requires "
           "an internet connection."),
        tr("Give Feedback"), "action://giveFeedback");
    betaNote->setLinkTooltip(tr("Go to our feedback page in your browser"));
    // The handler ignores the link's own target and asks the locations client for the page.
    connect(betaNote, &QLabel::linkActivated, this,
            [] { openInBrowser(dependency<LocationsClient>().getCloudReadAloudFeedbackUrl()); });

    m_offlineLabel = makeNote(tr("You’re offline. A device voice will read until you’re connected again."));
    m_offlineLabel->setTextColor(Colors::PaletteRedError);

    addRow(*this, m_caption);
    addRow(*this, aiRow);
    addUnderChoice(*this, betaNote);
    addUnderChoice(*this, m_offlineLabel);
    addUnderChoice(*this, m_aiPopup);
    addRow(*this, m_deviceVoicesButton, 0, Qt::AlignLeading);
    addUnderChoice(*this, m_voicePopup);
    // The device button goes with the AI parts: when they are hidden there is nothing to choose
    // between, and the popup stands alone under the caption.
    m_aiSection << betaNote << m_deviceVoicesButton;
}

void VoiceChooser::refresh()
{
    const VoiceChoice& voices = m_model.voices();
    const Status status = m_model.cloudSpeechStatus.value();
    const bool isUsable = m_model.canUseAIVoices();
    // The AI part stays on show when it can't be used, so that the icon or the info button can
    // tell why. It is hidden when AI voices are usable but this language has none.
    const bool showsAI = !isUsable || !voices.aiVoiceList().isEmpty();
    const bool usesAI = m_model.usesAIVoice();

    setChosen(usesAI ? AI : Device);
    m_aiVoicesButton->setEnabled(isUsable && showsAI);
    m_aiVoicesButton->setImage(isUsable ? "star2" : status == Status::Offline ? "offline-icon" : "");
    m_infoButton->setVisible(status == Status::NotAllowed || status == Status::NotLicensed);
    // An empty list makes the popup say "Not Available", even if the model still has AI voices
    // listed.
    m_aiPopup->setVoices(isUsable ? voices.aiVoiceList() : VoiceList(), voices.aiReadingVoice());
    m_aiPopup->setEnabled(usesAI);
    m_voicePopup->setVoices(voices.voiceList(), voices.readingVoice());
    m_voicePopup->setEnabled(!usesAI);

    // The info button sits inside one of these parts, so its own setting above counts only while
    // that part is shown.
    for (QWidget* part : std::as_const(m_aiSection))
        part->setVisible(showsAI);
    if (m_caption) {
        m_caption->setText(showsAI ? tr("Voice Options") : tr("Device Voices"));
        grid()->setColumnMinimumWidth(0, showsAI ? noteIndent : 0); // there is no mark to stand under
        m_offlineLabel->setVisible(status == Status::Offline);
    }
}

void VoiceChooser::choose(int kind)
{
    // An empty id means that the popup has no voice to offer. The model is then left alone, and
    // refresh() puts the radio buttons back to what it says.
    const QString id = (kind == AI ? m_aiPopup : m_voicePopup)->selectedId();
    if (id.isEmpty())
        refresh();
    else if (kind == AI)
        m_model.selectAIVoice(id);
    else
        m_model.setReadingVoice(id);
}

void VoiceChooser::explainRefusal()
{
    // The text is the same for both of the statuses that show the info button.
    const QString title = tr("Feature Not Available.");
    const QString reason = tr("This title does not allow for AI-enhanced voices.");
    auto* content = new QWidget;
    auto* column = new QVBoxLayout(content);
    column->setContentsMargins(QMargins() + Spacing::small);
    column->setSpacing(Spacing::tiny);
    column->addWidget(new BasicLabel(title, Fonts::semibold(13), Colors::PaletteBrightText));
    column->addWidget(new BasicLabel(reason, Fonts::system(13), Colors::PaletteBrightText));
    (new Popovers(content, {.title = title + ' ' + reason, .sourceView = m_infoButton}))->show();
}

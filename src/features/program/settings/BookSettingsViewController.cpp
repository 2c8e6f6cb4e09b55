#include "features/program/settings/BookSettingsViewController.h"

#include "features/reader/display/DisplayControls.h"
#include "features/reader/display/PreferencesCoordinator.h"
#include "features/reader/display/ZoomSlider.h"
#include "features/reader/model/ContentSettings.h"
#include "features/reader/practice/MentivaCoordinator.h"
#include "features/reader/practice/MentivaPreferencesViewController.h"
#include "features/reader/readaloud/ReadAloudSlider.h"
#include "features/reader/readaloud/ReadAloudViewModel.h"
#include "features/reader/readaloud/VoiceControls.h"
#include "praxion/ViewerBookViewController.h"
#include "ui/buttons/BasicPopupButton.h"
#include "ui/buttons/CheckmarkButton.h"
#include "ui/buttons/ChoiceGroup.h"
#include "ui/views/BasicSlider.h"
#include "ui/views/Divider.h"

#include <QBoxLayout>

BookSettingsViewController::BookSettingsViewController(const BookViewModel& book,
                                                       PreferencesCoordinator& preferences,
                                                       ReadAloudViewModel& readAloud, QWidget* parent)
    : SettingsPane(tr("Settings for book: %1").arg(book.book->title()), parent), m_preferences(preferences)
{
    addFavorite(book);
    if (!book.book->isSideLoaded())
        addFastHighlight();
    addPageLayout();
    addDivider();
    addSizes();
    if (preferences.view().contentControls()) {
        addDivider();
        addContentControls();
    }
    addDivider();
    addReadAloud(readAloud);
}

void BookSettingsViewController::addMentiva(MentivaCoordinator& mentiva)
{
    auto* rows = new QWidget(this);
    auto* column = new QVBoxLayout(rows);
    column->setContentsMargins({});
    column->setSpacing(m_column->spacing());
    column->addWidget(new Divider);
    column->addLayout(section(tr("Mentiva"), makeMentivaSwitches(mentiva, [&mentiva](bool) {
                                  mentiva.setShowInReaderFromSettings();
                              })));
    m_column->addWidget(rows);
    mentiva.viewModel().hasMentiva.subscribe(rows, [rows](bool hasMentiva) { rows->setVisible(hasMentiva); });
}

void BookSettingsViewController::addFavorite(const BookViewModel& book)
{
    CheckmarkButton* box = addSwitch(tr("Favorite Book"), [this](bool) { emit favoriteToggled(); });
    book.isFavorite.subscribe(box, [box](bool isFavorite) { box->setOn(isFavorite); });
}

void BookSettingsViewController::addFastHighlight()
{
    ContentSettings& settings = m_preferences.settings();
    CheckmarkButton* box =
        addSwitch(tr("Fast Highlight"), [&settings](bool isOn) { settings.applyFastHighlighting(isOn); });
    settings.fastHighlightingIsOn.subscribe(box, [box](bool isOn) { box->setOn(isOn); });
}

void BookSettingsViewController::addPageLayout()
{
    ContentSettings& settings = m_preferences.settings();
    if (settings.canBookContinuousScroll) {
        CheckmarkButton* box =
            addSwitch(tr("Scrolling"), [&settings](bool isOn) { settings.applyContinuousScrolling(isOn); });
        settings.continuousScrollingIsOn.subscribe(box, [box](bool isOn) { box->setOn(isOn); });
    }
    if (m_preferences.facingPagesState().has_value()) {
        CheckmarkButton* box =
            addSwitch(tr("Double Page"), [this](bool isOn) { m_preferences.setFacingPages(isOn); });
        m_preferences.follow(box, [this, box] {
            box->setOn(m_preferences.facingPagesState() == true);
            box->setEnabled(!m_preferences.view().continuousScroll());
        });
    }
}

void BookSettingsViewController::addSizes()
{
    if (m_preferences.view().canScale()) {
        m_column->addWidget(makePageSizeChoices(m_preferences, tr("Zoom")));
        m_column->addWidget(new ZoomSlider(m_preferences, tr("Zoom the page size")));
    }
    if (m_preferences.view().canResizeText())
        addRow(tr("Text Size"), makeTextSizeSlider(m_preferences, tr("Adjust text size")));
}

void BookSettingsViewController::addContentControls()
{
    using Preferences = PreferencesCoordinator;
    addRow(tr("Font"), makeFontPopup(m_preferences));
    BasicPopupButton* mode =
        addPopup(tr("Page Background"), Preferences::pageModeTitles(),
                 [this](int index) { m_preferences.selectPageMode(Preferences::PageMode(index)); });
    BasicPopupButton* margin = addPopup(tr("Margin"), Preferences::marginTitles(),
                                        [this](int index) { m_preferences.selectMargin(index); });
    BasicPopupButton* lineHeight = addPopup(tr("Line Height"), Preferences::lineHeightTitles(),
                                            [this](int index) { m_preferences.selectLineHeight(index); });
    m_column->addWidget(makeResetButton(m_preferences), 0, Qt::AlignTrailing);

    m_preferences.follow(this, [=, this] {
        mode->setCurrentIndex(int(m_preferences.pageMode().value_or(Preferences::PageMode::Day)));
        margin->setCurrentIndex(m_preferences.marginIndex().value_or(0));
        lineHeight->setCurrentIndex(m_preferences.lineHeightIndex().value_or(0));
    });
}

void BookSettingsViewController::addReadAloud(ReadAloudViewModel& model)
{
    m_column->addLayout(section(tr("Read Aloud"), QList<QWidget*>()));
    addRow(tr("Language"), new LanguagePopup(model));
    auto* voices = new VoiceChooser(model, VoiceChooser::Form::Compact);
    voices->grid()->setColumnMinimumWidth(0, labelWidth);
    m_column->addWidget(voices);

    auto* slider = new ReadAloudSlider(model);
    addRow(tr("Speed"), slider);
    model.readingSpeed.subscribe(slider, [slider](double speed) {
        slider->setToolTip(tr("Current reading speed: %1").arg(formatReadingSpeed(speed)));
    });

    if (!model.hasContentModes())
        return;
    CheckmarkButton* box = addSwitch(tr("Simplified Reading Mode"),
                                     [&model](bool isOn) { model.simplifiedContentFiltering.set(isOn); });
    model.simplifiedContentFiltering.subscribe(box, [box](bool isOn) { box->setOn(isOn); });
}

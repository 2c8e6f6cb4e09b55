/*
 * Builds one column of controls for the open title, leaving out those it cannot use. Each control
 * sends its choice to the coordinator or straight to the content settings, and is set again when a
 * change is reported back, so that it also shows changes made elsewhere. The constructor fixes the
 * order from top to bottom, since each step appends to the same column.
 */
#include "features/reader/display/DisplaySettings.h"

#include "features/reader/display/DisplayControls.h"
#include "features/reader/display/PreferencesCoordinator.h"
#include "features/reader/display/ZoomSlider.h"
#include "features/reader/model/ContentSettings.h"
#include "praxion/ViewerBookViewController.h"
#include "ui/buttons/BasicPopupButton.h"
#include "ui/buttons/CheckmarkButton.h"
#include "ui/buttons/ChoiceGroup.h"
#include "ui/views/BasicSlider.h"

#include <QVBoxLayout>

DisplaySettings::DisplaySettings(PreferencesCoordinator& preferences) : m_preferences(preferences)
{
    // Imported books have no highlights, so the switch would have nothing to act on.
    if (!preferences.view().book()->isSideLoaded())
        addFastHighlight();
    addPageLayout();
    addDivider();
    addSizes();
    if (preferences.view().contentControls()) {
        addDivider();
        addContentControls();
    }
}

void DisplaySettings::addFastHighlight()
{
    ContentSettings& settings = m_preferences.settings();
    CheckmarkButton* box =
        addSwitch(tr("Fast Highlight"), [&settings](bool isOn) { settings.applyFastHighlighting(isOn); });
    // The box is the subscriber as well as the target, which ties the subscription to the widget
    // that it updates.
    settings.fastHighlightingIsOn.subscribe(box, [box](bool isOn) { box->setOn(isOn); });
}

void DisplaySettings::addPageLayout()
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
            // Comparing with `true` makes none count as off, so the box needs no separate case for
            // it.
            box->setOn(m_preferences.facingPagesState() == true);
            // Double pages cannot be chosen while the title scrolls continuously. The box keeps
            // its tick but is disabled.
            box->setEnabled(!m_preferences.view().continuousScroll());
        });
    }
}

void DisplaySettings::addSizes()
{
    if (m_preferences.view().canScale()) {
        m_column->addWidget(makePageSizeChoices(m_preferences, tr("Zoom")));
        m_column->addWidget(new ZoomSlider(m_preferences, tr("Zoom the page size")));
    }
    if (m_preferences.view().canResizeText())
        addRow(tr("Text Size"), makeTextSizeSlider(m_preferences, tr("Adjust text size")));
}

void DisplaySettings::addContentControls()
{
    using Preferences = PreferencesCoordinator;
    addRow(tr("Font"), makeFontPopup(m_preferences));
    // The popup's index is cast straight to `PageMode`, so the titles must stay in the order of
    // that enum: index 2 is Sepia in both.
    BasicPopupButton* mode =
        addPopup(tr("Page Background"), Preferences::pageModeTitles(),
                 [this](int index) { m_preferences.selectPageMode(Preferences::PageMode(index)); });
    BasicPopupButton* margin = addPopup(tr("Margin"), Preferences::marginTitles(),
                                        [this](int index) { m_preferences.selectMargin(index); });
    BasicPopupButton* lineHeight = addPopup(tr("Line Height"), Preferences::lineHeightTitles(),
                                            [this](int index) { m_preferences.selectLineHeight(index); });
    m_column->addWidget(makeResetButton(m_preferences), 0, Qt::AlignTrailing);

    // `follow` runs this at once, so the three popups must exist by now. The pointers are captured
    // by copy because the refresh outlives this method.
    m_preferences.follow(this, [=, this] {
        // A stored value that matches no choice shows as the first one. This only sets the popup
        // and is not meant as a statement of what is stored.
        mode->setCurrentIndex(int(m_preferences.pageMode().value_or(Preferences::PageMode::Day)));
        margin->setCurrentIndex(m_preferences.marginIndex().value_or(0));
        lineHeight->setCurrentIndex(m_preferences.lineHeightIndex().value_or(0));
    });
}

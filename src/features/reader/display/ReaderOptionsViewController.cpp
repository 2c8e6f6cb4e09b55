/*
 * Lays out the choices for a title's page size, text size and page movement, each group present
 * only if the title can use it, and ends with a notice that background settings are not available.
 * The groups hold no state of their own that counts: a choice goes to the coordinator or its
 * settings, and a refresh registered with `follow` sets the group from what the view then reports.
 * Sections are added in the constructor's order.
 */
#include "features/reader/display/ReaderOptionsViewController.h"

#include "core/Colors.h"
#include "features/reader/display/DisplayControls.h"
#include "features/reader/display/PreferencesCoordinator.h"
#include "features/reader/display/ZoomSlider.h"
#include "features/reader/model/ContentSettings.h"
#include "platform/Announcements.h"
#include "praxion/ViewerBookViewController.h"
#include "ui/buttons/BasicButton.h"
#include "ui/buttons/ChoiceGroup.h"
#include "ui/images/TintedImageView.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"
#include "ui/views/BasicView.h"

#include <QBoxLayout>

namespace {

// The values are also the indexes of the radio buttons, so the order here must match the order of
// the `addRadio` calls.
enum Movement { Scrolling, Paginated };
enum Spread { SinglePage, DoublePage };

} // namespace

ReaderOptionsViewController::ReaderOptionsViewController(PreferencesCoordinator& preferences, QWidget* parent)
    : PreferencesPane(parent), m_preferences(preferences)
{
    if (preferences.view().canScale()) {
        m_column->addLayout(section(tr("Zoom"), {makePageSizeChoices(preferences, tr("Zoom to:")),
                                                 new ZoomSlider(preferences, tr("Adjust page size"))}));
    }
    if (preferences.view().canResizeText())
        m_column->addLayout(section(tr("Text Size"), makeTextSizeRow(preferences, tr("Adjust text size"))));
    addReaderView();
    addNotice();
}

void ReaderOptionsViewController::addReaderView()
{
    // A title that can scroll gets both groups, even if it has no facing pages state; the second
    // is then shown disabled. Any other title gets just the page layout, and only if it has such a
    // state. With neither, the whole part is left out, divider included.
    if (m_preferences.settings().canBookContinuousScroll) {
        addDivider();
        m_column->addLayout(section(tr("Reader View"), makeScrollingChoices()));
        addDivider();
        m_column->addWidget(makeFacingChoices());
    } else if (m_preferences.facingPagesState().has_value()) {
        addDivider();
        m_column->addLayout(section(tr("Reader View"), makeFacingChoices()));
    }
}

QWidget* ReaderOptionsViewController::makeScrollingChoices()
{
    auto* group = new ChoiceGroup(tr("Reader View"), ChoiceGroup::SpokenState::Never);
    group->addRadio(tr("Scrolling"),
                    tr("Continuous Scroll allows scrolling to next chapter, rather than using buttons"));
    group->addRadio(tr("Paginated"), tr("Paginated"));

    // The first refresh runs before the connection below is made, so filling in the present state
    // cannot write a setting.
    m_preferences.follow(group, [this, group] {
        group->setChosen(m_preferences.view().continuousScroll() ? Scrolling : Paginated);
    });
    // The index is compared with the enum: 0 is Scrolling and turns continuous scrolling on, 1 is
    // Paginated and turns it off.
    connect(group, &ChoiceGroup::chosen, this,
            [this](int index) { m_preferences.settings().applyContinuousScrolling(index == Scrolling); });
    return group;
}

QWidget* ReaderOptionsViewController::makeFacingChoices()
{
    auto* group = new ChoiceGroup(tr("Page Layout"), ChoiceGroup::SpokenState::Never);
    group->addRadio(tr("Single Page"), tr("Single Page"))->setImage("single page icon");
    group->addRadio(tr("Double Page"), tr("Double Page"))->setImage("double page icon");

    m_preferences.follow(group, [this, group] {
        const std::optional<bool> isFacing = m_preferences.facingPagesState();
        group->setChosen(isFacing == true ? DoublePage : SinglePage);
        // Disabled where the title has no facing pages state, and also while it scrolls, when
        // single or double pages cannot be chosen. The refresh after a change of scrolling enables
        // it again.
        group->setEnabled(isFacing.has_value() && !m_preferences.view().continuousScroll());
    });
    connect(group, &ChoiceGroup::chosen, this, [this](int index) {
        m_preferences.setFacingPages(index == DoublePage);
        // The group itself is set never to speak its state, so the choice is confirmed here.
        announceForAccessibility(tr("on"));
    });
    return group;
}

void ReaderOptionsViewController::addNotice()
{
    auto* text = new BasicLabel(tr("Page background settings are not available for this title"),
                                Fonts::helveticaItalic(13), Colors::PaletteBrightText);
    text->setMaxLines(3);
    // Ignoring the width hint keeps a long translation from widening the pane. The label takes the
    // width that its stretch in the row leaves.
    text->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    // Keeps room for two lines of text, whatever height the layout would otherwise give the label.
    text->setMinimumHeight(2 * text->fontMetrics().lineSpacing());

    auto* notice = new BasicView;
    notice->setBackgroundColor(Colors::PaletteNavbarAndButtonsBackground);
    notice->setCornerRadius(Metrics::panelRadius);
    auto* row = new QHBoxLayout(notice);
    row->setContentsMargins(Spacing::medium, Spacing::small, Spacing::medium, Spacing::small);
    row->setSpacing(Spacing::small);
    row->addWidget(new TintedImageView("exclamation_circle", Metrics::iconSize, Colors::PaletteLightText));
    row->addWidget(text, 1);
    m_column->addWidget(notice);
}

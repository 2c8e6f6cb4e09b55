#pragma once

// The controls that the sheet and the Settings window have in common. Each sets its value and follows it.

class BasicButton;
class BasicPopupButton;
class BasicSlider;
class ChoiceGroup;
class PreferencesCoordinator;
class QString;
class QWidget;

BasicSlider* makeTextSizeSlider(PreferencesCoordinator& preferences, const QString& name);

/// The slider between buttons for one size smaller and larger.
QWidget* makeTextSizeRow(PreferencesCoordinator& preferences, const QString& sliderName);

/// Fit Width, Fit Height and the choice to zoom.
ChoiceGroup* makePageSizeChoices(PreferencesCoordinator& preferences, const QString& zoomTitle);

/// Shows each font in its own face.
BasicPopupButton* makeFontPopup(PreferencesCoordinator& preferences);

BasicButton* makeResetButton(PreferencesCoordinator& preferences);

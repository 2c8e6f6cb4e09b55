#pragma once

class QWidget;

/// Puts the widget's tooltip aside while a sliding panel covers it, or brings it back.
void hideForSlideOver(QWidget* widget, bool hide);

/// Does so for everything in and under the siblings of `panel`.
void hideSiblingsForSlideOver(QWidget* panel, bool hide);

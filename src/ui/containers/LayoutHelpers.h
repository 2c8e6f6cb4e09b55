#pragma once

class QWidget;

/// Makes `subView` a child of `mainView` that fills it. Views added later lie on top of earlier ones. A
/// `mainView` that has a layout of its own places the view by that.
void addFullViewConstraints(QWidget* subView, QWidget* mainView);

/// Makes `newViewController` the one view that fills `parentView`. What was embedded before is deleted.
void myPresent(QWidget* newViewController, QWidget* parentView);

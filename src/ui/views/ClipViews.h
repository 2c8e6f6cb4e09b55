#pragma once

#include "ui/views/BasicView.h"

#include <QScrollArea>

/// The content of a scroll area, which takes no focus until told to.
using BasicClipView = BasicView;

/// The content of a scroll area that can be focused and pressed.
class FlippedClipped : public BasicView
{
    Q_OBJECT

public:
    explicit FlippedClipped(QWidget* parent = nullptr) : BasicView(parent) { setAcceptsFirst(true); }
};

/// A scroll area that keeps content smaller than itself in the middle.
class CenteringClipView : public QScrollArea
{
    Q_OBJECT

public:
    explicit CenteringClipView(QWidget* parent = nullptr) : QScrollArea(parent)
    {
        setFrameShape(QFrame::NoFrame);
        setAlignment(Qt::AlignCenter);
    }
};

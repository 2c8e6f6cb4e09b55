#pragma once

#include <QScrollArea>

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

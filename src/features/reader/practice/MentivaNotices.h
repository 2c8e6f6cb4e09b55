#pragma once

#include "core/Colors.h"

#include <QWidget>

class BasicLabel;
class Popup;
class QVBoxLayout;

/// The base of what is said once about practice questions: an icon, a header and a Close button over a
/// column of texts.
class MentivaNotice : public QWidget
{
    Q_OBJECT

public:
    /// In a popover, which takes it over.
    Popup* showFrom(QWidget* anchor, Qt::Edge edge);

signals:
    void closeWanted();
    /// Its link, if it has one, was pressed.
    void linkPressed();

protected:
    MentivaNotice(const QString& icon, DynamicColor iconColor, BasicLabel* header, const QString& closeName);
    /// Headed "POWER FEATURE".
    explicit MentivaNotice(const QString& closeName);

    BasicLabel* addText(const QString& text, const QFont& font,
                        DynamicColor color = Colors::PaletteBrightText);
    void addLink(const QString& title, const QFont& font);

    QVBoxLayout* const m_column;
};

/// The margin's help card.
class MentivaGutterCardViewController : public MentivaNotice
{
    Q_OBJECT

public:
    MentivaGutterCardViewController();

private:
    void addHint(const QString& text);
};

/// For the popover at the toolbar's button.
class MentivaAAPopoverViewController : public MentivaNotice
{
    Q_OBJECT

public:
    MentivaAAPopoverViewController();
};

/// For the popover over the first nudge.
class MentivaTooltipViewController : public MentivaNotice
{
    Q_OBJECT

public:
    MentivaTooltipViewController();
};

/// Says that the publisher forbids questions for the title.
class MentivaUnavilableToastViewController : public MentivaNotice
{
    Q_OBJECT

public:
    MentivaUnavilableToastViewController();
};

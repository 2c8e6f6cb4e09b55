#pragma once

#include "ui/views/PreventInteractionView.h"

class BasicLabel;

/// Dims what lies under it and says what that is waiting for. Hidden at first.
class UpdateOverlay : public PreventInteractionView
{
    Q_OBJECT

public:
    explicit UpdateOverlay(QWidget* parent = nullptr);

    void present(const QString& title, const QString& subtitle);

private:
    BasicLabel* m_title;
    BasicLabel* m_subtitle;
};

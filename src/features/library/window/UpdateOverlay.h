#pragma once

#include "ui/views/BasicView.h"

class BasicLabel;

/// Dims the library and says what it is waiting for. Owned by the top view, and hidden at first.
class UpdateOverlay : public BasicView
{
    Q_OBJECT

public:
    explicit UpdateOverlay(QWidget* parent = nullptr);

    void present(const QString& title, const QString& subtitle);

private:
    BasicLabel* m_title;
    BasicLabel* m_subtitle;
};

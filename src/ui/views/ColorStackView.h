#pragma once

#include "ui/views/BasicView.h"

#include <QBoxLayout>

/// A row or column of views on the default background.
class ColorStackView : public BasicView
{
    Q_OBJECT

public:
    explicit ColorStackView(QBoxLayout::Direction direction = QBoxLayout::TopToBottom,
                            QWidget* parent = nullptr);

    QBoxLayout& stack() const { return *m_stack; }

private:
    QBoxLayout* m_stack;
};

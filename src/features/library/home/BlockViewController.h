#pragma once

#include "ui/buttons/BasicButton.h"

#include <QBoxLayout>

/// A card of the home page that leads to one feature. The whole card is the button.
class BlockViewController : public BasicButton
{
    Q_OBJECT

public:
    struct Content
    {
        QString imageName;
        QString title;
        QString details;
    };

    /// `direction` leads from the icon to the texts.
    explicit BlockViewController(const Content& content,
                                 QBoxLayout::Direction direction = QBoxLayout::TopToBottom,
                                 QWidget* parent = nullptr);

    QSize sizeHint() const override { return m_box->sizeHint(); }

protected:
    QBoxLayout& box() const { return *m_box; }
    void paintBackground(QPainter& painter) override;

private:
    QBoxLayout* m_box;
};

/// A block as wide as the page, with its texts beside the icon and a sign that it opens the browser.
class FeatureSideBlockViewController : public BlockViewController
{
    Q_OBJECT

public:
    explicit FeatureSideBlockViewController(const Content& content, QWidget* parent = nullptr);
};

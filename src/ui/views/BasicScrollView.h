#pragma once

#include "core/DynamicColor.h"

#include <QPointer>
#include <QScrollArea>

/// A frameless, see-through scroll area whose content follows its width. It brings whatever takes the
/// keyboard focus into view.
class BasicScrollView : public QScrollArea
{
    Q_OBJECT

public:
    explicit BasicScrollView(QWidget* parent = nullptr);
    ~BasicScrollView() override;

    /// Takes ownership. Unlike `setWidget`, leaves the content see-through.
    void setDocumentView(QWidget* content);

    void setAcceptsFirst(bool accepts);
    void setBorderWidth(int width);
    void setBackgroundColor(DynamicColor color);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    void reveal(QWidget* focused);

    DynamicColor m_backgroundColor;
    QPointer<QWidget> m_lastFocused; ///< In this window, inside the view or not.
};

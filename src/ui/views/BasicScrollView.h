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

    /// Does what Page Up, Page Down, Home and End are for. False for any other key.
    bool scrollBy(const QKeyEvent& key);

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    void reveal(QWidget* focused);

    DynamicColor m_backgroundColor;
    QPointer<QWidget> m_lastFocused; ///< In this window, inside the view or not.
};

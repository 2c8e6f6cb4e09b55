#pragma once

#include "ui/support/KeyCapture.h"
#include "ui/support/Surface.h"

#include <QAbstractButton>

#include <optional>

class CountedClick;
class HoverTracker;
struct FocusRingShape;

/// The base of every push button: a title, an image or both on a rounded surface. A click is counted
/// (see `CountedClick`); Return and Space act on release. Choose a `Look`, then change what differs.
/// A subclass with content of its own overrides `paintContent` and `sizeHint`.
///
/// A screen reader names it by its accessible name, else its title, else its tooltip.
class BasicButton : public QAbstractButton
{
    Q_OBJECT

public:
    enum class Look {
        Plain,       ///< Nothing but the content, and a wash under the pointer.
        Bordered,    ///< The ordinary button.
        Primary,     ///< Filled with the brand colour: the one main action of a screen.
        Destructive, ///< Filled with red.
        Link,        ///< Text in the link colour.
    };

    /// A plain button without content.
    explicit BasicButton(QWidget* parent = nullptr);
    explicit BasicButton(const QString& title, QWidget* parent = nullptr);
    BasicButton(const QString& title, Look look, QWidget* parent = nullptr);

    /// A round 32-pixel button that shows only an image; `toolTip` also names it.
    static BasicButton* withImage(const QString& imageName, const QString& toolTip,
                                  QWidget* parent = nullptr);

    /// Resets every colour, the border and the corners.
    void setLook(Look look);

    /// Shown as it is written: "&" is no mnemonic.
    QString title() const;
    void setTitle(const QString& title);

    /// A name from resources/icons.txt, drawn before the title at `iconSize()`. `setIcon` works too.
    const QString& image() const { return m_image; }
    void setImage(const QString& name);
    void setImage(const QString& name, int side);

    /// Centred at first.
    void setContentAlignment(Qt::Alignment alignment);
    void setHorizontalPadding(int padding);

    const Surface& surface() const { return m_surface; }
    DynamicColor backgroundColor() const { return m_surface.background; }
    void setBackgroundColor(DynamicColor color);
    void setBorder(DynamicColor color, qreal width = 1);
    void setCornerRadius(qreal radius);
    DynamicColor textColor() const { return m_textColor; }
    void setTextColor(DynamicColor color);

    /// Without one, the image takes the text's colour.
    void setImageColor(std::optional<DynamicColor> color);
    std::optional<DynamicColor> imageColor() const { return m_imageColor; }

    /// Without one, the background is washed with the text's colour under the pointer.
    void setMouseOverBackgroundColor(std::optional<DynamicColor> color);
    void setMouseOverTextColor(std::optional<DynamicColor> color);

    /// Under the pointer, shows a circle behind the content in place of the wash.
    void setCircleOnMouseOver(bool on);

    /// Shows the look that it has under the pointer also while it has the focus.
    void setUseMouseOverFocus(bool on);

    /// Restyles it as the selected or an unselected entry of a list of choices.
    virtual void setSelected(bool selected);

    /// Setting it makes the button checkable: each press then toggles it before `pressed` is sent.
    bool isOn() const { return isChecked(); }
    void setOn(bool on);

    /// Whether Tab stops at it, and whether it then shows the focus ring. Both on at first.
    void setAcceptsFirst(bool accepts);
    void setUseBasicFocusMe(bool shows);

    /// In place of the ring that follows the corners; see `ButtonCells.h`.
    void setFocusRingShape(const FocusRingShape& shape);

    /// Off, a disabled button looks like an enabled one.
    void setDimsWhenDisabled(bool dims);

    /// These keys then do nothing but send their signals.
    void setOverrideTabHandling(bool on) { m_keys->setCaptured(KeyCapture::Tab, on); }
    void setOverrideArrowHandling(bool on) { m_keys->setCaptured(KeyCapture::Arrows, on); }

    bool isHovered() const;
    bool isRTOL() const { return isRightToLeft(); }
    CountedClick& countedClick() const { return *m_click; }

    QSize sizeHint() const override;

public slots:
    void takeAction() { click(); }

signals:
    /// The button acted. Hides the base class's signal, so that nothing acts on a mere mouse-down.
    void pressed();
    void focusChange(bool focused);
    void enteredTrackingArea();
    void leftTrackingArea();

    /// Sent on release.
    void leftArrowPressed();
    void rightArrowPressed();
    void upArrowPressed();
    void downArrowPressed();
    void tabPressed();
    void backTabPressed();

protected:
    /// The painter is antialiased, has the font and the text's colour, and is dimmed when disabled.
    virtual void paintBackground(QPainter& painter);
    virtual void paintContent(QPainter& painter);

    /// Enabled, and under the pointer or focused with `setUseMouseOverFocus`.
    virtual bool showsMouseOver() const;
    virtual QColor currentTextColor() const;
    QColor currentImageColor() const;

    void paintImage(QPainter& painter, const QRect& box) const;
    void paintCircle(QPainter& painter, DynamicColor color) const;
    /// Where a box laid out from left to right lies in the button's direction.
    QRect mirrored(const QRect& box) const;
    Qt::Alignment contentAlignment() const { return m_alignment; }
    int horizontalPadding() const { return m_padding; }
    /// Makes layouts ask `heightForWidth`.
    void setHeightFollowsWidth(bool follows);

    void paintEvent(QPaintEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

private:
    /// Stores a value that affects the painting.
    template <class T>
    void restyle(T& member, const T& value);
    void sendKey(Qt::Key key);
    int imageWidth() const;

    CountedClick* m_click;
    HoverTracker* m_hover;
    KeyCapture* m_keys;
    Surface m_surface;
    DynamicColor m_textColor;
    std::optional<DynamicColor> m_imageColor;
    std::optional<DynamicColor> m_mouseOverBackgroundColor;
    std::optional<DynamicColor> m_mouseOverTextColor;
    QString m_image;
    Qt::Alignment m_alignment = Qt::AlignHCenter;
    int m_padding = 0;
    bool m_circleOnMouseOver = false;
    bool m_useMouseOverFocus = false;
    bool m_dimsWhenDisabled = true;
    bool m_ringFollowsCorners = true;
};

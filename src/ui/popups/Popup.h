#pragma once

#include "core/Colors.h"
#include "platform/Timer.h"

#include <QPainterPath>
#include <QPointer>
#include <QWidget>

#include <optional>

class BasicButton;

/// The button whose image is tinted for as long as a popup is open.
struct PopupTint
{
    BasicButton* button = nullptr;
    DynamicColor tintColor = Colors::PaletteBrandPrimary;
    std::optional<DynamicColor> untintColor; ///< Without one, the image gets back the colour it had.
};

/// What popup windows and popovers share: a rounded panel around a content that is made for one showing.
/// It closes on Escape and when its source view is hidden or destroyed, says so once, and then deletes
/// itself and the content. Keep it in a `QPointer`.
class Popup : public QWidget
{
    Q_OBJECT

public:
    ~Popup() override;

    /// The popup that shows `content`, which may be any view in it.
    static Popup* containing(const QWidget* content);

    QWidget* viewController() const { return m_content; }
    bool isOpen() const { return m_state == State::Open; }
    void setBackgroundColor(DynamicColor color);
    void closePopup();

signals:
    void popupsWillClose();

protected:
    enum class Kind {
        Transient, ///< A window that takes the keyboard, and closes at a click elsewhere.
        Overlay,   ///< Lies in the source view's window and stays until it is closed.
    };

    Popup(Kind kind, QWidget* content, QWidget* sourceView, const QString& title, const PopupTint& tint);

    /// Shows the popup, or only moves it if it is open. `announcement` has a place for the title.
    void open(const QString& announcement);

    /// Where the popup belongs now, in screen coordinates. Asked again whenever a size changes.
    virtual QRect frameOnScreen(QSize size) = 0;
    virtual QPainterPath outline() const;

    /// What the popup must stay within, in screen coordinates.
    QRect bounds() const;
    QWidget* sourceView() const { return m_sourceView; }

    bool event(QEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    enum class State { New, Open, Closed };

    void takeKeyboard();
    bool hasFocusedControl() const;
    void passKeyOn(QKeyEvent* event);
    void closeWithSource();
    bool takeDown();
    void finishClosing();
    void place();
    void applyButtonTint();
    void removeButtonTint();

    QWidget* m_content;
    QPointer<QWidget> m_sourceView;
    QPointer<QWidget> m_formerFocus;
    QPointer<QWidget> m_tintedButton;
    PopupTint m_tint;
    DynamicColor m_backgroundColor = Colors::PaletteAllOnes;
    State m_state = State::New;
    Timer m_justOpened;
};

/// Closes the popup that shows `content`, if there is one.
void closeEnclosingPopup(const QWidget* content);

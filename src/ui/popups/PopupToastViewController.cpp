/*
 * Turns a Toast into a tip in the nearest visible TipBar or, where there is none, into a
 * PopupWindows in a corner. showMessage closes the former notice, picks the place, and starts the
 * dismissal timer if the toast asks for it. m_shown guards whichever widget is showing and turns
 * null when that is destroyed, so the other methods test it first. A corner toast that learns of a
 * reader either closes or is shown again through showMessage.
 */
#include "ui/popups/PopupToastViewController.h"

#include "ui/buttons/BasicButton.h"
#include "ui/images/BasicImageView.h"
#include "ui/popups/PopupWindows.h"
#include "ui/popups/TipBar.h"
#include "ui/popups/UnreadNotice.h"
#include "ui/sheets/Sheet.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"
#include "ui/views/BasicView.h"
#include "ui/views/Divider.h"

#include <QApplication>
#include <QBoxLayout>

namespace {

constexpr QSize imageSize(48, 64);
constexpr int narrowestButton = 120;
constexpr auto lifetime = 6s;

BasicButton* makeButton(const QString& title, std::function<void()> action, const QObject* owner)
{
    auto* button = new BasicButton(title, BasicButton::Look::Plain);
    button->setFont(Fonts::system(14));
    button->setToolTip(title);
    button->setTextColor(Colors::PaletteBrighterText);
    button->setMouseOverBackgroundColor(Colors::PaletteHoverBackgroundColor);
    button->setMouseOverTextColor(Colors::PaletteAllOnes);
    // A hint of 90 gives 120, and one of 150 stays 150, so that a long title has its room.
    button->setMinimumSize(std::max(narrowestButton, button->sizeHint().width()), Metrics::controlHeight);
    button->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);
    // The action runs first and may destroy the button, so the button is held by a QPointer.
    QObject::connect(button, &BasicButton::pressed, owner,
                     [button = QPointer(button), action = std::move(action)] {
                         if (action)
                             action();
                         // This toast, not the current one: the action may have shown the next notice.
                         closeEnclosingPopup(button);
                     });
    return button;
}

/// Without the picture. A message of two lines has its title in the first.
Tip tipFor(const Toast& toast)
{
    // A message of Saved and Page 3 on two lines gives the title Saved and the text Page 3.
    // Without a line break the section starts at 0 and takes the whole message as text.
    const bool hasTitle = toast.message.contains('\n');
    Tip tip{.title = hasTitle ? toast.message.section('\n', 0, 0) : QString(),
            .text = toast.message.section('\n', hasTitle ? 1 : 0),
            .icon = "info.circle",
            .iconColor = Colors::PaletteBrandPrimary,
            .choices = {{toast.firstTitle, toast.firstAction}},
            .hasCloseButton = false,
            .awaitsAnswer = true,
            .isAnnounced = !toast.isPassing};
    if (!toast.secondTitle.isEmpty())
        tip.choices << Tip::Choice{toast.secondTitle, toast.secondAction};
    return tip;
}

} // namespace

PopupToastViewController::~PopupToastViewController()
{
    closePopup();
}

void PopupToastViewController::showMessage(const Toast& toast, QWidget* view)
{
    // Has to be read before closePopup, which can leave m_shown null.
    const bool takesPlace = m_shown;
    closePopup();
    TipBar* bar = TipBar::nearest(view ? view : Sheet::viewFor(nullptr));
    m_shown = bar ? bar->showTip(tipFor(toast)) : showInCorner(toast, view);
    // The former notice is already closed, so the bar may see nothing replaced and not do this
    // itself.
    if (takesPlace)
        ignorePressesUntilRead(m_shown);
    m_message = toast.message;
    if (toast.dismissesItself)
        m_dismissal.start(lifetime, [this] { dismissUnlessInUse(); });
}

QPointer<QWidget> PopupToastViewController::showInCorner(const Toast& toast, QWidget* view)
{
    auto* image = new BasicImageView;
    image->setFixedSize(imageSize);
    if (toast.image.isNull())
        image->setImage("missing_image");
    else
        image->setImage(toast.image);
    setAccessibilityHidden(image);
    toast.cover.subscribe(image, [image](const QPixmap& cover) {
        if (!cover.isNull())
            image->setImage(cover);
    });

    auto* label = new BasicLabel;
    label->setAttributedText(toast.message);
    label->setFixedWidth(toast.messageWidth);
    label->setToolTip(toast.message);

    auto* buttons = new QVBoxLayout;
    buttons->setSpacing(Spacing::tiny);
    buttons->addWidget(makeButton(toast.firstTitle, toast.firstAction, this));
    if (!toast.secondTitle.isEmpty()) {
        buttons->addWidget(new Divider(Qt::Horizontal));
        buttons->addWidget(makeButton(toast.secondTitle, toast.secondAction, this));
    }

    auto* notice = new QHBoxLayout;
    notice->setContentsMargins(Spacing::small, Spacing::small, Spacing::small, Spacing::small);
    notice->setSpacing(Spacing::medium);
    notice->addWidget(image);
    notice->addWidget(label);

    auto* content = new QWidget;
    auto* row = new QHBoxLayout(content);
    row->setContentsMargins({});
    row->setSpacing(Spacing::tiny);
    row->addLayout(notice);
    row->addWidget(new Divider(Qt::Vertical));
    row->addLayout(buttons);

    // The title would be announced at opening, so a passing notice gets none.
    auto* popup = new PopupWindows(
        content, {.title = toast.isPassing ? QString() : toast.message,
                  .style = toast.isPassing ? PopupWindowStyle::PassingPanel : PopupWindowStyle::CornerPanel,
                  .sourceView = view});
    // Only what needs an answer follows the student from the library to a page.
    connect(popup, &PopupWindows::readerCame, this, [this, toast, view = QPointer(view)] {
        // The copied toast and the guarded view let the whole notice be built again, although
        // showMessage first closes the popup that sent the signal.
        toast.isPassing ? closePopup() : showMessage(toast, view);
    });
    popup->show();
    // The panel rather than a button, which a stray Space would press: Tab and Escape now reach the toast.
    if (!toast.isPassing)
        popup->setFocus();
    return popup;
}

void PopupToastViewController::dismissUnlessInUse()
{
    if (!m_shown)
        return;
    // Looks again after another 6 seconds. With the pointer on it at 6 and gone at 8, the toast
    // closes at 12.
    const bool isUnseen = !m_shown->isActiveWindow();
    if (isUnseen || isInUse())
        m_dismissal.start(lifetime, [this] { dismissUnlessInUse(); });
    else
        closePopup();
}

void PopupToastViewController::closePopup()
{
    // Stopped first, so that the timer of a former toast can't close the next one, which may not
    // dismiss itself.
    m_dismissal.stop();
    if (m_shown)
        m_shown->close();
}

bool PopupToastViewController::isShowing(const QString& message) const
{
    // m_message outlives its toast, so m_shown has to be checked too.
    return m_shown && m_message == message;
}

bool PopupToastViewController::isInUse() const
{
    return m_shown && (m_shown->underMouse() || m_shown->isAncestorOf(QApplication::focusWidget()));
}

PopupWindows* PopupToastViewController::currentPopup() const
{
    auto* popup = qobject_cast<PopupWindows*>(m_shown);
    return popup && popup->isOpen() ? popup : nullptr;
}

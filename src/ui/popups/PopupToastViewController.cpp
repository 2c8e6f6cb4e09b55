#include "ui/popups/PopupToastViewController.h"

#include "ui/buttons/BasicButton.h"
#include "ui/images/BasicImageView.h"
#include "ui/popups/PopupWindows.h"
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
    button->setMinimumSize(std::max(narrowestButton, button->sizeHint().width()), Metrics::controlHeight);
    button->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);
    QObject::connect(button, &BasicButton::pressed, owner,
                     [button = QPointer(button), action = std::move(action)] {
                         if (action)
                             action();
                         // This toast, not the current one: the action may have shown the next notice.
                         closeEnclosingPopup(button);
                     });
    return button;
}

} // namespace

PopupToastViewController::~PopupToastViewController()
{
    closePopup();
}

void PopupToastViewController::showMessage(const Toast& toast, QWidget* view)
{
    closePopup();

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

    auto* label = new BasicLabel(toast.message);
    label->setWordWrap(true);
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

    m_popup = new PopupWindows(
        content, {.title = toast.isPassing ? QString() : toast.message,
                  .style = toast.isPassing ? PopupWindowStyle::PassingPanel : PopupWindowStyle::CornerPanel,
                  .sourceView = view});
    m_popup->show();
    // The panel rather than a button, which a stray Space would press: Tab and Escape now reach the toast.
    if (!toast.isPassing)
        m_popup->setFocus();
    if (toast.dismissesItself)
        m_dismissal.start(lifetime, [this] { dismissUnlessInUse(); });
}

void PopupToastViewController::dismissUnlessInUse()
{
    const PopupWindows* toast = currentPopup();
    if (!toast)
        return;
    const bool isUnseen = !toast->isActiveWindow();
    if (isUnseen || toast->underMouse() || toast->isAncestorOf(QApplication::focusWidget()))
        m_dismissal.start(lifetime, [this] { dismissUnlessInUse(); });
    else
        closePopup();
}

void PopupToastViewController::closePopup()
{
    m_dismissal.stop();
    if (m_popup)
        m_popup->closePopup();
}

PopupWindows* PopupToastViewController::currentPopup() const
{
    return m_popup && m_popup->isOpen() ? m_popup.data() : nullptr;
}

#include "ui/popups/CornerMessageViewController.h"

#include "platform/Announcements.h"
#include "ui/popups/PopupWindows.h"
#include "ui/popups/TipBar.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QVBoxLayout>

namespace {

constexpr auto timeShown = 5s;
constexpr int textWidth = 256;

QWidget* makeContent(const QString& title, const QString& description)
{
    auto* content = new QWidget;
    auto* column = new QVBoxLayout(content);
    column->setContentsMargins(QMargins() + Spacing::medium - Spacing::tiny);
    column->setSpacing(Spacing::tiny);
    for (auto* label : {new BasicLabel(title, Fonts::semibold(13), Colors::PaletteBrightText),
                        new BasicLabel(description, Fonts::system(13), Colors::PaletteNormalText)}) {
        label->setWordWrap(true);
        label->setFixedWidth(textWidth);
        column->addWidget(label);
    }
    return content;
}

} // namespace

CornerMessageViewController::~CornerMessageViewController()
{
    closePopup();
}

void CornerMessageViewController::show(QWidget* view, const QString& title, const QString& description)
{
    closePopup();
    if (TipBar* bar = TipBar::nearest(view)) {
        m_shown = bar->showTip({.title = title,
                                .text = description,
                                .icon = "info.circle",
                                .iconColor = Colors::PaletteBrandPrimary});
    } else {
        auto* popup = new PopupWindows(makeContent(title, description),
                                       {.style = PopupWindowStyle::CornerPanel, .sourceView = view});
        m_shown = popup;
        popup->show();
        announceForAccessibility(title + ' ' + description);
    }
    m_closeTimer.start(timeShown, [this] { closePopup(); });
}

void CornerMessageViewController::closePopup()
{
    if (m_shown)
        m_shown->close();
}

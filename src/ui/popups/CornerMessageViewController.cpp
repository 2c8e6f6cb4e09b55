#include "ui/popups/CornerMessageViewController.h"

#include "platform/Announcements.h"
#include "ui/popups/PopupWindows.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QVBoxLayout>

namespace {

constexpr auto timeShown = 5s;
constexpr int textWidth = 256;

} // namespace

CornerMessageViewController::~CornerMessageViewController()
{
    closePopup();
}

void CornerMessageViewController::show(QWidget* view, const QString& title, const QString& description,
                                       Qt::Edge edge)
{
    closePopup();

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

    const auto style = edge == Qt::TopEdge ? PopupWindowStyle::CornerPanel : PopupWindowStyle::PassingPanel;
    m_popup = new PopupWindows(content, {.style = style, .sourceView = view});
    m_popup->show();
    announceForAccessibility(title + ' ' + description);
    m_closeTimer.start(timeShown, [this] { closePopup(); });
}

void CornerMessageViewController::closePopup()
{
    if (m_popup)
        m_popup->closePopup();
}

#include "features/reader/readaloud/AIVoicesOnboarding.h"

#include "core/AppConfiguration.h"
#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/panels/ReaderHost.h"
#include "platform/Announcements.h"
#include "state/BookState.h"
#include "ui/buttons/SquareBorderedButton.h"
#include "ui/images/TintedImageView.h"
#include "ui/popups/Popovers.h"
#include "ui/popups/PopupWindows.h"
#include "ui/popups/TipTiming.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/HeaderTextField.h"

#include <QBoxLayout>

namespace {

constexpr int cardWidth = 400;
constexpr int tipWidth = 320;
constexpr int padding = 20;
constexpr int starSide = 18;
constexpr QSize buttonSize(128, Metrics::controlHeight);
constexpr auto tipTime = 10s;

BasicLabel* styled(BasicLabel* label, const QFont& font, DynamicColor color, Qt::Alignment alignment)
{
    label->setFont(font);
    label->setTextColor(color);
    label->setAlignment(alignment);
    label->setWordWrap(true);
    return label;
}

} // namespace

AIEnhancedVoicesOnboardingCardView::AIEnhancedVoicesOnboardingCardView(DeclarativeHostViewModel& viewModel)
{
    const QString message = tr("This title can be read to you by an AI-enhanced voice, which is easier to "
                               "follow. It needs an internet connection.");
    auto* buttons = new QHBoxLayout;
    const auto addButton = [&](const QString& title, DynamicColor text, DynamicColor fill,
                               EventStream<>& tap) {
        auto* button = new SquareBorderedButton(title, buttonSize, text, fill);
        connect(button, &BasicButton::pressed, this, [&tap] { tap.send(); });
        buttons->addWidget(button);
        return button;
    };
    buttons->addStretch();
    setFocusProxy(
        addButton(tr("Try It"), Colors::PaletteAllOnes, Colors::ThemeColor6A, viewModel.confirmTapped));
    addButton(tr("Maybe Later"), Colors::PaletteBrightText, Colors::PaletteAllOnes, viewModel.dismissTapped)
        ->setBorder(Colors::controlBorder);
    buttons->addStretch();
    focusProxy()->setAccessibleDescription(message);

    setFixedWidth(cardWidth);
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(QMargins() + padding);
    column->setSpacing(Spacing::small);
    column->addWidget(styled(new HeaderTextField(tr("%1 Meet the new voices").arg(u"👋")), Fonts::bold(24),
                             Colors::PaletteBrandOnboardingPrimary, Qt::AlignCenter));
    column->addWidget(
        styled(new BasicLabel(message), Fonts::system(16), Colors::PaletteBrightText, Qt::AlignCenter));
    column->addSpacing(padding - Spacing::small);
    column->addLayout(buttons);
}

AIEnhancedVoicesEnabledTipView::AIEnhancedVoicesEnabledTipView()
{
    auto* star = new TintedImageView("star2", starSide, Colors::PaletteBrandPrimary);
    setAccessibilityHidden(star);

    auto* texts = new QVBoxLayout;
    texts->setSpacing(Spacing::tiny);
    texts->addWidget(styled(new HeaderTextField(heading()), Fonts::semibold(16), Colors::PaletteBrightText,
                            Qt::AlignLeading));
    texts->addWidget(
        styled(new BasicLabel(text()), Fonts::system(14), Colors::PaletteBrightText, Qt::AlignLeading));

    setFixedWidth(tipWidth);
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(QMargins() + Spacing::medium);
    row->addWidget(star, 0, Qt::AlignTop);
    row->addLayout(texts, 1);
}

QString AIEnhancedVoicesEnabledTipView::heading()
{
    return tr("AI-enhanced voices are here");
}

QString AIEnhancedVoicesEnabledTipView::text()
{
    return tr("Choose one, or a device voice, under Voice in the player’s settings.");
}

bool AIVoicesOnboarding::isCardDue() const
{
    // Whoever has seen the tip has found the player.
    const BookState state(m_host.reader.bookViewModel->bookid);
    return !state.hasSeenAIVoicesOnboarding() && !state.hasSeenAIVoicesEnabled() && m_host.screen.isVisible();
}

void AIVoicesOnboarding::showAIVoicesOnboarding(const std::function<void()>& tryIt)
{
    m_waiting = showCard(tryIt);
}

Job<> AIVoicesOnboarding::showCard(std::function<void()> tryIt)
{
    co_await untilTipIsWelcome(&m_host.screen);
    BookState(m_host.reader.bookViewModel->bookid).setHasSeenAIVoicesOnboarding(true);
    auto* card = new AIEnhancedVoicesOnboardingCardView(m_choices);
    auto* popup = new PopupWindows(
        new DeclarativeHostViewController(card, m_choices, {.owner = this, .confirmMethod = tryIt}),
        {.title = AIEnhancedVoicesEnabledTipView::heading(),
         .style = PopupWindowStyle::ChildPopup,
         .sourceView = &m_host.screen});
    popup->setContentsMargins({}); // the card has a frame of its own
    m_popup = popup;
    popup->show();
    card->setFocus();
}

void AIVoicesOnboarding::showAIVoicesEnabledTip(const QWidget& player)
{
    if (!m_waiting.isRunning())
        m_waiting = showTip(&player);
}

/// It lies in the reader's window, so that the keyboard stays with the player.
Job<> AIVoicesOnboarding::showTip(const QWidget* player)
{
    QWidget& screen = m_host.screen;
    BookState state(m_host.reader.bookViewModel->bookid);
    if (!m_host.configuration.onboardingEnabled || state.hasSeenAIVoicesEnabled())
        co_return;
    co_await untilTipIsWelcome(player);
    if (!screen.isVisible())
        co_return;
    state.setHasSeenAIVoicesEnabled(true);

    using Tip = AIEnhancedVoicesEnabledTipView;
    auto* popover = new Popovers(
        new Tip, {.style = PopoversStyle::AppDefined, .sourceView = &screen, .preferredEdge = Qt::RightEdge});
    m_popup = popover;
    popover->show(QRect(screen.mapFromGlobal(player->mapToGlobal(QPoint())), player->size()));
    announceForAccessibility(Tip::heading() + ". " + Tip::text());
    callAfter(tipTime, popover, [popover] { popover->closePopup(); });
}

void AIVoicesOnboarding::close()
{
    m_waiting.cancel();
    if (m_popup)
        m_popup->closePopup();
}

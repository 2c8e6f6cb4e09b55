/*
 * Draws the login screen as a centred column of icon, texts, retry button and progress, with a
 * back button in the corner. `showStatus` sets all of these for a status, while `showObstacle` and
 * `offerToReopenBrowser` alter what is there at the time, so the next status replaces their
 * changes. Button presses leave as signals; the view starts no sign-in itself.
 */
#include "features/program/signin/WebLoginViewController.h"

#include "core/Colors.h"
#include "features/program/signin/StatusText.h"
#include "platform/Announcements.h"
#include "ui/buttons/BasicButton.h"
#include "ui/containers/ProgressIndicatorViewController.h"
#include "ui/images/TintedImageView.h"
#include "ui/support/Spacing.h"

#include <QBoxLayout>
#include <QGridLayout>

namespace {

constexpr int backButtonSide = 30;
constexpr int offlineIconSide = 32;

} // namespace

// The icon and the retry button are not hidden here, so `showStatus` has to run before the screen
// is seen.
WebLoginViewController::WebLoginViewController()
    : m_backButton(BasicButton::withImage("arrow-curved-left", tr("Previous Page"))),
      m_offlineIcon(new TintedImageView("red-error", offlineIconSide, Colors::PaletteRedError)),
      m_text(new StatusText), m_retryButton(new BasicButton(QString(), BasicButton::Look::Bordered)),
      m_progress(new ProgressIndicatorViewController)
{
    setBackgroundColor(Colors::PaletteAllOnes);
    m_backButton->setFixedSize(backButtonSide, backButtonSide);
    m_backButton->setBorder(Colors::controlBorder);

    auto* column = new QVBoxLayout;
    column->setSpacing(Spacing::medium);
    column->addStretch();
    column->addWidget(m_offlineIcon, 0, Qt::AlignHCenter);
    column->addWidget(m_text);
    column->addWidget(m_retryButton, 0, Qt::AlignHCenter);
    column->addWidget(m_progress, 0, Qt::AlignHCenter);
    column->addStretch();

    // The back button shares the column's cell, so that it doesn't push the texts off centre.
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(Spacing::medium, Spacing::medium, Spacing::medium, Spacing::medium);
    grid->addLayout(column, 0, 0);
    grid->addWidget(m_backButton, 0, 0, Qt::AlignTop | Qt::AlignLeading);
    m_progress->showProgress(true);

    connect(m_backButton, &BasicButton::pressed, this, &WebLoginViewController::backPressed);
    connect(m_retryButton, &BasicButton::pressed, this, &WebLoginViewController::retryPressed);
}

void WebLoginViewController::showStatus(UserViewModel::Status status)
{
    // Hands the texts back as a list, so that each case can choose how to announce them.
    const auto showTexts = [this](const QString& heading, const QString& description) {
        m_text->setTexts(heading, description);
        return QStringList{heading, description};
    };
    const bool isOffline = status == UserViewModel::Status::unavailable;
    const QString advice = tr("Please connect to a network and try again.");
    m_backButton->setHidden(isOffline);
    m_offlineIcon->setVisible(isOffline);
    // Clears a button left by an obstacle or a closed browser window; of the cases below, only
    // `unavailable` brings it back.
    m_retryButton->hide();
    // An empty label in the other states removes the offline advice from under the indicator.
    m_progress->setProgressLabel(isOffline ? advice : QString());
    m_progress->showProgress(true);

    switch (status) {
    case UserViewModel::Status::idle:
        // The loop keeps the returned list alive to its end and makes two announcements, where the
        // other cases join the texts into one.
        for (const QString& text :
             showTexts(tr("Log in with Browser"), tr("Please log into the browser window")))
            announceForAccessibility(text);
        break;
    case UserViewModel::Status::signingIn:
        announceForAccessibility(
            showTexts(tr("Retrieving Library Information..."), tr("this may take a moment..."))
                .join(QString()));
        break;
    case UserViewModel::Status::unavailable:
        announceForAccessibility(
            showTexts(tr("No internet connection"), tr("You must be online to log in.")).join(". "));
        showRetryButton(advice);
        break;
    }
}

void WebLoginViewController::showObstacle(const QString& obstacle)
{
    const QString heading = tr("The log-in page can’t be opened");
    m_text->setTexts(heading, obstacle);
    // The status shown before may have hidden the icon, as it is visible only for `unavailable`.
    m_offlineIcon->show();
    // Stays off until the next `showStatus`, which turns the indicator on for every status.
    m_progress->showProgress(false);
    showRetryButton(tr("Try Again"));
    announceForAccessibility(heading + ". " + obstacle);
}

void WebLoginViewController::offerToReopenBrowser()
{
    // Adds just the button; texts, icon and progress stay as the last call left them.
    showRetryButton(tr("Open the Browser Window"));
}

void WebLoginViewController::showRetryButton(const QString& title)
{
    m_retryButton->setTitle(title);
    m_retryButton->show();
    // Comes after showing, as Qt doesn't give the focus to a hidden widget. With the focus here,
    // the button can be pressed from the keyboard at once.
    m_retryButton->setFocus();
}

#pragma once

#include <QObject>
#include <QTimer>

class QWebEnginePage;

/// Kills the process of a page that takes too much memory, or works too long without loading or without
/// answering. The web engine has no such limits of its own. Owned by the page.
class PageWatch : public QObject
{
    Q_OBJECT

public:
    struct Limits
    {
        qint64 memoryBytes;
        /// Of the processor, so that neither a busy machine nor a sleeping one counts against a page.
        std::chrono::milliseconds work;
    };

    /// Tests lower them. A chapter of thousands of notes takes 650 MB while the desktop's accessibility is
    /// on.
    static inline Limits limits{1000 << 20, std::chrono::seconds(15)};

    explicit PageWatch(QWebEnginePage* page);

    /// Each call gives a page that still answers its whole time again.
    void setLoading(bool isLoading);

signals:
    /// The process is about to be killed. `reason` is a sentence for the reader.
    void overran(const QString& reason);

private:
    void check();
    void setPace();
    void askForSignOfLife();
    void kill(const QString& reason);

    QWebEnginePage* const m_page;
    QTimer m_checks; ///< no Timer: it watches real work, which goes on whatever a scheduler says
    qint64 m_process = 0;
    std::chrono::milliseconds m_work{};
    std::chrono::milliseconds m_workWhenWell{};
    std::optional<bool> m_isLoading; ///< unset for a page that nobody reports on, which is never left alone
    bool m_awaitsAnswer = false;
};

/*
 * Registers a tab whose view is built through a callback. The callback holds this object, which
 * must outlive the host's use of it.
 */
#include "features/reader/highlighters/HighlightersTab.h"

#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/panels/ReaderHost.h"
#include "features/study/annotations/highlighters/ManageHighlightersViewController.h"

HighlightersTab::HighlightersTab(ReaderHost& host) : m_host(host)
{
    host.preferencesTabs[PreferencesTab::Id::Highlighters] = {tr("Highlighters"), "iconhighlighter",
                                                              [this] { return makeView(); }};
}

QWidget* HighlightersTab::makeView() const
{
    // Without a value, the view of a side-loaded book gets no fast highlighting setting.
    if (m_host.reader.bookViewModel->book->isSideLoaded())
        return new ManageHighlightersViewController(m_host.highlighters, std::nullopt);

    // The callback below keeps this reference, so the settings must outlive the view.
    ContentSettings& settings = m_host.reader.settings;
    return new ManageHighlightersViewController(
        m_host.highlighters, {{.isOn = settings.fastHighlightingIsOn,
                               .set = [&settings](bool isOn) { settings.applyFastHighlighting(isOn); }}});
}

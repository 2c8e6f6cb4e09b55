/*
 * Stores what a renderer reports before it signals, so that slots read the new state.
 */
#include "praxion/view/Renderer.h"

void Renderer::setViewport(const Viewport& viewport)
{
    if (std::exchange(m_viewport, viewport) != viewport)
        emit viewportChanged();
}

void Renderer::setContentLayout(const ContentLayout& layout)
{
    m_contentLayout = layout;
    emit contentLayoutChanged();
}

void Renderer::setFolded(int section, const QList<formats::CfiRange>& folded)
{
    // A section's first list counts as a change even if it is empty.
    if (m_folded.contains(section) && m_folded[section] == folded)
        return;
    m_folded[section] = folded;
    emit foldedChanged();
}

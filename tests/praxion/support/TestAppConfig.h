/*
 * Supplies fixed answers to what an LXAppConfig is asked, and holds the temporary folder from
 * which the side-loaded path is made.
 */
#pragma once

#include "praxion/LXAppConfig.h"

#include <QTemporaryDir>

/// The least configuration that the engine runs on, with a side-loaded folder of its own.
class TestAppConfig : public LXAppConfig
{
public:
    QString getAppName() const override { return "Pellora"; }
    QString getAppVersion() const override { return "1.0.0"; }
    QString getAppBrand() const override { return "lxt"; }
    QString getSideLoadedBooksFolder() const override { return m_folder.filePath("Sideloaded"); }
    QStringList getInitialHighlighterNames() const override { return {"Groovy Green", "Mellow Yellow"}; }
    // Stands in the order of getInitialHighlighterNames: Green goes with Groovy Green, Yellow with
    // Mellow Yellow.
    QList<LXHighlighterColorEnum> getInitialHighlighterColors() const override
    {
        return {LXHighlighterColorEnum::Green, LXHighlighterColorEnum::Yellow};
    }
    QString getDefaultHighlighterName() const override { return "Highlighter"; }
    QStringList getBookLinkingUrlSchemes() const override { return {"pellora"}; }
    QStringList getBookLinkingUrlHostnames() const override { return {"read.example.org"}; }

private:
    // Deleted with its contents when this object is destroyed.
    QTemporaryDir m_folder;
};

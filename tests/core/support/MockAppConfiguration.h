#pragma once

#include "core/AppConfiguration.h"

/// Fixed sample values, for views and models that are built without a brand file. It reads nothing
/// and leaves the appearance alone.
class MockAppConfiguration : public AppConfiguration
{
public:
    MockAppConfiguration();

    QString getAppName() const override { return "Pellora"; }
    QString getAppVersion() const override { return "1.0"; }
    QString getSideLoadedBooksFolder() const override { return " "; }
    QStringList getInitialHighlighterNames() const override { return {"one"}; }
    QList<LXHighlighterColorEnum> getInitialHighlighterColors() const override
    {
        return {LXHighlighterColorEnum::Red};
    }
    QString getDefaultHighlighterName() const override { return "default"; }
    QStringList getBookLinkingUrlSchemes() const override { return {"booklinkingurlscheme"}; }
    QStringList getBookLinkingUrlHostnames() const override { return {"booklinkingurlhostnames"}; }
    bool preferOfflineDeepLinks() const override { return false; }
    bool enableContentControls() const override { return false; }
    QString getLocalizedSelectImageLabel() const override { return "localizedselectimagelabel"; }
};

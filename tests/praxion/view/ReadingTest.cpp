#include "praxion/support/TestEngine.h"
#include "praxion/view/support/TestEpubReader.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(Reading, ReportsTheFirstPageInOrder)
{
    TestEngine engine;
    TestEpubReader reader(engine.addDownloadedTitle("sample"));
    EXPECT_THAT(reader.heard.events,
                ElementsAre("show", "hide", "navigated", "complete", "at start", "at end"));
}

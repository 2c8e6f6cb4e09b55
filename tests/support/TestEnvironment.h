#pragma once

#include <QString>
#include <QTemporaryDir>

/// Cuts a test or benchmark program off from the desktop: an empty home folder, no display and no
/// session bus. Made by `main` before the application object.
class TestEnvironment
{
public:
    TestEnvironment();

private:
    QTemporaryDir m_home;
};

/// A path under the folder of real publications that PELLORA_TEST_BOOKS names; empty without one.
QString testBookPath(const QString& relativePath = {});

#define SKIP_WITHOUT_TEST_BOOKS()                                                                            \
    if (testBookPath().isEmpty())                                                                            \
    GTEST_SKIP() << "PELLORA_TEST_BOOKS is not set"

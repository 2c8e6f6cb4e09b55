/*
 * Starts the tests inside the isolated environment, which must be set up before the application
 * object, and turns messages of one logging category into test failures.
 */
#include "support/TestEnvironment.h"

#include <QApplication>
#include <gmock/gmock.h>

namespace {

QtMessageHandler printMessage;

void failOnUnknownImage(QtMsgType type, const QMessageLogContext& context, const QString& message)
{
    // Messages in other categories go to the handler that was installed before.
    if (qstrcmp(context.category, "pellora.icons") == 0)
        ADD_FAILURE() << message.toStdString();
    else
        printMessage(type, context, message);
}

} // namespace

int main(int argc, char** argv)
{
    testing::InitGoogleMock(&argc, argv);
    const TestEnvironment environment;
    const QApplication application(argc, argv);
    printMessage = qInstallMessageHandler(failOnUnknownImage);
    return RUN_ALL_TESTS();
}

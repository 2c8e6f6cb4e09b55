/*
 * Answers the current time in UTC, not in local time.
 */
#include "clients/DateClient.h"

DateClient DateClient::liveValue()
{
    DateClient client;
    client.now = QDateTime::currentDateTimeUtc;
    return client;
}

/*
 * Posting and following share one centre, so followers can receive what is posted here.
 */
#include "clients/NotificationCenterClient.h"

NotificationCenterClient NotificationCenterClient::liveValue()
{
    NotificationCenterClient client;
    client.centerToPostOn.answer(&NotificationCenter::shared());
    client.centerToFollow.answer(&NotificationCenter::shared());
    return client;
}

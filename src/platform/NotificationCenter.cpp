/*
 * Makes the one center on first use and hands the same one to every caller.
 */
#include "platform/NotificationCenter.h"

NotificationCenter& NotificationCenter::shared()
{
    static NotificationCenter center;
    return center;
}

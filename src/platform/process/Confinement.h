#pragma once

#include "platform/process/Channel.h"

#include <QStringList>

#include <functional>

// What the `main` of a worker program calls: `confine`, and then `serveRequests`. See ConfinedProcess.

struct Confinement
{
    /// How much more memory it may take than it has already. Beyond that, allocations fail.
    qint64 memoryBytes = 256 << 20;

    /// The files and folders that it may still read. Those that don't exist are passed over.
    QStringList readablePaths;
};

/// Gives up, for good, writing files, reading any but those listed, opening sockets, starting programs
/// and reaching other processes, and has this process die with its owner. Call it before any thread is
/// started, and after loading plug-ins. Ends the program if it cannot be done.
///
/// Only Landlock can tell one path from another: on a kernel without it, all files stay readable.
void confine(const Confinement& confinement);

/// Calls `answer` for each request, which sends its replies on the channel. Returns the program's exit
/// status once the owner has gone.
int serveRequests(const std::function<void(Channel::Message request, Channel& channel)>& answer);

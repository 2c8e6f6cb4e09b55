#pragma once

#include "platform/Job.h"

/// For a job that is only a part of the one that awaits it, as in `co_await JobPart{search()}.job`: it is
/// cancelled along with that one, and would go on otherwise.
template <class T>
struct JobPart
{
    ~JobPart() { job.cancel(); }

    Job<T> job;
};

template <class T>
JobPart(Job<T>) -> JobPart<T>;

#pragma once

#include <functional>

namespace host
{

/// Runs work on other threads. It gets plain data and hands plain data back.
class Workers
{
public:
    static void Run(std::function<void()> work);
    static void RunWaiting(std::function<void()> work);  // for work that waits for others: it holds up no other work
    static void RunAhead(std::function<void()> work);    // for what may be needed later: it holds up no other work
    static void Finish();                                // waits until all has been done
    static bool isClosing();                             // the process ends as soon as all that runs is done: long work asks

    /// From now on the work of `RunWaiting` begins only in `Finish`, one after the other. A program that calls `Finish` between
    /// its frames then gets each answer in the same frame in every run.
    static void DeferWaiting();
};

}

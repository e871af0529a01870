#pragma once

#include <functional>

namespace host
{

/// Runs functions on the main thread for callers on other threads.
class MainThread
{
public:
    /// From any thread. It runs at the start of the next frame, ahead of all else there, in the order of the calls.
    static void Post(std::function<void()> work);
};

}

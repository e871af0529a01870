#pragma once

#include <functional>

namespace host
{

/// The way back from other threads.
class MainThread
{
public:
    /// From any thread. It runs at the start of the next frame, ahead of all else there, in the order of the calls.
    static void Post(std::function<void()> work);
};

}

#pragma once

#include <exception>

namespace host
{

void LogFailure(const char* prefix, const std::exception& error);

/// Runs a step. An exception is logged behind the prefix and goes no further.
template <class F>
void Guarded(const char* prefix, F&& step)
{
    try {
        step();
    } catch (const std::exception& error) {
        LogFailure(prefix, error);
    }
}

}

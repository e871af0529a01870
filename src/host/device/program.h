#pragma once

#include <string>
#include <vector>

namespace host
{

/// Runs another program, without a shell, and returns its exit code once it has ended; -1 when a signal ended it.
/// Throws `std::system_error` when it can't be started.
int RunProgram(const std::string& path, std::vector<std::string> arguments);

}

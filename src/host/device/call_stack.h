#pragma once

#include <string>
#include <vector>

namespace host
{

/// The functions that are running, the innermost first, without `skip` of them and without this one.
std::vector<std::string> CallStack(int skip = 0);

std::string ReadableName(const char* symbol);  // of a type or function

}

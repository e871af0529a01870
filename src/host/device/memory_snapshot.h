#pragma once

#include "host/object/callback.h"

#include <string>

namespace host
{

/// A text that tells for each class how many objects stand in the scenes and how many bytes they take, the largest first.
class MemorySnapshot
{
public:
    using Finished = Callback<void(const std::string& path, bool isWritten)>;
    static void Capture(const std::string& path, Finished finished);  // at the start of the next frame
};

}

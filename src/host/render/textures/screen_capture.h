#pragma once

#include <string>

namespace host
{

/// Pictures of what the player sees.
class ScreenCapture
{
public:
    /// Writes a PNG at the end of this frame. A relative path lies in the folder for persistent data.
    static void ToFile(std::string path);
};

}

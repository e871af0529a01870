#pragma once

#include <string>

/// Keeps pictures of the game, which a real device draws.
class Pictures
{
public:
    /// Throws when the folder can't be made.
    explicit Pictures(std::string folder);

    void Take(const std::string& name) const;  // of the last frame

private:
    const std::string folder;
};

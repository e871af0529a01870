#pragma once

#include <string>

/// Keeps pictures of the game, which a real device draws.
class Pictures
{
public:
    /// Throws when the folder can't be made.
    explicit Pictures(std::string folder);

    /// Of the last frame. False when there is hardly anything to see.
    bool Take(const std::string& name) const;

private:
    const std::string folder;
};

#pragma once

#include <string>
#include <vector>

namespace Draxen::Pack
{

/// Packs a whole game from its sources.
class GameBuilder
{
public:
    /// `games` are folders like "game/sample" and "game/library": where two have the same file, the earlier one's counts. Makes
    /// in the target folder "application", as a phone's installer gets it, "bundles", from which that is packed, and "site", the
    /// files of an update server. Throws when something can't be read or written.
    static void Build(const std::string& target, const std::vector<std::string>& games);
};

}

#pragma once

#include <map>
#include <string>

/// What lives in the running game at one moment. Two of them, taken at like moments, show what has leaked in between.
class Census
{
public:
    static Census Take();  // between two frames, while the scripts run

    /// "812 scene objects, 95 assets, ..."
    std::string Totals() const;
    /// One line for each kind of which there are more, with the names that make the difference. Empty when there is none.
    std::string GrowthSince(const Census& earlier) const;

private:
    using CountByName = std::map<std::string, int>;

    void CountObjects();
    void CountShared();
    void CountSoundEvents();
    void CountScripts();

    std::map<std::string, CountByName> kinds;
};

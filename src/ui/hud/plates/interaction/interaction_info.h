#pragma once

#include "core/names.h"
#include "host/maths/vectors.h"

#include <string>

namespace Draxen::TopLogos
{

/// What a plate shows of its interactions.
enum class InteractionState : int {
    None,
    Far,              // the near icon has gone
    Near,             // one icon with the name
    InteractiveName,  // only the name, in its pose for interactions
    Interactive,      // up to three items to touch
};

enum class InteractionStyle : int { HideAll, HideNone, HideItem, HideName };

/// One thing that the player can do with an entity.
struct InteractionInfo {
    int id = 0, icon = 0;
    std::string name;
    bool isLock = false, visible = false;
    float visibleDis = 0, nearDis = 0, interactiveDis = 0;
    bool inVisible = false, inInteractive = false;  // where the player stood at the last look

    bool isOffered() const { return visible && inInteractive; }
};

/// Where an object lies as the player sees it. By this the one that he looks at is chosen.
struct InteractionRank {
    float compareHeight = 0;
    float compareDis = 0;          // on the ground
    float compareAngle = 0;        // degrees from his line of sight
    float compareVerticalDis = 0;  // sideways from it

    static InteractionRank CalCompare(Vector3 position, Vector3 playerPos, Vector3 playerForward);
    bool Beats(const InteractionRank& best) const;
};

}

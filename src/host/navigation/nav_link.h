#pragma once

#include "host/maths/values.h"
#include "host/scene/component.h"

namespace host
{

class NavPath;

/// A way between two places that the mesh doesn't join: a jump, a ladder; or a shorter way.
class NavLink : public Component
{
public:
    Vector3 startPoint, endPoint;  // in the world
    bool bidirectional = true;
    bool activated = true;
    bool autoUpdate = false;
    int costModifier = -1;  // above 0: as if it were so many times as long

    /// The shortest complete way, over as many links as it takes. False without any, or while there are no links.
    static bool FindPath(Vector3 from, Vector3 to, NavPath& path);

    static void Describe(TypeBuilder<NavLink>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}

#pragma once

#include "entities/names.h"
#include "host/maths/vectors.h"
#include "host/object/object.h"

#include <deque>

namespace Draxen::Slg
{

class SlgManager;

/// A unit of the strategy map: walks an entity from waypoint to waypoint, so that it reaches each at its server time.
class SlgPlayerEntity
{
public:
    struct Waypoint {
        Vector3 position;
        double time = 0;  // of the server, in seconds
    };

    SlgPlayerEntity(SlgManager& map, int id, Ref<Entites::Entity> entity) : map(map), id(id), entity(entity) {}
    ~SlgPlayerEntity() { SetIsMoving(false); }

    void SetCurPosition(Vector3 position);  // stops it; queued waypoints stay
    void AddTgtPosition(const Waypoint& waypoint);
    void ClearTgtPosition() { queued.clear(); }  // the current leg is walked to its end
    void TickMoving();

    Vector3 curPosition;
    Waypoint target;
    std::deque<Waypoint> queued;  // after the target
    bool moving = false;

private:
    bool isChosen() const;
    void SetIsMoving(bool value);
    void MoveTo(Vector3 position);  // tells the entity each time that it walks: its body may have come on the way
    void HeadFor(const Waypoint& waypoint);
    bool ToNextTgtPosition();
    double WalkLeg(double start, double now);  // returns the time reached

    SlgManager& map;
    const int id;
    const Ref<Entites::Entity> entity;  // the scripts' own: the unit walks on without it
    double prevUpdateTime = 0;          // of the last step, or of the departure
};

}

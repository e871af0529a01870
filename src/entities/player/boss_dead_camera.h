#pragma once

#include "entities/names.h"
#include "host/maths/values.h"
#include "host/scene/routine.h"
#include "script/names.h"

namespace host
{
class ClipPlayer;
}

namespace Draxen::Entites
{

/// One shot at a dying boss: the camera closes in in slow motion, plays a clip, and the world darkens for a moment. While it
/// runs it owns the camera's parent, the time scale, the interface's visibility and the dark world. Its times are real ones.
class BossDeadCamera : public Shared
{
public:
    BossDeadCamera(Entity* monster, LuaJitArrAccess* params);  // throws for an array that is too short
    ~BossDeadCamera() override;

    Routine Show();
    void Abort();  // gives everything back at once; the caller stops the routine
    bool isRunning() const { return running; }

    RoutineRef routine;  // what runs `Show`

private:
    void Begin();
    Routine Approach();
    float PlayClip(const std::string& name, float speed);  // returns how long it will take
    Routine Darken();
    void End();
    bool HasMonster() const;

    Ref<Entity> monster;
    Held<LuaJitArrAccess> params;
    Ref<ClipPlayer> player;  // of the camera's clip
    bool running = false;

    // as they were before
    Ref<Transform> rig;
    Vector3 rigPosition;
    Quaternion rigRotation;
    float fieldOfView = 0;
};

}

#pragma once

#include "host/logic/voxel_scene.h"

#include <vector>

namespace host
{

/// The state of an actor as the client reads it in place after each logic frame.
struct ActorBlock {
    int32_t x, y, z, dst_x, dst_y, dst_z;
    uint8_t doing_type, dir, force_pos, set_pos_flag, stand_on_water, last_doing_type;
    uint8_t doing_skill_flag, doing_ctrl_run_attack_skill_flag, param1, param2, y_dir, initialized;
};
static_assert(sizeof(ActorBlock) == 36);

/// What an actor does. Each way of moving follows that of standing; others stay until they are changed.
enum Doing : uint8_t { DoingNone, DoingStand, DoingRun, DoingFlyStand, DoingFly, DoingSwimStand, DoingSwim, DoingSkill = 9 };

/// Someone who moves through the scene in logic frames. Places are in voxel units, a turn has 256 directions.
class Actor
{
public:
    void Place(Vector3 place, int direction);
    void Follow(Vector3 place, int direction);  // the client has moved it there itself
    void SetDoing(uint8_t what);

    void Walk(std::vector<Vector3> points);  // for the scripts, which are told how it ends
    /// On to a point, facing some direction or ahead (-1), with a share of the full speed.
    void Steer(Vector3 point, int facing, float share);
    void HoldHeading(int direction, int frames);  // once no point is left; 0 frames end it
    void Face(int direction);
    void DropSteps();  // those that the client has sent: a walk goes on
    bool StandsOnGround(const VoxelScene& scene) const;
    bool IsBuried(const VoxelScene& scene) const;  // in what lies lowest: the ground has risen since, or he was put there
    void Fall() { fallSpeed = std::max(fallSpeed, 1.0f); }  // onto the ground, or up to it where that has risen

    enum class Arrival : uint8_t { None, Reached, Blocked };
    Arrival Step(const VoxelScene* scene);  // one logic frame; tells of the end of a walk

    void Attach(ActorBlock* to);
    void Detach() { block = nullptr; }
    void PublishFrame();  // what has changed since the last one

    VoxelPoint place() const { return {Mathx::ToInt(position.x), Mathx::ToInt(position.y), Mathx::ToInt(position.z)}; }
    Vector3 position;
    int dir = 0;
    float speed = 500;  // a second

private:
    enum class Change : uint8_t { None, Moved, Placed };  // as in `set_pos_flag`

    void Publish();
    void PublishPlace();
    bool Move(const VoxelScene* scene, Vector3 by);  // false when it ends before an obstacle
    void Drop(const VoxelScene& scene);
    /// Where an obstacle is in his way, on along it. False where that brings him no nearer to the end of `way`.
    bool Slip(const VoxelScene* scene, Vector3 by, Vector3 way);
    bool IsOnGround() const
    {
        return doing != DoingFly && doing != DoingFlyStand && doing != DoingSwim && doing != DoingSwimStand;
    }

    std::vector<Vector3> points;
    bool isWalk = false;
    int facing = -1;
    float share = 1;
    int heading = 0, headingFrames = 0;

    uint8_t doing = DoingStand, lastDoing = DoingNone;
    bool onWater = false;
    float fallSpeed = 0;  // above 0 until he is on the ground
    Change change = Change::None;
    ActorBlock* block = nullptr;
};

}

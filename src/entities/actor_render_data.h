#pragma once

#include "core/names.h"
#include "host/maths/vectors.h"

#include <cstdint>

namespace Draxen::Entites
{

/// What the native logic library tells of an actor. It writes one such block for each; the entity copies it after a logic frame.
struct ActorRenderData {
    static constexpr float DEGREES_PER_STEP = 360.0f / 256;

    int32_t x = 0, y = 0, z = 0;              // voxels
    int32_t dst_x = 0, dst_y = 0, dst_z = 0;  // never read
    uint8_t doing_type = 0;                   // a DOING_ value
    uint8_t dir = 0;                          // yaw in 256 steps
    uint8_t force_pos = 0;                    // 1 while the logic forces the position, 2 when it lets go
    uint8_t set_pos_flag = 0;                 // 1 move there, 2 and 3 be there at once
    uint8_t stand_on_water = 0;
    uint8_t last_doing_type = 0;
    uint8_t doing_skill_flag = 0;
    uint8_t doing_ctrl_run_attack_skill_flag = 0;
    uint8_t param1 = 0, param2 = 0;
    uint8_t y_dir = 0;         // of a skill, in 256 steps
    bool initialized = false;  // of the copy only

    float yaw() const { return dir * DEGREES_PER_STEP; }
    bool ToWorld(Vector3& position) const;  // false while no voxel space is entered; it converts all the same

    // Both throw for a copy that has never been filled.
    Vector3 GetPosition() const;
    Vector4 GetPositionAndRot() const;  // w is the yaw
};
static_assert(sizeof(ActorRenderData) == 36);

}

#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/object.h"

#include <vector>

namespace Draxen::AnimationInstancing
{

/// Any other code holds the clip at its ends.
enum class BakeWrapMode : int { Default = 0, Once = 1, Loop = 2, PingPong = 4, ClampForever = 8 };

struct AnimationBakeClipInfo {
    std::string animationName;
    int32_t animationNameHash = 0;
    int animationIndex = 0;  // its first frame in the bone textures
    int textureIndex = 0, totalFrame = 0, fps = 0;
    bool rootMotion = false;
    BakeWrapMode wrapMode = BakeWrapMode::Default;
    std::vector<Vector3> velocity, angularVelocity;  // by frame, with root motion
};

/// The content of a bake file: skeletal clips that the instancing shader plays from bone textures.
struct AnimationBake {
    std::vector<AnimationBakeClipInfo> listAniInfo;
    std::vector<std::string> extraBone;
    std::vector<Matrix4> extraBindPose;
    std::vector<Ref<Texture2D>> boneTexture;  // the caller's to destroy
    int blockWidth = 0, blockHeight = 0;
};

/// Throws `std::out_of_range` for a broken file, before it has made any texture.
AnimationBake ReadAnimationBake(std::string_view bytes);

}

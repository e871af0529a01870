#pragma once

#include "core/names.h"

namespace Draxen
{

/// Steps on animation clips.
class AnimationClipEx
{
public:
    /// Poses the object, which needs an animator unless the clip is a legacy one.
    static void SampleAnimationEx(const AnimationClip* clip, GameObject* go, float time);
};

}

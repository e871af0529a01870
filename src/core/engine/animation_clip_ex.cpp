/*
 * Poses an object as a clip has it at a given time; a null clip or object is ignored, and a
 * non-legacy clip without an Animator is reported instead of sampled.
 */
#include "core/engine/animation_clip_ex.h"

#include "core/game_log.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/scene/game_object.h"

namespace Draxen
{

void AnimationClipEx::SampleAnimationEx(const AnimationClip* clip, GameObject* go, float time)
{
    if (!clip || !go) return;
    if (clip->legacy || go->GetComponent<Animator>())
        clip->Sample(*go, time);
    else
        GameLog::DevError("动画片 {0} 不是legacy格式，且物体 {1} 没有挂Animator脚本.\n请相关程序确认是否资源问题", clip->name,
                          go->name);
}

}

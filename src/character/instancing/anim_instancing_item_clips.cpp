/*
 * Runs the baked-clip clock of one placed object and copies it into the shared instancing arrays.
 * Requests by name are hashed to a clip's place, and CrossFade builds on PlayAnimation, which
 * swaps the clip and restarts the clock. AdvanceClip moves the clock by the elapsed time, and
 * WriteInstance claims one slot per render entry and stores matrix, frames and blend weight there
 * for the draw.
 */
#include "character/instancing/anim_instancing_item.h"
#include "core/game_log.h"
#include "host/animation/name_hash.h"
#include "host/device/log.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/random.h"
#include "host/scene/transform.h"

namespace Draxen::AnimationInstancing
{

int AnimInstancingItem::FindAnimationInfo(int32_t nameHash) const
{
    for (int clip = 0; clip < GetAnimationCount(); ++clip) {
        if (Clip(clip).animationNameHash == nameHash) return clip;
    }
    return -1;
}

void AnimInstancingItem::PlayAnimation(std::string_view name)
{
    PlayAnimation(FindAnimationInfo(NameHash(name)));
}

void AnimInstancingItem::CrossFade(std::string_view name, float duration)
{
    CrossFade(FindAnimationInfo(NameHash(name)), duration);
}

void AnimInstancingItem::PlayAnimation(int clip)
{
    GPUSkinData& clock = gpuSkinData;
    // Asking again for the running clip changes nothing, so it does not jump; a paused item gets
    // through and starts the clip afresh.
    if (GetAnimationCount() == 0 || (clip == clock.aniIndex && !IsPause())) return;
    clock.isInTransition = false;
    clock.transitionProgress = 1;
    clock.transitionDuration = 0;
    if (clip > GetAnimationCount()) {
        GameLog::DevError("animInstancing动画片ID超出界限");
        return;
    }
    if (clip < 0 || clip == GetAnimationCount()) {
        Log::Write(LogType::Warning, "The requested animation index is out of the count.");
        return;
    }
    clock.preAniIndex = std::exchange(clock.aniIndex, clip);
    // The outgoing clip stays frozen at its nearest whole frame, 7.6 becoming 8, since AdvanceClip
    // moves only curFrame.
    clock.preAniFrame = std::trunc(clock.curFrame + 0.5f);
    // Items with scene data start at a random frame, which keeps a crowd from moving in step.
    clock.curFrame = curSceneData ? static_cast<float>(Random::Range(0, Clip(clip).totalFrame)) : 0;
    clock.aniTextureIndex = Clip(clip).textureIndex;
    clock.wrapMode = Clip(clip).wrapMode;
    speedParameter = curSceneData ? curSceneData->playSpeed : 1;
}

void AnimInstancingItem::CrossFade(int clip, float duration)
{
    if (GetAnimationCount() == 0) return;
    PlayAnimation(clip);
    if (duration > 0) {
        gpuSkinData.transitionTimer = 0;
        gpuSkinData.isInTransition = true;
    }
    // Must follow PlayAnimation, which marks the blend as finished. At weight 0 the outgoing clip
    // still shows in full; without a duration the change is a hard cut.
    gpuSkinData.transitionProgress = duration > 0 ? 0 : 1;
    gpuSkinData.transitionDuration = duration;
}

void AnimInstancingItem::Stop()
{
    gpuSkinData.aniIndex = gpuSkinData.preAniIndex = -1;
    gpuSkinData.curFrame = 0;
}

void AnimInstancingItem::SetGPUSKinData(const GPUSkinData& data)
{
    if (std::max(data.aniIndex, data.preAniIndex) < GetAnimationCount()) gpuSkinData = data;
}

void AnimInstancingItem::AdvanceClip(float deltaTime)
{
    GPUSkinData& clock = gpuSkinData;
    if (clock.isInTransition) {
        clock.transitionTimer += deltaTime;
        clock.transitionProgress =
            clock.transitionDuration > 0 ? std::min(clock.transitionTimer / clock.transitionDuration, 1.0f) : 1;
        if (clock.transitionProgress >= 1) {
            clock.isInTransition = false;
            clock.preAniIndex = -1;
            clock.preAniFrame = -1;
        }
    }
    // The place is -1 until a clip is chosen and after Stop; clip 0 then stands in, so the bake
    // must hold at least one clip.
    clock.aniIndex = std::max(clock.aniIndex, 0);
    const AnimationBakeClipInfo& clip = Clip(clock.aniIndex);
    const auto last = static_cast<float>(std::max(clip.totalFrame - 1, 0));
    float frame = clock.curFrame + speedParameter * deltaTime * static_cast<float>(clip.fps);
    // With 30 frames the last is 29: Loop turns 29.5 into 0.5, PingPong into 28.5 with the speed
    // made negative. Other modes rely on the clamp below to hold the end frame.
    if (const bool isBefore = frame < 0; isBefore || frame > last) {
        switch (clock.wrapMode) {
            case BakeWrapMode::Default:
            case BakeWrapMode::Once: Pause(); break;
            case BakeWrapMode::Loop: frame += isBefore ? last : -last; break;
            case BakeWrapMode::PingPong:
                speedParameter = isBefore ? std::abs(speedParameter) : -std::abs(speedParameter);
                frame = isBefore ? -frame : 2 * last - frame;
                break;
            default: break;
        }
    }
    clock.curFrame = Mathx::Clamp(frame, 0, last);
}

void AnimInstancingItem::WriteInstance(const RenderEntry& entry)
{
    const auto texture = static_cast<size_t>(std::max(GetAniTextureIndex(), 0));
    if (texture >= entry.block->packageList.size()) return;
    InstancingPackage& package = entry.block->packageList[texture];
    // Counts even when the slot lies past the arrays: the 101st of 100 writes nothing, and Draw
    // skips the batch because its count is too high.
    const size_t slot = package.instancingCount++;
    if (slot >= package.worldMatrix.size()) return;

    package.worldMatrix[slot] = entry.worldTransform->localToWorld();
    if (!package.frameIndex.empty() && GetAnimationCount() > 0) {
        GPUSkinData& clock = gpuSkinData;
        // Frames are sent counted from the start of the bone texture: frame 12.5 of a clip that
        // starts at 90 is 102.5.
        const auto startOf = [&](int clip) { return static_cast<float>(Clip(clip).animationIndex); };
        clock.aniIndex = std::max(clock.aniIndex, 0);
        package.frameIndex[slot] = clock.curFrame + startOf(clock.aniIndex);
        package.preFrameIndex[slot] = clock.preAniIndex < 0 ? -1 : clock.preAniFrame + startOf(clock.preAniIndex);
        package.transitionProgress[slot] = clock.transitionProgress;
    }
    if (!package.lightmapOffset.empty() && entry.renderer) {
        const bool isLit = entry.renderer->lightmapIndex >= 0 || entry.renderer.As<SkinnedMeshRenderer>();
        package.lightmapOffset[slot] = isLit ? entry.renderer->lightmapScaleOffset : Vector4();
        package.lightmapColorDir[slot] = isLit ? entry.renderer->lightmapColorDir : Vector4();
    }
}

}

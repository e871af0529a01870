/*
 * Applies a physique's bone scales and root height to a skeleton and keeps them there while
 * animation plays. Init looks up the physique's entry, collects the bones and remembers where the
 * root stood; LateUpdate then writes the scales each frame and lifts the root again when something
 * has moved it. DestroyComp undoes both. The asset with the entries is shared by all components
 * through one static reference.
 */
#include "character/physique/skeleton_scale_comp.h"

#include "character/physique/skeleton_scale_data.h"
#include "core/math_util.h"
#include "host/scene/transform.h"
#include "render/shared_assets.h"

#include <algorithm>

namespace Draxen::Game
{

static Ref<SkeletonScaleData> scaleData;

static const SkeletonScaleData::PhysiqueScaleData* FindEntry(int physiqueId)
{
    if (!SharedAssets::LoadOnce(scaleData, "Adapter/Prefabs/Character/SkeletonScaleData.asset")) return nullptr;
    const auto found = std::ranges::find(scaleData->scaleDatas, physiqueId, &SkeletonScaleData::PhysiqueScaleData::physiqueId);
    return found == scaleData->scaleDatas.end() ? nullptr : &*found;
}

bool SkeletonScaleComp::CanInitScale(int physiqueId, Transform* rootBone, Transform* skeletonRoot)
{
    // FindEntry must run before enableScale is read, because it is what loads scaleData.
    return rootBone && skeletonRoot && FindEntry(physiqueId) && scaleData->enableScale;
}

void SkeletonScaleComp::Init(int physiqueId, Transform* rootBone, Transform* skeletonRoot)
{
    const SkeletonScaleData::PhysiqueScaleData* entry = FindEntry(physiqueId);
    rootOffsetEnable = rootScaleEnable = scaleData && scaleData->enableScale;
    if (entry) Init(rootBone, skeletonRoot, entry->rootYOffset, entry->scaleBone, entry->scaleValue);
}

/// A name without a bone or without a scale is skipped.
void SkeletonScaleComp::Init(Transform* rootBone, Transform* skeletonRoot, float offset, std::span<const std::string> scaleBones,
                             std::span<const Vector3> scaleValue)
{
    if (!rootBone || !skeletonRoot) return;
    // The shorter list sets the limit: three names with two scales give two bones at most.
    for (size_t i = 0; i < std::min(scaleBones.size(), scaleValue.size()); ++i) {
        if (const Ref<Transform> bone = skeletonRoot->Indexed(scaleBones[i])) bones.push_back({bone, scaleValue[i]});
    }
    root = rootBone;
    rootYOffset = offset;
    // Must be read before UpdateRootBoneOffset moves the root, since both the reset and the offset
    // check measure from it.
    originRootLocalPos = rootBone->localPosition();
    UpdateRootBoneOffset();
}

void SkeletonScaleComp::DestroyComp()
{
    // Bones return to a scale of one, not to whatever scale they had before Init.
    WriteScales(false);
    ResetRootOffset();
}

void SkeletonScaleComp::LateUpdate()
{
    if (!rootScaleEnable) return;
    // Scales are written unconditionally, while the root is touched only if its position or the
    // offset differs from the last write.
    WriteScales(true);
    if (root && (root->localPosition() != previousRootLocalPos || previousRootOffset != rootYOffset)) UpdateRootBoneOffset();
}

void SkeletonScaleComp::WriteScales(bool scaled) const
{
    for (const auto& [bone, scale] : bones) {
        if (bone) bone->SetLocalScale(scaled ? scale : Vector3::One);
    }
}

void SkeletonScaleComp::SetBoneScaleEnable(bool enable)
{
    if (std::exchange(rootScaleEnable, enable) != enable) WriteScales(enable);
}

void SkeletonScaleComp::SetBoneScale(std::string_view boneName, Vector3 scaleValue)
{
    const auto found =
        std::ranges::find_if(bones, [&](const ScaledBone& scaled) { return scaled.bone && scaled.bone->NameContains(boneName); });
    if (found != bones.end()) found->scale = scaleValue;
}

void SkeletonScaleComp::SetRootOffsetEnable(bool enable)
{
    if (std::exchange(rootOffsetEnable, enable) == enable) return;
    if (enable)
        UpdateRootBoneOffset();
    else
        ResetRootOffset();
}

/// A timeline that ends leaves the root with its offset.
void SkeletonScaleComp::UpdateRootBoneOffset()
{
    if (!rootOffsetEnable || !root) return;
    previousRootLocalPos = root->localPosition();
    const float above = previousRootLocalPos.y - originRootLocalPos.y;
    // Keeps the offset from being added twice. With an origin at 1.0 and an offset of 0.1, a root
    // at 1.0 goes to 1.1, but one already at 1.1 stays. If animation puts it at 1.3, it goes to
    // 1.4.
    if (!Utility::MathUtil::Approximately(above, rootYOffset)) previousRootLocalPos.y += rootYOffset;
    root->SetLocalPosition(previousRootLocalPos);
    previousRootOffset = rootYOffset;
}

void SkeletonScaleComp::ResetRootOffset()
{
    if (root) root->SetLocalPosition(originRootLocalPos);
}

}

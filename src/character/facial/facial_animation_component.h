#pragma once

#include "character/facial/facial_animation_player.h"
#include "host/object/event.h"
#include "host/render/skinned_mesh_renderer.h"

namespace Draxen::FacialAnimation
{

enum class MaskType : int { All, Eye, Mouth };

/// Shows facial animations on one face.
class FacialAnimationComponent : public Shared
{
public:
    // TODO(character/facial): keep the players, and write what they sample
    FacialAnimationComponent(SkinnedMeshRenderer* face, Transform* leftEye, Transform* rightEye) : targetRender(face) {}
    void AddSkin(SkinnedMeshRenderer* skin) {}
    void SetEyesDefaultRotation(const Quaternion& left, const Quaternion& right) {}
    void SetEyeRotateOffset(Transform* center, Vector3 offset, bool isLeft) {}
    void InitTolvaneEyesDefaultRotation() {}
    void AddChannelScale(int channel, float scale) {}
    Ref<FacialAnimationPlayer> GetPlayer(MaskType mask) { return nullptr; }
    void SetMask(MaskType mask) {}
    void CommonUpdate() {}

    const Ref<SkinnedMeshRenderer> targetRender;
    Event<> OnComplete;
    Event<float> OnFadeout;
};

}

#pragma once

#include "character/facial/facial_animation_player.h"
#include "host/object/event.h"
#include "host/render/skinned_mesh_renderer.h"

#include <array>

namespace Draxen::FacialAnimation
{

enum class MaskType : int { All, Eye, Mouth };

/// Shows facial animations on one face: a clip for all of it, and over that one for the eye area and one for the mouth.
class FacialAnimationComponent : public Shared, public IOutput
{
public:
    static constexpr size_t playerArraySize = 3;
    static constexpr float maxEyeStepAnglePerFrame = 10;
    static inline bool enableEyeballRotatebyOffset = true;

    explicit FacialAnimationComponent(SkinnedMeshRenderer* face, Transform* leftEye = nullptr, Transform* rightEye = nullptr);

    void SetFace(SkinnedMeshRenderer* face, Transform* leftEye, Transform* rightEye);  // what plays goes on there

    /// Made when first asked for; null for a number that is no mask type.
    Ref<FacialAnimationPlayer> GetPlayer(MaskType mask);
    bool IsPlayingAnimation() const;
    bool IsPlayingAnimation(MaskType mask) const;
    void SetMask(MaskType mask);  // limits the writes that are made outside `CommonUpdate`
    void CommonUpdate();

    void AddSkin(SkinnedMeshRenderer* skin);    // it copies the face's shapes that it has by name
    void SetOwnShape(int shape, float weight);  // sculpted or recorded; expressions add to it by what is left of the way
    void AddChannelScale(int channel, float scale) { SetOwnShape(ShapeOfChannel(channel), FullWeight * (1 - scale)); }
    void ClearChannelScale(int channel) { AddChannelScale(channel, 1); }
    void ClearAllChannelScale();  // and shows what is animated, also on another mesh

    void InitTolvaneEyesDefaultRotation();
    void SetEyesDefaultRotation(const Quaternion& left, const Quaternion& right);
    void SetEyeRotateOffset(Transform* center, Vector3 offset, bool isLeft);

    void UpdateBlendShape(int channel, float weight) { FadeinBlendShape(channel, weight, 1); }
    void RotateEyes(const Quaternion& left, const Quaternion& right) override { leftEye.Rotate(left), rightEye.Rotate(right); }
    void RotateEyesAdditively(const Quaternion& left, const Quaternion& right) override;
    void FadeoutBlendShape(int channel, float fraction) override { FadeinBlendShape(channel, 0, fraction); }
    void FadeoutEyes(float fraction) override;
    void FadeinBlendShape(int channel, float weight, float fraction) override;
    void FadeinEyes(const Quaternion& left, const Quaternion& right, float fraction) override;

    Ref<SkinnedMeshRenderer> targetRender;
    bool isInCutscene = false;  // which samples the face by its own time, so that no player counts as playing
    Event<> OnComplete;         // neither the whole face nor the mouth plays any more
    Event<float> OnFadeout;     // with the progress of restoring, up to 1

private:
    static constexpr int ChannelCount = 64;
    static constexpr float FullWeight = 100;

    struct Mask {
        int min, max;
    };
    static constexpr std::array<Mask, playerArraySize> masks{{{0, ChannelCount - 1}, {0, 18}, {19, 50}}};

    struct Eye {
        Ref<Transform> bone;
        Quaternion neutral{-0.43f, 0.48f, 0.56f, 0.52f};  // where fading out leads
        Quaternion rest;                                  // what additive clips start from
        Ref<Transform> offsetCenter;
        Vector3 offset;  // degrees about the centre's up, forward and right axes

        void Rotate(const Quaternion& rotation) const;
        void RotateAdditively(const Quaternion& rotation) const;
        void Fadein(const Quaternion& rotation, float fraction) const;
        void Fadeout(float fraction) const;
    };
    struct Skin {
        Ref<SkinnedMeshRenderer> renderer;
        std::vector<int> shapes;  // for each shape of the face, the skin's shape of that name or -1
    };

    static int ShapeOfChannel(int channel);
    void OnPlayerComplete();
    void ProcessPlayerFadeout();

    std::array<Held<FacialAnimationPlayer>, playerArraySize> players;
    Mask currentMask = masks[0];
    std::array<float, ChannelCount> own{}, animated{};  // by shape, also while the mesh has none
    std::vector<Skin> skins;
    Eye leftEye, rightEye;
};

}

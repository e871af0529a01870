/*
 * Blends the output of up to three facial players, for the whole face, the eye area and the mouth,
 * into blend shape weights and eye bone rotations. CommonUpdate runs the players in slot order,
 * with currentMask set to the channel range of the slot. FadeinBlendShape keeps the animated
 * weight, and SetOwnShape combines it with the face's own weight and writes the result to the face
 * mesh and the added skins. The eye methods turn the bones directly. Ends are reported through
 * OnComplete, progress of restoring through OnFadeout.
 */
#include "character/facial/facial_animation_component.h"

#include "host/scene/transform.h"

#include <algorithm>

namespace Draxen::FacialAnimation
{

static constexpr MaskType MasksThatDecideTheEnd[] = {MaskType::All, MaskType::Mouth};

/// Face meshes have six of the extension shapes before the last three emotion shapes.
int FacialAnimationComponent::ShapeOfChannel(int channel)
{
    // Channels 53 to 55 go to shapes 59 to 61 and channels 56 to 61 to shapes 53 to 58, so no two
    // channels share a shape.
    if (channel >= 53 && channel <= 55) return channel + 6;
    if (channel >= 56 && channel <= 61) return channel - 3;
    return channel;
}

static size_t SlotOf(MaskType mask)
{
    // A negative number wraps to a huge slot, so the callers' one check against the array size
    // catches it too.
    return static_cast<size_t>(mask);
}

FacialAnimationComponent::FacialAnimationComponent(SkinnedMeshRenderer* face, Transform* left, Transform* right)
{
    SetFace(face, left, right);
}

// Players and animated weights are kept, while the eyes return to the built-in neutral rotation
// and lose their offsets.
void FacialAnimationComponent::SetFace(SkinnedMeshRenderer* face, Transform* left, Transform* right)
{
    targetRender = face;
    leftEye = {left};
    rightEye = {right};
    // Skins hold shape indices that were matched against the old face mesh, so they have to be
    // added again.
    skins.clear();
    own = {};
    InitTolvaneEyesDefaultRotation();
}

// ---- Players

Ref<FacialAnimationPlayer> FacialAnimationComponent::GetPlayer(MaskType mask)
{
    if (SlotOf(mask) >= players.size()) return nullptr;
    Held<FacialAnimationPlayer>& player = players[SlotOf(mask)];
    if (!player) {
        player = Make<FacialAnimationPlayer>(this);
        player->OnCompleted.Add(this, &FacialAnimationComponent::OnPlayerComplete);
    }
    return player;
}

bool FacialAnimationComponent::IsPlayingAnimation() const
{
    return std::ranges::any_of(players, [](const auto& player) { return player && player->isPlaying(); });
}

bool FacialAnimationComponent::IsPlayingAnimation(MaskType mask) const
{
    const size_t slot = SlotOf(mask);
    return slot < players.size() && players[slot] && players[slot]->isPlaying();
}

void FacialAnimationComponent::SetMask(MaskType mask)
{
    if (SlotOf(mask) < masks.size()) currentMask = masks[SlotOf(mask)];
}

void FacialAnimationComponent::CommonUpdate()
{
    const Held<FacialAnimationComponent> keptAlive(this);  // a listener may make the owner drop it
    // The whole face goes first, so that the eye and mouth clips overwrite its weights in their
    // ranges. Afterwards currentMask stays that of the last player that exists.
    for (size_t slot = 0; slot < players.size(); ++slot) {
        if (!players[slot]) continue;
        currentMask = masks[slot];
        players[slot]->CommonUpdate();
    }
    ProcessPlayerFadeout();
}

void FacialAnimationComponent::OnPlayerComplete()
{
    if (std::ranges::none_of(MasksThatDecideTheEnd, [this](MaskType mask) { return IsPlayingAnimation(mask); }))
        OnComplete.Raise();
}

void FacialAnimationComponent::ProcessPlayerFadeout()
{
    std::optional<float> progress;
    for (const MaskType mask : MasksThatDecideTheEnd) {
        if (!IsPlayingAnimation(mask)) continue;
        const FacialAnimationPlayer& player = *players[SlotOf(mask)];
        if (!player.isRestoring()) return;
        // The player that has come least far counts: 0.4 and 0.7 give 0.4.
        progress = std::min(progress.value_or(1), player.restoreInterval());
    }
    if (progress) OnFadeout.Raise(*progress);
}

// ---- Blend shapes

void FacialAnimationComponent::AddSkin(SkinnedMeshRenderer* skin)
{
    if (!skin || !skin->sharedMesh || !targetRender || !targetRender->sharedMesh) return;
    std::vector<int> shapes;
    for (const auto& shape : targetRender->sharedMesh->blendShapes)
        shapes.push_back(skin->sharedMesh->FindBlendShape(shape.name));
    // Also removes an earlier entry of the same skin, so that adding it again replaces the
    // indices.
    std::erase_if(skins, [&](const Skin& known) { return !known.renderer || known.renderer.Get() == skin; });
    skins.push_back({skin, std::move(shapes)});
}

void FacialAnimationComponent::SetOwnShape(int shape, float weight)
{
    if (shape < 0 || shape >= ChannelCount) return;
    // Stored before the mesh is checked, so the weight is kept while there is no fitting mesh.
    own[static_cast<size_t>(shape)] = weight;
    const Mesh* mesh = targetRender ? targetRender->mesh() : nullptr;
    if (!mesh || std::ssize(mesh->blendShapes) < BLEND_SHAPE_BASE_COUNT) return;
    // With an own weight of 40 and an animated one of 50 this gives 40 + 50 * 60 / 100 = 70. An
    // own weight of 100 leaves the animation no room.
    weight += animated[static_cast<size_t>(shape)] * (FullWeight - weight) / FullWeight;
    targetRender->SetBlendShapeWeight(shape, weight);
    for (const Skin& skin : skins) {
        if (skin.renderer && shape < std::ssize(skin.shapes))
            skin.renderer->SetBlendShapeWeight(skin.shapes[static_cast<size_t>(shape)], weight);
    }
}

void FacialAnimationComponent::ClearAllChannelScale()
{
    for (int shape = 0; shape < ChannelCount; ++shape) SetOwnShape(shape, 0);
}

void FacialAnimationComponent::FadeinBlendShape(int channel, float weight, float fraction)
{
    // The mask limits channels, not shapes, so it is tested before the mapping. It also keeps the
    // index below within the array.
    if (channel < currentMask.min || channel > currentMask.max) return;
    const int shape = ShapeOfChannel(channel);
    float& shown = animated[static_cast<size_t>(shape)];
    // The blend starts from the weight shown last, so repeated calls add up: from 0 towards 100, a
    // fraction of 0.5 gives 50, then 75.
    shown = fraction < 1 ? Mathx::Lerp(shown, weight, fraction) : weight;
    SetOwnShape(shape, own[static_cast<size_t>(shape)]);
}

// ---- Eyes

void FacialAnimationComponent::InitTolvaneEyesDefaultRotation()
{
    // The pose of this moment becomes the rest pose, so call it before a clip has turned the eyes.
    if (!leftEye.bone || !rightEye.bone) return;
    leftEye.rest = leftEye.bone->localRotation();
    rightEye.rest = rightEye.bone->localRotation();
}

void FacialAnimationComponent::SetEyesDefaultRotation(const Quaternion& left, const Quaternion& right)
{
    leftEye.neutral = leftEye.rest = left;
    rightEye.neutral = rightEye.rest = right;
}

void FacialAnimationComponent::SetEyeRotateOffset(Transform* center, Vector3 offset, bool isLeft)
{
    Eye& eye = isLeft ? leftEye : rightEye;
    // A zero offset is ignored until the eye has had another one; after that it is stored and
    // takes the old offset away.
    if (!center || (offset == Vector3() && !eye.offsetCenter)) return;
    eye.offsetCenter = center;
    eye.offset = offset;
}

void FacialAnimationComponent::RotateEyesAdditively(const Quaternion& left, const Quaternion& right)
{
    leftEye.RotateAdditively(left);
    rightEye.RotateAdditively(right);
}

void FacialAnimationComponent::FadeinEyes(const Quaternion& left, const Quaternion& right, float fraction)
{
    // Eye::Fadein uses its bone unchecked, so both are checked here.
    if (!leftEye.bone || !rightEye.bone) return;
    leftEye.Fadein(left, fraction);
    rightEye.Fadein(right, fraction);
}

void FacialAnimationComponent::FadeoutEyes(float fraction)
{
    leftEye.Fadeout(fraction);
    rightEye.Fadeout(fraction);
}

void FacialAnimationComponent::Eye::Rotate(const Quaternion& rotation) const
{
    if (!bone) return;
    bone->SetLocalRotation(rotation);
    if (!enableEyeballRotatebyOffset || !offsetCenter) return;
    // The offset turns the eye in world space, about up first, then forward, then right.
    bone->SetRotation(Quaternion::AngleAxis(offset.z, offsetCenter->right()) *
                      Quaternion::AngleAxis(offset.y, offsetCenter->forward()) *
                      Quaternion::AngleAxis(offset.x, offsetCenter->up()) * bone->rotation());
}

void FacialAnimationComponent::Eye::RotateAdditively(const Quaternion& rotation) const
{
    if (!bone) return;
    const Quaternion current = bone->localRotation(), target = rest * rotation;
    const float angle = Quaternion::Angle(current, target);
    // A target 40 degrees away is approached by a fraction of 10 / 40 = 0.25 per call; one within
    // 10 degrees is reached at once.
    bone->SetLocalRotation(angle > maxEyeStepAnglePerFrame ? Quaternion::Lerp(current, target, maxEyeStepAnglePerFrame / angle)
                                                           : target);
}

void FacialAnimationComponent::Eye::Fadein(const Quaternion& rotation, float fraction) const
{
    const Quaternion current = bone->localRotation();
    // Sets the full rotation first, so that the blend below leads to a target that includes the
    // offset.
    Rotate(rotation);
    bone->SetLocalRotation(Quaternion::Lerp(current, bone->localRotation(), fraction));
}

void FacialAnimationComponent::Eye::Fadeout(float fraction) const
{
    if (bone) bone->SetLocalRotation(Quaternion::Lerp(bone->localRotation(), neutral, fraction));
}

}

/*
 * Keeps the state of one model's shadow box and blob and tells the model when to cast.
 * isRendererActive records whether they are shown; ActiveShadowReceiver and DisableShadowReceiver
 * act only when it changes, so they can be called on every pass. HaveRootMove remembers the last
 * accepted position, which lets the placing code skip a model that stands still.
 */
#include "render/shadows/shadow_receiver_data.h"

#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "render/property_id.h"
#include "render/shadows/shadow_manager.h"

#include <algorithm>

namespace Draxen::Manager
{

bool ShadowReceiverData::Receiver::IsActive() const
{
    return renderer->gameObject().activeSelf();
}

bool ShadowReceiverData::Receiver::HasValidAssets() const
{
    const Ref<Material> material = renderer->sharedMaterial();
    // The error test looks at the material's name, not the shader's.
    return renderer->mesh() && material && material->shader() && !material->NameContains(ShadowManager::ERROR_SHADER_NAME);
}

void ShadowReceiverData::Receiver::Place(Vector3 position, const Quaternion& rotation, Vector3 scale) const
{
    renderer->transform().SetPositionAndRotation(position, rotation);
    renderer->transform().SetLocalScale(scale);
}

void ShadowReceiverData::Receiver::Destroy()
{
    if (renderer) DestroyLater(&renderer->gameObject());
    // Cleared at once, so the receiver counts as absent even while its object awaits destruction.
    renderer = nullptr;
}

void ShadowReceiverData::UpdateModelValid()
{
    const bool hasRenderer =
        std::ranges::any_of(rendererList, [](const Ref<Renderer>& renderer) { return static_cast<bool>(renderer); });
    // A model without renderers still counts as valid if its radius lies strictly between 0.001
    // and 100.
    isModelValid = hasRenderer || (entityRadius > 0.001f && entityRadius < 100);
}

void ShadowReceiverData::SetShadowCasting(bool value)
{
    shadowCastingChangeCallBack(value && (!box || isRendererActive));
}

void ShadowReceiverData::ShowReceivers(bool show)
{
    isRendererActive = show;
    if (box) box.renderer->gameObject().SetActive(show);
    if (blob) blob.renderer->gameObject().SetActive(show);
}

void ShadowReceiverData::ActiveShadowReceiver()
{
    if (isRendererActive) return;
    // Must come before SetShadowCasting, which reads the flag set here and would otherwise pass on
    // false for a model with a box.
    ShowReceivers(true);
    if (box) SetShadowCasting(true);
}

void ShadowReceiverData::DisableShadowReceiver()
{
    if (!isRendererActive) return;
    ShowReceivers(false);
    SetShadowCasting(false);
}

void ShadowReceiverData::Remove(ShadowReceiverType type)
{
    Receiver& receiver = type == ShadowReceiverType::plane ? blob : box;
    // Otherwise ActiveShadowReceiver would return early and leave a receiver created later hidden.
    if (receiver) isRendererActive = false;
    receiver.Destroy();
    // The exchange makes a repeated removal silent: the callback runs only if the flag was still
    // set.
    if (type == ShadowReceiverType::shadowMap && std::exchange(hasRealTimeShadow, false)) SetShadowCasting(false);
}

void ShadowReceiverData::UpdateShadowStrength()
{
    if (!box) return;
    // Dropping the block brings back the material's own colour; otherwise only the alpha is
    // replaced.
    if (shadowStrength < 0) return box.renderer->SetPropertyBlock(nullptr);
    PropertyValues& block = box.renderer->EditBlock();
    block.SetColor("_MainColor"_id, block.GetColor("_MainColor"_id).WithAlpha(shadowStrength));
}

void ShadowReceiverData::ResetRootMove()
{
    // The squared distance from here overflows to infinity, which is below no finite threshold.
    modelPreviousPosition = Vector3::One * std::numeric_limits<float>::max();
}

bool ShadowReceiverData::HaveRootMove(Vector3 rootPosition, float squaredThreshold)
{
    if ((rootPosition - modelPreviousPosition).SquaredLength() < squaredThreshold) return false;
    // Stored only when the move counts, so slow drift adds up: with a threshold of 0.01, steps of
    // 0.04 return true at the third, 0.12 away.
    modelPreviousPosition = rootPosition;
    return true;
}

}

/*
 * Lets a cloud compete for the one active place in CloudRenderPipeline, fades it in and out, and
 * drifts its textures. OnEnable registers it, and each Update first settles who is active; only
 * the active cloud goes on to its fade and its translations. A fade works on a temporary copy of
 * the material, which stands in cloudMaterial until the fade ends, while origCloudMaterial keeps
 * the real one. Contains answers from a bit array whether a point lies in the cloud's shape.
 */
#include "render/environment/clouds/cloud_controller.h"

#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/render/textures/texture_3d.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "render/environment/clouds/cloud_render_pipeline.h"
#include "render/property_id.h"
#include "weather/weather_profile.h"
#include "weather/weather_system.h"

namespace Draxen
{

using Weather::WeatherContext;
using Weather::WeatherSystem;

void CloudController::OnEnable()
{
    if (!renderer) renderer = gameObject().GetComponent<Renderer>();
    if (!renderer) return;
    isRegistered = true;
    // Kept because a fade replaces cloudMaterial, and EndFade needs the real one to put back.
    origCloudMaterial = cloudMaterial;
    CloudRenderPipeline::RegisterController(*this, false);
}

void CloudController::OnDisable()
{
    // Without a renderer OnEnable never registered, and then there is nothing to undo.
    if (!std::exchange(isRegistered, false)) return;
    CloudRenderPipeline::UnregisterController(*this);
    ClearTempMaterial();
}

bool CloudController::isShown() const
{
    return renderer && renderer->enabled();
}

void CloudController::Show(bool shown)
{
    if (renderer) renderer->SetEnabled(shown);
}

bool CloudController::isActive() const
{
    return CloudRenderPipeline::activeController().Get() == this;
}

bool CloudController::isProfileMatched() const
{
    // Before the weather system is ready, or without a profile, no area matches and such a cloud
    // stays unwanted.
    if (!WeatherSystem::ready()) return false;
    const auto& profile = WeatherSystem::instance().currentProfile;
    return profile && profile->NameContains(activateArea);
}

bool CloudController::IsWanted() const
{
    switch (activateMode) {
        case ActivateMode::Always: return true;
        // Day and Night split at 0.5 with no gap or overlap: exactly 0.5 counts as night.
        case ActivateMode::Day: return WeatherContext::nightLightmap < 0.5f;
        case ActivateMode::Night: return WeatherContext::nightLightmap >= 0.5f;
        case ActivateMode::Area: return isProfileMatched();
    }
    return false;
}

// A cloud on show that is no longer wanted fades out or stops at once. A wanted one that is not
// active or not shown asks for the place, and fades in only if it is visible after that.
void CloudController::RefreshActivation()
{
    if (isActive() && isShown()) {
        if (!IsWanted()) fades() ? StartFade(Fade::Off) : CloudRenderPipeline::DeactiveController(*this);
    } else if (IsWanted()) {
        CloudRenderPipeline::ActivateController(*this);
        if (fades() && isShown()) StartFade(Fade::On);
    } else if (fadeTimer > 0) {
        ClearTempMaterial();  // another has taken its place: it will fade in from nothing
    }
    if (!isShown()) CloudRenderPipeline::OnHidden();
}

void CloudController::Update()
{
    if (!isRegistered || !renderer) return;
    CloudRenderPipeline::Ensure();
    RefreshActivation();
    if (!isActive()) return;
    for (const Ref<Material>& material : {cloudMaterial, renderer->sharedMaterial()}) {
        if (material) material->SetFloat("_EmptyDepthTexture"_id, isUIAvatar);
    }
    if (fade != Fade::None) UpdateFade();
    UpdateTranslations();
}

void CloudController::StartFade(Fade direction)
{
    fade = direction;
    // An unwanted cloud gets here in every frame of its fade-out, so a copy that exists is kept. A
    // fade that turns round also goes on with the same copy and timer.
    if (tempCloudMaterial || !origCloudMaterial) return;
    cloudMaterial = tempCloudMaterial = New<Material>(*origCloudMaterial);
    tempCloudMaterial->name = origCloudMaterial->name + " (Clone)";
}

void CloudController::UpdateFade()
{
    if (tempCloudMaterial && origCloudMaterial) {
        const float progress = fadeTimer / fadeTime;
        // The cube makes the cloud thin for longer: halfway through, the density is an eighth of
        // the full one. It is read from the original, since the copy's own value has already been
        // scaled.
        tempCloudMaterial->SetFloat("_Density"_id, progress * progress * progress * origCloudMaterial->GetFloat("_Density"_id));
    }
    // Moves after the density is set, so a fade-in from nothing shows its first frame at density
    // 0.
    fadeTimer += fade == Fade::On ? Time::deltaTime : -Time::deltaTime;
    if (fadeTimer < 0) {
        CloudRenderPipeline::DeactiveController(*this);
    } else if (fade == Fade::On && fadeTimer > fadeTime) {
        // Drops the overshoot, so that a later fade-out starts from exactly full density.
        fadeTimer = fadeTime;
        EndFade();
    }
}

void CloudController::EndFade()
{
    fade = Fade::None;
    // The original goes back before the copy is destroyed, so cloudMaterial never refers to a
    // destroyed one. Clearing the pointer lets the next fade make a new copy.
    cloudMaterial = origCloudMaterial;
    DestroyNow(std::exchange(tempCloudMaterial, nullptr).Get());
}

void CloudController::ClearTempMaterial()
{
    fadeTimer = 0;
    EndFade();
}

void CloudController::UpdateTranslations()
{
    // Added to a point, this measures from the lower corner of the box. With a size of 100 at
    // position 10 it is 40, and the corner at -40 comes to 0.
    const Vector3 toCorner = transform().worldScale() / 2 - transform().position();
    // Speeds are per thirtieth of a second, which makes the drift independent of the frame rate.
    const float steps = Time::deltaTime * 30;
    if (syncTransform) {
        shapeTranslationSpeed = Vector3::Zero;
        shapeTranslation = toCorner;
    }
    shapeTranslation += shapeTranslationSpeed * steps;
    // The height stays tied to the box, whatever the vertical speed; shapes drift only sideways.
    shapeTranslation.y = toCorner.y;
    detailTranslation += detailTranslationSpeed * steps;
    detailSecondaryTranslation += detailSecondaryTranslationSpeed * steps;
    detailTertiaryTranslation += detailTertiaryTranslationSpeed * steps;
}

bool CloudController::Contains(Vector3 point) const
{
    if (volumeBitArray.empty() || !cloudMaterial) return false;
    const Ref<Texture3D> shape = cloudMaterial->GetTexture("_ShapeTex"_id).As<Texture3D>();
    if (!shape) return false;

    // The shape repeats sideways, and its slices lie one above the other.
    const Vector3 at = Vector3::Scale(point + shapeTranslation, cloudMaterial->GetVector("_ShapeScale"_id).XYZ());
    const auto texel = [](float part, int side) { return int64_t{Mathx::ToInt(part * static_cast<float>(side))}; };
    // Taking off the floor wraps the position: 1.25 becomes 0.25, and -0.25 becomes 0.75. The
    // texture's rows run along z, and its slices along y.
    const int64_t column = texel(at.x - std::floor(at.x), shape->width()), row = texel(at.z - std::floor(at.z), shape->height());
    // In a texture of 128 by 128, column 32, row 2 and slice 1 give bit 32 + 128 * (2 + 128) =
    // 16672, which is bit 0 of byte 2084.
    const int64_t bit = column + shape->width() * (row + shape->height() * texel(Mathx::Clamp01(at.y), shape->depth()));
    // The range check matters at the top: a height of 1 gives a slice one past the last.
    return bit >= 0 && bit / 8 < std::ssize(volumeBitArray) && (volumeBitArray[bit / 8] >> bit % 8 & 1);
}

// The state of the fade is not saved, nor is the temporary material.
void CloudController::Describe(TypeBuilder<CloudController>& t)
{
    t.Name("CloudController").Base<Component>();
    t.Saved("isDescMode", &CloudController::isDescMode);
    t.Saved("activateMode", &CloudController::activateMode);
    t.Saved("activateArea", &CloudController::activateArea);
    t.Saved("fadeTime", &CloudController::fadeTime);
    t.Saved("cloudMaterial", &CloudController::cloudMaterial);
    t.Saved("renderer", &CloudController::renderer);
    t.Saved("isUIAvatar", &CloudController::isUIAvatar);
    t.Saved("syncTransform", &CloudController::syncTransform);
    t.Saved("shapeTranslation", &CloudController::shapeTranslation);
    t.Saved("shapeTranslationSpeed", &CloudController::shapeTranslationSpeed);
    t.Saved("detailTranslation", &CloudController::detailTranslation);
    t.Saved("detailTranslationSpeed", &CloudController::detailTranslationSpeed);
    t.Saved("detailSecondaryTranslation", &CloudController::detailSecondaryTranslation);
    t.Saved("detailSecondaryTranslationSpeed", &CloudController::detailSecondaryTranslationSpeed);
    t.Saved("detailTertiaryTranslation", &CloudController::detailTertiaryTranslation);
    t.Saved("detailTertiaryTranslationSpeed", &CloudController::detailTertiaryTranslationSpeed);
    t.Saved("volumeBitArray", &CloudController::volumeBitArray);
}

static const Registered<CloudController> registered;

}

/*
 * Lights up one part of a face, or the whole of it, through parameters of the face's own material,
 * and names the collider under a point. Start notes the centre of each part, SetFaceMaterial binds
 * the material, and SelectPart or ShowAllParts choose a band of mask values and an animation.
 * Update then advances that animation in ticks through Sample, which writes the values to the
 * material. The state in playing says whether there is anything to advance.
 */
#include "character/face/picking/facial_touch.h"

#include "camera/camera_manager.h"
#include "camera/screen_places.h"
#include "character/appearance/character_shader_util.h"
#include "character/face/picking/touch_shader_ids.h"
#include "core/text.h"
#include "host/object/describe.h"
#include "host/physics/collision_scene.h"
#include "host/physics/mesh_collider.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/textures/texture.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"

#include <algorithm>

namespace Draxen::Game
{

namespace TouchIds = Face::TouchIds;

void FacialTouch::Start()
{
    std::vector<Ref<MeshCollider>> colliders;
    gameObject().Collect(colliders);
    for (const Ref<MeshCollider>& collider : colliders) {
        if (!collider->mesh()) continue;
        const Vector3 center = collider->transform().TransformPoint(collider->mesh()->bounds.center);
        // "7#nose" has one mark and is stored as "7#nose#r", the form SelectPart asks for;
        // "7#nose#l" is stored as it is.
        const bool hasSide = std::ranges::count(collider->name(), '#') >= 2;
        // Kept in this object's space, so that Sample can find the centre again after the object
        // has moved.
        centerDict.emplace(collider->name() + (hasSide ? "" : "#r"), transform().InverseTransformPoint(center));
    }
}

void FacialTouch::OnEnable()
{
    if (material) SetTextures(touchMask.Get(), touchPart.Get(), touchFlow.Get());
}

void FacialTouch::OnDisable()
{
    if (!material) return;
    material->DisableKeyword(FACIAL_TOUCH_MASK_KEY);
    SetTextures(nullptr, nullptr, nullptr);
}

void FacialTouch::SetFaceMaterial(Material* faceMaterial)
{
    // Has to run while `material` still refers to the former one, because OnDisable cleans up
    // whatever it refers to.
    if (material != faceMaterial) OnDisable();  // the former face stops glowing
    material = faceMaterial;
    if (enabled()) OnEnable();
}

void FacialTouch::SetTextures(Texture* mask, Texture* part, Texture* flow)
{
    material->SetTexture(TouchIds::Mask, mask);
    material->SetTexture(TouchIds::Part, part);
    material->SetTexture(TouchIds::Flow, flow);
}

std::optional<std::string> FacialTouch::RayCast(Vector2 screenPos)
{
    // The world's camera is looked up on the first cast and then kept in the field.
    if (!castCamera) castCamera = Manager::CameraManager::worldCamera();
    RayHit hit;
    if (!castCamera ||
        !CollisionScene::CastRay(ScreenPlaces::RayThrough(*castCamera, screenPos), hit, Mathx::Infinity, castLayer.value))
        return std::nullopt;
    return hit.collider->name();
}

void FacialTouch::SelectPart(int maskId, std::string_view key, bool rightFace)
{
    if (!material) return;
    if (maskId == 0) {
        material->DisableKeyword(FACIAL_TOUCH_MASK_KEY);
        playing = Playing::Nothing;
        return;
    }
    const auto center = centerDict.find(Format("{0}#{1}#{2}", maskId, key, rightFace ? "r" : "l"));
    // Without a matching collider the former centre stays in use.
    if (center != centerDict.end()) touchCenter = center->second;
    flowPlayAmount = 0;
    if (maskId == AllParts) return Highlight(0, 1, Playing::Loop);
    // Part 3 covers the band from 3/32 = 0.09375 to 4/32 = 0.125.
    const float band = static_cast<float>(maskId) * FACIAL_TOUCH_STEP;
    Highlight(band, band + FACIAL_TOUCH_STEP, Playing::Loop);
}

void FacialTouch::ShowAllParts()
{
    if (material) Highlight(0, 1, Playing::Start);
}

void FacialTouch::Highlight(float from, float to, Playing animation)
{
    material->EnableKeyword(FACIAL_TOUCH_MASK_KEY);
    const Vector4 own = material->GetVector(TouchIds::Params);
    // Only the band in x and y is replaced; z is the strength that Sample animates.
    material->SetVector(TouchIds::Params, {from, to, own.z, own.w});
    playing = animation;
    playingAmount = 0;
    // Writes the first value at once instead of leaving the old strength until the next tick.
    Sample(0);
}

void FacialTouch::Update()
{
    tickPassed += Time::deltaTime;
    // The whole time since the last tick is passed on, so the speed doesn't depend on the frame
    // rate: two frames of 0.02 seconds give one tick of 0.04.
    if (tickPassed >= tickInterval) Sample(std::exchange(tickPassed, 0));
}

void FacialTouch::Sample(float seconds)
{
    if (!material || playing == Playing::Nothing) return;
    playingAmount += playingSpeed * seconds;
    if (playing == Playing::Start) {
        // The end is held at 1, so the curve is last read at its final point, and the highlight is
        // switched off for good.
        if (playingAmount > 1) {
            playingAmount = 1;
            playing = Playing::Nothing;
            material->DisableKeyword(FACIAL_TOUCH_MASK_KEY);
        }
        return SetChannel(*material, TouchIds::Params, &Vector4::z, startCurve.Evaluate(playingAmount));
    }

    // Wraps round, so 1.1 goes on at 0.1. The flow has a counter of its own because it runs at
    // another speed.
    playingAmount = Mathx::Repeat(playingAmount, 1);
    flowPlayAmount = Mathx::Repeat(flowPlayAmount + flowPlayingSpeed * seconds, 1);
    SetChannel(*material, TouchIds::Params, &Vector4::z, loopCurve.Evaluate(playingAmount));
    SetChannel(*material, TouchIds::FlowParams, &Vector4::x, flowCurve.Evaluate(flowPlayAmount));
    // Worked out on every tick, because the shader gets a place in the world and the face may have
    // moved.
    const Vector3 center = transform().TransformPoint(touchCenter);
    material->SetVector(TouchIds::Position, {center.x, center.y, center.z, 0});
}

void FacialTouch::Describe(TypeBuilder<FacialTouch>& t)
{
    t.Name("Draxen.Game.FacialTouch").Base<DZ::Core::DZBehaviour>();
    t.Saved("touchMask", &FacialTouch::touchMask);
    t.Saved("touchPart", &FacialTouch::touchPart);
    t.Saved("touchFlow", &FacialTouch::touchFlow);
    t.Saved("startCurve", &FacialTouch::startCurve);
    t.Saved("loopCurve", &FacialTouch::loopCurve);
    t.Saved("flowCurve", &FacialTouch::flowCurve);
    t.Saved("playingSpeed", &FacialTouch::playingSpeed);
    t.Saved("flowPlayingSpeed", &FacialTouch::flowPlayingSpeed);
    t.Saved("castCamera", &FacialTouch::castCamera);
    t.Saved("castLayer", &FacialTouch::castLayer);
    t.Method("SetFaceMaterial", &FacialTouch::SetFaceMaterial);
    t.Method("RayCast", &FacialTouch::RayCast);
    t.Method("SelectPart", &FacialTouch::SelectPart);
    t.Method("ShowAllParts", &FacialTouch::ShowAllParts);
}

static const Registered<FacialTouch> registered;

}

/*
 * Turns off the reflection of an ocean's material while the weather camera is inside a box around
 * the object. Start() fetches the material, Update() tests the camera at intervals, and
 * SetInRange() maintains the shared inRange list, from which the state of the reflection follows.
 */
#include "render/environment/ocean/focean_render.h"

#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "render/environment/helpers.h"
#include "render/environment/ocean/ocean_material.h"
#include "render/environment/surroundings.h"

namespace Draxen
{

void FoceanRender::Start()
{
    if (const Ref<Renderer> renderer = gameObject().GetComponent<Renderer>()) oceanMaterial = renderer->sharedMaterial();
}

void FoceanRender::Update()
{
    countTime += Time::deltaTime;
    if (countTime < 0.5f) return;
    countTime = 0;
    // A check without a camera only looks one up, so the box is first tested at the next interval.
    if (theCamera)
        SetInRange(IsStrictlyInside(theCamera->transform().position(),
                                    Bounds::Of(transform().position() + rangeBoxOffset, rangeBoxSize)));
    else
        theCamera = WeatherCamera();
}

void FoceanRender::OnDisable()
{
    // Without this, a component disabled inside its box would stay in the list and keep the
    // reflection off.
    SetInRange(false);
}

void FoceanRender::SetInRange(bool isInRange)
{
    // Erasing first keeps at most one entry per component, however often it reports being in
    // range.
    std::erase(inRange, this);
    if (isInRange) inRange.emplace_back(this);
    const auto shares = [this](const auto& other) { return other->oceanMaterial == oceanMaterial; };
    // If two oceans share a material and the camera is in both boxes, leaving one box keeps the
    // reflection off until the other is left too.
    if (oceanMaterial) FastOcean::SetReflection(*oceanMaterial, std::ranges::none_of(inRange, shares));
}

void FoceanRender::Describe(TypeBuilder<FoceanRender>& t)
{
    t.Name("FoceanRender").Base<Component>();
    t.Saved("rangeBoxSize", &FoceanRender::rangeBoxSize);
    t.Saved("rangeBoxOffset", &FoceanRender::rangeBoxOffset);
}

static const Registered<FoceanRender> registered;

}

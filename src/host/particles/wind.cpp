/*
 * Feeds the shader of a tree with wind, as vectors in the property block of its renderer. Enabled
 * zones queue in a shared list, and the one at its head gives direction and strength to the trees
 * whose `wind` is on; when it is disabled, the next takes over. ComputeWind derives the sway from
 * the time, so no phase is carried from call to call.
 */
#include "host/particles/wind.h"

#include "host/object/describe.h"
#include "host/render/materials/property_block.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/time_phase.h"

#include <numbers>

namespace host
{

Ref<WindZone> WindZone::First()
{
    return blowing.empty() ? nullptr : blowing.front();
}

void WindZone::OnEnable()
{
    blowing.push_back(this);
}

void WindZone::OnDisable()
{
    std::erase(blowing, this);
}

/// No more than a steady sway: the vectors swing one after the other, as far as the zone blows.
void SwayingTree::ComputeWind()
{
    static const PropertyKey direction = "_ST_WindVector", enabled = "_WindEnabled";
    static const PropertyKey swinging[] = {
        "_ST_WindGlobal",           "_ST_WindBranch",      "_ST_WindBranchTwitch", "_ST_WindBranchWhip",  "_ST_WindBranchAnchor",
        "_ST_WindBranchAdherences", "_ST_WindTurbulences", "_ST_WindLeaf1Ripple",  "_ST_WindLeaf1Tumble", "_ST_WindLeaf1Twitch",
        "_ST_WindLeaf2Ripple",      "_ST_WindLeaf2Tumble", "_ST_WindLeaf2Twitch",  "_ST_WindFrondRipple", "_ST_WindAnimation"};
    const Ref<Renderer> renderer = gameObject().GetComponent<Renderer>();
    if (!renderer) return;
    ++evaluations;

    const Ref<WindZone> zone = wind ? WindZone::First() : nullptr;
    // Without a zone the values are still written, with a strength of 0, so that a tree that was
    // swaying comes to rest.
    const float strength = zone ? zone->strength : 0;
    const Vector3 forward = zone ? zone->transform().forward() : Vector3::Forward;
    static PropertyBlock& block = *new PropertyBlock;
    // Reads what the renderer already has, so that its other properties are still there when the
    // whole block is set again below.
    renderer->GetPropertyBlock(block);
    block.SetVector(direction, {forward.x, forward.y, forward.z, strength});
    // 2000 pi is a thousand full turns, so sine and cosine join up without a jump where the phase
    // wraps.
    float phase = TimePhase(1, 2000 * std::numbers::pi);
    for (const PropertyKey& property : swinging) {
        phase += 1;
        block.SetVector(property, {phase, std::sin(phase) * strength, std::cos(phase) * strength, strength});
    }
    block.SetFloat(enabled, strength > 0 ? 1 : 0);
    renderer->SetPropertyBlock(&block);
}

void WindZone::Describe(TypeBuilder<WindZone>& t)
{
    t.Name("Host.WindZone").Base<Component>().RunsWhileEditing();
    t.Saved("strength", &WindZone::strength);
    t.Saved("turbulence", &WindZone::turbulence);
    t.Saved("pulseMagnitude", &WindZone::pulseMagnitude);
    t.Saved("pulseFrequency", &WindZone::pulseFrequency);
}

void WindAsset::Describe(TypeBuilder<WindAsset>& t)
{
    t.Name("Host.WindAsset").Base<Named>();
}

void SwayingTree::Describe(TypeBuilder<SwayingTree>& t)
{
    t.Name("Host.SwayingTree").Base<Component>().RunsWhileEditing();
    t.Saved("wind", &SwayingTree::wind);
}

static const Registered<WindZone, WindAsset, SwayingTree> registered;

}

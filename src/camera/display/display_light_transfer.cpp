/*
 * Keeps one live set of lights and makes it resemble authored groups, which serve as stored
 * targets. Init reads the live set and the groups of each physique; SetPhysicID picks the
 * physique, SetLight picks the target group, and Update moves the live lights a share closer in
 * each call. SetLightImediate copies a group at once but leaves the target alone, so a later
 * Update eases back towards it. Live and authored lights are paired by slot, with the directional
 * light in slot 0. An optional `root` shifts the authored poses, and live eye lights then replace
 * the authored ones.
 */
#include "camera/display/display_light_transfer.h"

#include "camera/camera_math.h"
#include "camera/display/display_easing.h"
#include "camera/display/display_layers.h"
#include "character/face/separable_sss.h"
#include "character/lighting/character_light_controller.h"
#include "core/text.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "render/quality/fast_point_lights.h"

#include <algorithm>

namespace Draxen
{

namespace
{

using Pose = DisplayLightTransfer::Pose;

// Treats the source's world pose as if it were relative to `root`. The full root rotation turns
// the position, but only its yaw is added to the orientation: Euler angles (30, 10, 0) under a yaw
// of 90 become (30, 100, 0).
Pose PoseUnderRoot(const Transform& source, const Pose& root)
{
    if (root.position == Vector3::Zero && root.rotation == Quaternion::Identity) return {source.position(), source.rotation()};
    return {root.position + root.rotation * source.position(),
            Quaternion::Euler(source.eulerAngles() + Vector3{0, root.rotation.EulerAngles().y, 0})};
}

std::vector<Ref<Light>> LightsUnder(const Transform& node)
{
    std::vector<Ref<Light>> lights;
    node.gameObject().Collect(lights, true);
    return lights;
}

void Activate(const Ref<Light>& light, bool active)
{
    if (light) light->gameObject().SetActive(active);
}

}

void DisplayLightTransfer::Init(const Transform& mainLightRoot, bool useInUI)
{
    // If this node is missing, the live slots stay empty, and the methods below skip empty slots.
    if (const Ref<Transform> live = mainLightRoot.Find("curLight")) {
        curLightData = ReadGroup(*live);
        live->gameObject().SetActive(true);
        if (useInUI) {
            // In the interface each light reaches the body layer, but only a directional one
            // reaches the eyes as well.
            for (const Ref<Light>& light : LightsUnder(*live))
                light->cullingMask = DisplayLayers::Body | (light->type == LightType::Directional ? DisplayLayers::Eyes : 0);
        }
    }
    if (const Ref<Transform> liveEyes = mainLightRoot.Find("uiCurEyeLight")) uiCurEyeLights = LightsUnder(*liveEyes);
    for (const Ref<Light>& light : uiCurEyeLights) Activate(light, false);

    for (const Transform* child : mainLightRoot.children()) {
        // Children are told apart by name alone: "3" becomes physique 3, while a name that gives
        // no positive number is skipped.
        if (const int physicID = ParseInt(child->name()).value_or(0); physicID > 0) physiques[physicID] = ReadPhysique(*child);
    }
}

DisplayLightTransfer::Physique DisplayLightTransfer::ReadPhysique(const Transform& node)
{
    Physique physique;
    for (const Transform* child : node.children()) {
        // Authored lights are switched off because they act as data. ReadGroup must still find the
        // lights below a node that is already inactive.
        child->gameObject().SetActive(false);
        if (child->NameContains("Eye"))
            physique.eyeLights.push_back(child->gameObject().GetComponent<Light>());
        else
            physique.groups.push_back(ReadGroup(*child));
    }
    return physique;
}

DisplayLightTransfer::LightData DisplayLightTransfer::ReadGroup(const Transform& node)
{
    LightData group{.name = node.name()};
    SetAllLight(LightsUnder(node), group.lights);
    for (Transform* child : node.children()) {
        if (child->NameContains("SSS")) group.sssLight = child;
    }
    // The marker component takes precedence over a child found by name. Among several children
    // with "SSS" in their name, the last one wins.
    if (const auto marker = node.gameObject().InChildren<Face::CharacterSSSLight>(true)) group.sssLight = &marker->transform();
    return group;
}

// Sorts lights into slots by type and order. Point A, directional D, spot B gives D in slot 0, A
// in 1 and B in 2, if there is room. A second directional light replaces the first, and lights
// beyond the last slot are dropped. Reordering an authored group therefore changes which live
// light copies which.
void DisplayLightTransfer::SetAllLight(std::span<const Ref<Light>> lightArray, Slots& outLightArray)
{
    outLightArray = {};
    size_t next = 1;
    for (const Ref<Light>& light : lightArray) {
        if (light->type == LightType::Directional)
            outLightArray[0] = light;
        else if (next < outLightArray.size())
            outLightArray[next++] = light;
    }
}

const DisplayLightTransfer::Physique& DisplayLightTransfer::PhysiqueOf(int physicID) const
{
    // A static empty entry lets the function return a reference for an unknown id and spares
    // callers a null test.
    static const Physique unknown;
    const auto found = physiques.find(physicID);
    return found != physiques.end() ? found->second : unknown;
}

const DisplayLightTransfer::LightData* DisplayLightTransfer::FindGroup(std::string_view idName) const
{
    const auto found = std::ranges::find(groups(), idName, &LightData::name);
    return found != groups().end() ? &*found : nullptr;
}

bool DisplayLightTransfer::AllowsEyeLight(size_t index) const
{
    // `std::cmp_less` compares by true value whatever the signedness, so a negative limit allows
    // no light. A limit of 2 allows indices 0 and 1.
    return eyeLightEnabled && std::cmp_less(index, allowedEyeLightNum);
}

void DisplayLightTransfer::SetPhysicID(int physicID, bool useInUI)
{
    curPhysicID = physicID;
    for (const auto& [id, physique] : physiques) {
        // Visits the other physiques too, so that the eye lights of the previous one go out. With
        // a root, the authored ones stay dark even for the current physique.
        for (size_t i = 0; i < physique.eyeLights.size(); ++i)
            Activate(physique.eyeLights[i], id == physicID && !useInUI && !root && AllowsEyeLight(i));
    }
    if (root) SetEyeLightImmediate(physicID, root->position, root->rotation, !useInUI, useInUI);  // the live ones stand in
}

void DisplayLightTransfer::SetLight(std::string_view idName)
{
    const LightData* const group = FindGroup(idName);
    if (!group) return;
    // FindGroup returns a pointer into the same array, so the difference is the index. An unknown
    // name returned earlier and kept the old target.
    targetIndex = static_cast<size_t>(group - groups().data());
    ActivateSlotsOf(*group);
}

void DisplayLightTransfer::ActivateSlotsOf(const LightData& group)
{
    for (size_t slot = 0; slot < group.lights.size(); ++slot) {
        const Ref<Light>& live = curLightData.lights[slot];
        const bool isAuthored = static_cast<bool>(group.lights[slot]);
        // Live lights without an authored partner go out. A fast point light without one is left
        // alone, since UpdateFastPointLight decides whether it shines.
        if (live && (isAuthored || live->type != LightType::FastPoint)) Activate(live, isAuthored);
    }
}

bool DisplayLightTransfer::SetLightImediate(std::string_view idName, bool withCharacterLight)
{
    const Pose at = root.value_or(Pose{});
    return SetLightImediate(idName, withCharacterLight, at.position, at.rotation);
}

// Returns false for an unknown name and changes nothing. True means the group was found, even if
// some slots were skipped for lack of a partner.
bool DisplayLightTransfer::SetLightImediate(std::string_view idName, bool withCharacterLight, Vector3 rootPosition,
                                            const Quaternion& rootRotation)
{
    const LightData* const group = FindGroup(idName);
    if (!group) return false;
    SetTransform(curLightData.sssLight.Get(), group->sssLight.Get(), rootPosition, rootRotation);
    ActivateSlotsOf(*group);
    for (size_t slot = 0; slot < group->lights.size(); ++slot) {
        Light *const live = curLightData.lights[slot].Get(), *const authored = group->lights[slot].Get();
        if (!live || !authored) continue;
        SetTransform(&live->transform(), &authored->transform(), rootPosition, rootRotation);
        SetLightData(live, authored);
        if (withCharacterLight) FeedCharacterLight(*live);
    }
    return true;
}

void DisplayLightTransfer::SetRoot(Vector3 position, const Quaternion& rotation, std::string_view idName, bool withCharacterLight)
{
    // Has to be stored first: SetLightImediate takes the pose from it, and SetPhysicID uses it to
    // choose between authored and live eye lights.
    root = {position, rotation};
    SetLightImediate(idName, withCharacterLight);
    SetPhysicID(curPhysicID, false);
}

void DisplayLightTransfer::SetEyeLightImmediate(int physicID, Vector3 relativeRootPosition,
                                                const Quaternion& relativeRootRotation, bool value, bool useInUI)
{
    if (!physiques.contains(physicID)) return;
    const std::vector<Ref<Light>>& eyeLights = PhysiqueOf(physicID).eyeLights;
    size_t used = 0;
    for (size_t i = 0; i < uiCurEyeLights.size(); ++i) {
        Light* const live = uiCurEyeLights[i].Get();
        const Light* const authored = i < eyeLights.size() ? eyeLights[i].Get() : nullptr;
        // The limit counts lights that shine, not positions. With a limit of 2 and no authored
        // light at index 1, the lights at 0 and 2 shine and the one at 3 stays off.
        const bool shines = value && live && authored && AllowsEyeLight(used);
        Activate(live, shines);
        if (!shines) continue;
        ++used;
        SetTransform(&live->transform(), &authored->transform(), relativeRootPosition, relativeRootRotation);
        SetLightData(live, authored);
        if (!useInUI) live->cullingMask = authored->cullingMask;
    }
}

// Turns the authored directional light of the target group, so the live one follows through
// Update. Values are fractions of a full turn, so 0.25 means 90 degrees. Calls add up, because the
// authored transform itself is changed.
void DisplayLightTransfer::SetLightWorldUpRotate(float value, float verticalValue)
{
    if (!CheckIsValid()) return;
    const Ref<Light>& sun = groups()[targetIndex].lights[0];
    if (!sun) return;
    sun->transform().Rotate(Vector3::Right, verticalValue * 360, Space::World);
    sun->transform().Rotate(Vector3::Up, value * 360, Space::World);
}

bool DisplayLightTransfer::Update(bool withCharacterLight)
{
    if (!CheckIsValid()) return false;
    // With a speed of 5 and a frame of 0.02 s, each step covers 0.1 of the remaining way. The
    // clamp keeps a long frame from overshooting.
    const float share = Mathx::Clamp01(Time::unscaledDeltaTime * static_cast<float>(LerpSpeed));
    const LightData& target = groups()[targetIndex];
    ActivateSlotsOf(target);  // another group may have been copied since
    bool moving = LerpTran(curLightData.sssLight.Get(), target.sssLight.Get(), share);
    for (size_t slot = 0; slot < target.lights.size(); ++slot) {
        Light *const live = curLightData.lights[slot].Get(), *const authored = target.lights[slot].Get();
        // Inactive lights are skipped and so cannot keep the result at "moving". The fast point
        // light takes its values from the point light instead of a group.
        if (!live || !authored || !live->gameObject().activeInHierarchy() || live->type == LightType::FastPoint) continue;
        moving |= LerpTran(&live->transform(), &authored->transform(), share);
        moving |= LerpLight(live, authored, share);
        if (withCharacterLight) FeedCharacterLight(*live);
        if (live->type == LightType::Directional) live->useCustomShadowDirection = false;
    }
    // Called after the loop, so the fast light copies the point light's values as eased in this
    // frame.
    UpdateFastPointLight();
    return moving;
}

void DisplayLightTransfer::UpdateFastPointLight() const
{
    const Ref<Light> fastLight = FirstLive(LightType::FastPoint), pointLight = FirstLive(LightType::Point);
    if (!fastLight) return;
    // The fast light needs its flag and a point light that is active and enabled.
    // SetPointLightEnable(false) thus also puts it out at the next update.
    fastLight->SetEnabled(fastPointLightActive && pointLight && pointLight->IsActiveAndEnabled());
    if (!fastLight->enabled()) return;
    fastLight->transform().SetPosition(pointLight->transform().position());
    SetLightData(fastLight.Get(), pointLight.Get());
}

bool DisplayLightTransfer::LerpTran(Transform* a, const Transform* b, float share) const
{
    if (!a || !b) return false;
    const Pose target = PoseUnderRoot(*b, root.value_or(Pose{}));
    a->SetPositionAndRotation(Vector3::Lerp(a->position(), target.position, share),
                              Quaternion::Lerp(a->rotation(), target.rotation, share));
    // Each step covers only a share of the rest, so the target is approached but hardly ever hit
    // exactly. At share 0.1 a gap of 1 takes 66 steps to fall below the tolerance of 0.001;
    // without one, Ease would go on far longer.
    return !DisplayEasing::Reached(a->position(), target.position, share) || !Game::SameRotation(a->rotation(), target.rotation);
}

bool DisplayLightTransfer::LerpLight(Light* a, const Light* b, float share) const
{
    if (!a || !b) return false;
    a->color = Color::Lerp(a->color, b->color, share);
    bool arrived = DisplayEasing::Reached(a->color, b->color, share);
    for (float Light::* const value : {&Light::shadowStrength, &Light::range, &Light::intensity}) {
        a->*value = Mathx::Lerp(a->*value, b->*value, share);
        // These values must come much closer than the colour does, or stop changing as floats,
        // before they count as arrived.
        arrived &= DisplayEasing::Equals(a->*value, b->*value, share);
    }
    return !arrived;
}

void DisplayLightTransfer::FeedCharacterLight(const Light& light) const
{
    if (light.type != LightType::Directional) return;
    const Vector3 direction = light.transform().forward();
    CharacterLightController::instance().SetLightDir(direction);
    // Colour and intensity go over as one product: grey 0.5 at intensity 2 arrives as 1. With
    // `isReadInGameColor` set, just the direction is passed on.
    if (!isReadInGameColor) CharacterLightController::instance().SetLightColor(light.color * light.intensity, direction, 0);
}

void DisplayLightTransfer::SetTransform(Transform* target, const Transform* source, Vector3 rootPosition,
                                        const Quaternion& rootRotation)
{
    if (!target || !source) return;
    const Pose pose = PoseUnderRoot(*source, {rootPosition, rootRotation});
    target->SetPositionAndRotation(pose.position, pose.rotation);
}

// Copies no shadow strength; that value reaches the live light through LerpLight.
void DisplayLightTransfer::SetLightData(Light* target, const Light* source)
{
    if (!target || !source) return;
    target->color = source->color;
    target->intensity = source->intensity;
    target->range = source->range;
}

Ref<Light> DisplayLightTransfer::FirstLive(LightType type) const
{
    const auto found =
        std::ranges::find_if(curLightData.lights, [&](const Ref<Light>& light) { return light && light->type == type; });
    return found != curLightData.lights.end() ? *found : nullptr;
}

template <class F>
void DisplayLightTransfer::ForEachLive(F&& change)
{
    for (const Ref<Light>& light : curLightData.lights) {
        if (light) change(*light);
    }
}

void DisplayLightTransfer::SetActive(bool active)
{
    // Sets the component's enabled state, while ActivateSlotsOf switches the game object. A light
    // shines only if both are on.
    ForEachLive([&](Light& light) { light.SetEnabled(active); });
}

void DisplayLightTransfer::SetPointLightEnable(bool enable)
{
    ForEachLive([&](Light& light) {
        if (light.type == LightType::Point) light.SetEnabled(enable);
    });
}

void DisplayLightTransfer::SetFastPointLightEnable(bool enable)
{
    // The order of the tests matters: enabling without a fast light returns before the flag is
    // stored, so a later attempt still counts as a change. A repeated value returns too, so Switch
    // runs once per change.
    if ((enable && !FirstLive(LightType::FastPoint)) || std::exchange(fastPointLightActive, enable) == enable) return;
    FastPointLights::Switch(FastPointLights::Stage, enable);
    UpdateFastPointLight();
}

void DisplayLightTransfer::SetLightsCullingMask(int mask)
{
    // Replaces the masks that Init set for use in the interface, including the difference between
    // directional and other lights.
    ForEachLive([&](Light& light) { light.cullingMask = mask; });
}

void DisplayLightTransfer::SetShadowBias(float bias)
{
    ForEachLive([&](Light& light) { light.shadowBias = bias; });
}

float DisplayLightTransfer::GetDirLightShadowBias() const
{
    return curLightData.lights[0] ? curLightData.lights[0]->shadowBias : 0;
}

void DisplayLightTransfer::SetDirLightShadowBias(float bias)
{
    if (curLightData.lights[0]) curLightData.lights[0]->shadowBias = bias;
}

void DisplayLightTransfer::SetEyeLightCullingMask(int mask)
{
    for (const auto& [id, physique] : physiques) {
        for (const Ref<Light>& light : physique.eyeLights) {
            if (light) light->cullingMask = mask;
        }
    }
}

void DisplayLightTransfer::SetEyeLightsCullingMask(int mask)
{
    // The authored lights need the mask as well, because SetEyeLightImmediate copies theirs to the
    // live ones outside the interface and would otherwise bring the old mask back.
    SetEyeLightCullingMask(mask);
    for (const Ref<Light>& light : uiCurEyeLights) {
        if (light) light->cullingMask = mask;
    }
}

}

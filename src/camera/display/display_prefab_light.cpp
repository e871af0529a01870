/*
 * Dresses one live set of lights in the authored set of the current body type. `Init` must come
 * first: it sorts the root's children into authored sets, kept by positive number, and the live
 * set, and leaves their lights switched off. `SetPhysicID` only picks the body type;
 * `SetPhysicLight` then copies that set across, light by light. Copying switches game objects on
 * and off, while `SetActive` sets the enabled state of the live lights, so the two are separate
 * switches.
 */
#include "camera/display/display_prefab_light.h"

#include "camera/display/display_layers.h"
#include "camera/display/display_light_transfer.h"
#include "character/lighting/character_light_controller.h"
#include "core/game_log.h"
#include "host/scene/game_object.h"

namespace Draxen
{

// Slots are paired by index, so a fourth live light has no authored partner and goes off at each
// copy.
static constexpr size_t LiveSlots = 4, AuthoredSlots = 3;

/// Switches the live light off where none is authored: it may still be on for another body type.
static void CopyLight(const Ref<Light>& live, const Ref<Light>& authored, const Transform* relativeRoot)
{
    if (!live) return;
    live->gameObject().SetActive(static_cast<bool>(authored));
    if (!authored) return;
    DisplayPrefabLight::SetTransform(&live->transform(), &authored->transform(), relativeRoot);
    DisplayLightTransfer::SetLightData(live.Get(), authored.Get());
}

void DisplayPrefabLight::Init(const Transform& prefabLightRoot, bool useInUI)
{
    prefabLightRoot.gameObject().SetActive(true);
    for (const Transform* child : prefabLightRoot.children()) {
        // A name that gives no number counts as 0, which is no body type, and only then is "cur"
        // looked for. If two children give the same number, the later set replaces the earlier.
        if (const int physicID = ParseInt(child->name()).value_or(0); physicID > 0)
            allLightArrayDic[physicID] = ReadSet(*child, AuthoredSlots);
        else if (child->NameContains("cur"))
            curPrefabLightData = ReadSet(*child, LiveSlots);
    }
}

DisplayPrefabLight::LightData DisplayPrefabLight::ReadSet(const Transform& node, size_t slots)
{
    LightData set;
    for (const Transform* child : node.children()) {
        // This comes before the tests, so a child without a light, or one beyond the slots, is
        // switched off as well.
        child->gameObject().SetActive(false);
        const Ref<Light> light = child->gameObject().GetComponent<Light>();
        if (!light) {
            // The child takes no slot, so the lights after it move up by one.
            if (GameLog::EnableLog(GameLog::LV_WARN))
                GameLog::LogError(Format("A light is missing on {0} of {1}", child->name(), node.root()->name()));
        } else if (child->NameContains("Eye")) {
            // The name is tested before the type, so a directional light with "Eye" in its name
            // becomes the eye light. Of several eye lights or directional lights, the last one is
            // kept.
            light->cullingMask = DisplayLayers::Eyes;
            set.eyelight = light;
        } else if (light->type == LightType::Directional) {
            light->cullingMask = DisplayLayers::Body | DisplayLayers::Eyes;
            set.dirlight = light;
        } else if (set.lights.size() < slots) {
            light->cullingMask = DisplayLayers::Body;
            set.lights.push_back(light);
        }
    }
    return set;
}

const DisplayPrefabLight::LightData* DisplayPrefabLight::Authored(int physicID) const
{
    const auto found = allLightArrayDic.find(physicID);
    return found != allLightArrayDic.end() ? &found->second : nullptr;
}

bool DisplayPrefabLight::SetPhysicLight(bool useInUI, const Transform* relativeRoot)
{
    const LightData* const authored = Authored(curPhysicID);
    // An unknown body type leaves the live lights as they were.
    if (!authored) return false;
    const LightData& live = curPrefabLightData;
    CopyLight(live.dirlight, authored->dirlight, relativeRoot);
    CopyLight(live.eyelight, authored->eyelight, relativeRoot);
    // The live set sets the count: with two authored lights and four live ones, slots 2 and 3 get
    // null and go off.
    for (size_t slot = 0; slot < live.lights.size(); ++slot)
        CopyLight(live.lights[slot], slot < authored->lights.size() ? authored->lights[slot] : nullptr, relativeRoot);
    return true;
}

void DisplayPrefabLight::SetTransform(Transform* target, const Transform* source, const Transform* relativeRoot)
{
    if (!target || !source) return;
    if (relativeRoot)
        target->SetPositionAndRotation(relativeRoot->TransformPoint(source->position()),
                                       relativeRoot->rotation() * source->rotation());
    else
        target->SetPositionAndRotation(source->position(), source->rotation());
}

void DisplayPrefabLight::SetActive(bool value)
{
    if (const Ref<Light>& sun = curPrefabLightData.dirlight) {
        sun->SetEnabled(value);
        // Colour and direction are read at the moment of the call, so call this after
        // `SetPhysicLight` to pass on the new direction.
        CharacterLightController::instance().SetLightColor(sun->color * sun->intensity, sun->transform().forward(), 0);
    }
    if (curPrefabLightData.eyelight) curPrefabLightData.eyelight->SetEnabled(value);
    for (const Ref<Light>& light : curPrefabLightData.lights) {
        if (light) light->SetEnabled(value);
    }
}

void DisplayPrefabLight::SetDirLightShadowBias(float bias)
{
    if (curPrefabLightData.dirlight) curPrefabLightData.dirlight->shadowBias = bias;
}

Ref<Light> DisplayPrefabLight::getPhysicDirlight(int physicID) const
{
    const LightData* const authored = Authored(physicID);
    return authored ? authored->dirlight : nullptr;
}

// Works on the authored lights and leaves the live set alone, so both can be on together. True
// means that the body type is known, even if its set is empty.
bool DisplayPrefabLight::DisplayEditorLight(bool value)
{
    const LightData* const authored = Authored(curPhysicID);
    if (!authored) return false;
    const auto show = [&](const Ref<Light>& light) {
        if (light) light->gameObject().SetActive(value);
    };
    show(authored->dirlight);
    show(authored->eyelight);
    for (const Ref<Light>& light : authored->lights) show(light);
    return true;
}

void DisplayPrefabLight::SetEditorDirLightShadowBias(float bias)
{
    if (const Ref<Light> sun = getPhysicDirlight(curPhysicID)) sun->shadowBias = bias;
}

}

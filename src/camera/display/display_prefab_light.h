#pragma once

#include "core/names.h"
#include "host/render/light.h"

#include <map>

namespace Draxen
{

/// Lights an avatar of the interface with a live set of lights, onto which it copies those authored for the body type. The
/// root's children are named by body type, or have "cur" in their name for the live set; each of theirs carries one light.
class DisplayPrefabLight
{
public:
    void Init(const Transform& prefabLightRoot, bool useInUI);
    void SetPhysicID(int physicID) { curPhysicID = physicID; }
    bool SetPhysicLight(bool useInUI, const Transform* relativeRoot);  // false when the body type has no lights
    void SetActive(bool value);  // either way the directional light feeds the characters' lighting
    Ref<Light> dirlight() const { return curPrefabLightData.dirlight; }
    void SetDirLightShadowBias(float bias);

    // ---- The authored lights themselves, for previews
    Ref<Light> getPhysicDirlight(int physicID) const;
    bool DisplayEditorLight(bool value);
    void SetEditorDirLightShadowBias(float bias);

    /// The source's pose in the world counts as one under `relativeRoot`, when that is given.
    static void SetTransform(Transform* target, const Transform* source, const Transform* relativeRoot);

private:
    struct LightData {
        Ref<Light> dirlight, eyelight;
        std::vector<Ref<Light>> lights;  // the others
    };

    static LightData ReadSet(const Transform& node, size_t slots);
    const LightData* Authored(int physicID) const;

    LightData curPrefabLightData;
    std::map<int, LightData> allLightArrayDic;
    int curPhysicID = 0;
};

}

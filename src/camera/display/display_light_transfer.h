#pragma once

#include "core/names.h"
#include "host/render/light.h"

#include <array>
#include <limits>
#include <map>
#include <optional>

namespace Draxen
{

/// Lights a displayed character with one live set of lights, onto which it copies or eases the authored groups of the body
/// type. The light root has the live set "curLight", the live eye lights "uiCurEyeLight", and a node for each body type,
/// whose children are eye lights ("Eye" in the name) and groups. Unknown body types and names change nothing.
class DisplayLightTransfer
{
public:
    using Slots = std::array<Ref<Light>, 3>;  // the directional light, then two others
    struct Pose {
        Vector3 position;
        Quaternion rotation;
    };

    int LerpSpeed = 2;  // per second

    void Init(const Transform& mainLightRoot, bool useInUI);
    void SetPhysicID(int physicID, bool useInUI);
    bool CheckPhysicIDValid() const { return !groups().empty(); }
    bool CheckIsValid() const { return targetIndex < groups().size(); }

    // ---- Groups. With `withCharacterLight` the directional light also feeds the characters' lighting.
    void SetLight(std::string_view idName);       // `Update` eases there
    bool Update(bool withCharacterLight = true);  // true while anything moves
    bool SetLightImediate(std::string_view idName, bool withCharacterLight);
    bool SetLightImediate(std::string_view idName, bool withCharacterLight, Vector3 rootPosition, const Quaternion& rootRotation);
    void SetRoot(Vector3 position, const Quaternion& rotation, std::string_view idName, bool withCharacterLight);
    void SetLightWorldUpRotate(float value, float verticalValue);  // the target group's directional light, in whole turns
    void SetEnableReadInGAMEColor(bool enable) { isReadInGameColor = enable; }

    // ---- The live set
    Ref<Light> GetMainLight() const { return FirstLive(LightType::Directional); }
    const Slots& liveLights() const { return curLightData.lights; }
    Ref<Transform> sssLight() const { return curLightData.sssLight; }
    void SetActive(bool active);
    void SetPointLightEnable(bool enable);
    void SetFastPointLightEnable(bool enable);
    void SetLightsCullingMask(int mask);
    void SetShadowBias(float bias);
    float GetDirLightShadowBias() const;
    void SetDirLightShadowBias(float bias);

    // ---- Eye lights
    void SetEyeLightImmediate(int physicID, Vector3 relativeRootPosition, const Quaternion& relativeRootRotation, bool value,
                              bool useInUI);
    void SetEyeLightEnabled(bool enabled) { eyeLightEnabled = enabled; }
    void SetAllowedEyeLightNumber(int number) { allowedEyeLightNum = number; }
    void SetEyeLightCullingMask(int mask);   // of the authored ones
    void SetEyeLightsCullingMask(int mask);  // of the live ones too

    // ---- Steps. They do nothing when either side is missing.
    static void SetTransform(Transform* target, const Transform* source, Vector3 rootPosition, const Quaternion& rootRotation);
    static void SetLightData(Light* target, const Light* source);
    static void SetAllLight(std::span<const Ref<Light>> lightArray, Slots& outLightArray);
    bool LerpTran(Transform* a, const Transform* b, float share) const;  // true until it has arrived
    bool LerpLight(Light* a, const Light* b, float share) const;         // likewise

private:
    struct LightData {
        std::string name;
        Slots lights;
        Ref<Transform> sssLight;  // marks the light that shines through the skin
    };
    struct Physique {
        std::vector<LightData> groups;
        std::vector<Ref<Light>> eyeLights;
    };

    static LightData ReadGroup(const Transform& node);
    static Physique ReadPhysique(const Transform& node);
    const Physique& PhysiqueOf(int physicID) const;
    const std::vector<LightData>& groups() const { return PhysiqueOf(curPhysicID).groups; }
    const LightData* FindGroup(std::string_view idName) const;
    Ref<Light> FirstLive(LightType type) const;
    void ActivateSlotsOf(const LightData& group);
    bool AllowsEyeLight(size_t index) const;
    void FeedCharacterLight(const Light& light) const;
    void UpdateFastPointLight() const;
    template <class F>
    void ForEachLive(F&& change);

    LightData curLightData;
    std::vector<Ref<Light>> uiCurEyeLights;
    std::map<int, Physique> physiques;
    int curPhysicID = 0;
    size_t targetIndex = 0;
    std::optional<Pose> root;  // where `SetRoot` has put it; authored poses are relative to it

    bool fastPointLightActive = false;  // the live fast point light copies the live point light
    bool eyeLightEnabled = true;
    int allowedEyeLightNum = std::numeric_limits<int>::max();
    bool isReadInGameColor = false;  // the characters keep the world's light colour, and get only the direction
};

}

#pragma once

#include "core/names.h"
#include "host/object/ref.h"

namespace Draxen
{
class DisplayLightTransfer;
class DisplayPrefabLight;
}

namespace Draxen::GUIs
{

/// What all avatars of the interface share: the root of their stages, three kinds of light and some templates. Each is made
/// at its first use, and again after it has ended.
class AvatarStage
{
public:
    static Transform& ui3DModelRoot();
    static Ref<Transform> mainLightRoot();
    static Ref<Light> ui3DModelLight();
    static DisplayLightTransfer& lightTransfer();
    static void SwitchLightsOff();  // creates none

    // ---- The light template
    static bool hasLightRoot();
    static Ref<Transform> LightRoot();
    static DisplayPrefabLight& prefabLight();
    static void LoadLightRoot(std::string_view path);  // replaces the present one
    static void ReleaseLightRoot();

    static void SetCustomShadowResolution(Light* light);

    // ---- Null when the asset is missing
    static Ref<Material> softEdgeMaterialTemplate(), additionalBloomMaterial();
    static Ref<GameObject> shadowReceiverPlane(), reflectionPlane(), uiLensFlarePrefab();

    static void Clear();
};

}

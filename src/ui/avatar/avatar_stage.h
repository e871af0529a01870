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

class UIAvatar;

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

    // ---- Light templates. Avatars that name the same one share its copy, which ends with the last of them.
    struct TemplateLights {
        Ref<Transform> root;
        DisplayPrefabLight& lights;
    };
    static TemplateLights LightsOf(const UIAvatar& avatar);
    static void ChooseLights(const UIAvatar& avatar, std::string_view path);  // the standard ones if there are none
    static void ReleaseLights(const UIAvatar& avatar);
    static void SwitchTemplateLightsOff();

    static void SetCustomShadowResolution(Light* light);

    // ---- Null when the asset is missing
    static Ref<Material> softEdgeMaterialTemplate(), additionalBloomMaterial();
    static Ref<GameObject> shadowReceiverPlane(), reflectionPlane(), uiLensFlarePrefab();

    static void Clear();
};

}

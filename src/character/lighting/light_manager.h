#pragma once

#include "app/base_manager.h"

namespace Draxen::LightSystem
{

/// Keeps one main light on in the loaded scenes, and owns the rig of fill lights for the photograph's stage.
class LightManager : public DZ::Core::BaseManager
{
public:
    void Destroy() override;
    void OnBackToLogin();

    // ---- The main light
    void OnNewSceneLoaded();  // the first runtime light becomes the target; the others go off
    static std::vector<Ref<Light>> GetLightList(const Scene& scene);
    static bool IsRuntimeLight(const Light& light);
    void SetTargetLight(Light& light);

    Ref<Light> target;

    // ---- The fill lights
    void LoadFillLight();
    Ref<Transform> fillLightRoot();
    void SetFillLightFollowTarget(Transform* follows) {}  // the rig stays where it was made
    void ShowFillLight() { SetStageMode(true); }
    void HideFillLight() { SetStageMode(false); }

    // ---- Close mode and the display stage
    void ShowCloseLight();
    void HideCloseLight();
    Ref<Material> envLightSetting();  // loaded on demand
    void SetEnvLight();               // applies and releases it

    static void Describe(TypeBuilder<LightManager>& t);

private:
    void SetStageMode(bool on);

    bool inStageMode = false;
    Ref<GameObject> fillLightPrefab, rig;
    Ref<Light> mainFillLight;
    Ref<Material> envLightSetting_;
};

}

#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Chooses and draws the shadows of characters.
class ShadowManager : public DZ::Core::BaseManager
{
public:
    std::vector<const Type*> GetDeps() override;

    // TODO(render/shadows): keep the choices of each registered model, and the one caster of a character's own shadow
    void RegisteShadowModel(int instanceId, Transform* root, Callback<void(bool)> setShadowCasting) {}
    void UnregisteShadowModel(int instanceId) {}
    void AddModelRenderer(int instanceId, Renderer* renderer) {}
    void RemoveModelRenderer(int instanceId, Renderer* renderer) {}
    void SetModelRadius(int instanceId, float radius) {}
    void IsCustomShadowModelDestroy(int instanceId) {}
    void SetForceRealTimeShadow(int instanceId, bool enable, bool forceSync) {}
    void SetLowShadowEnable(int instanceId, bool enable) {}
    void InitCharacterCustomShadow(int instanceId, const std::vector<Ref<Renderer>>& renderers, Transform* target, int physiqueId,
                                   bool npcLayer)
    {}
    void SetNotCustomSoftShadowSampleByLevel(bool far) {}
    void UpdateDefaultShadow() {}
    void DestroyCharacterCustomShadow() {}
    void SetShadowHorizontalMode(bool on) { horizontalMode = on; }

    static void UpdateShadowDistance(float shadowDistance, bool needUpdateDecalSoftness);
    static float GetShadowSoftnessMul() { return 0; }  // TODO(render/shadows): that of the shadow data

    bool horizontalMode = false;  // TODO(render/shadows): cast shadows horizontally meanwhile

    static void Describe(TypeBuilder<ShadowManager>& t);
};

}

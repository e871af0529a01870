#pragma once

#include "weather/effects/particle_renderers.h"
#include "weather/effects/visiable_tag.h"

namespace Draxen::Weather
{

/// Shows a particle effect by its tag, and as far as the present weather area allows its layer.
class WeatherParticle : public Component
{
public:
    /// With `FollowCamera`, this object's position is the effect's offset from the camera.
    enum class TransformType : int { WorldSpace, FollowCamera };
    static constexpr int PARTICLE_LAYER_MASK_DEFAULT = 1023;

    std::string particlePath;
    VisiableTag visibleTag = VisiableTag::TagAny;
    int wonderTag = 0;          // with `TagWonder`: which wonder it belongs to
    int particleAreaMask = -1;  // for the authoring tools
    float amount = 0;           // as last applied; the author's with a tag that the weather doesn't drive
    TransformType transformType = TransformType::WorldSpace;
    int particleLayer = 0;  // its bit in the areas' masks

    // ---- For all enabled ones. They may be enabled and disabled meanwhile.
    static void SetFadeParticleLayerMask(int mask);  // of the area that the next fade leads to
    static void BeginFade();                         // from what shows now, also where that fade was cut off
    static void UpdateAllParticleFade(float t);
    static void UpdateAllParticle(float deltaTime);
    static void UpdateAllUnderWaterChanged();
    static void SetEffectLevel(int level);

    // ---- Wonders, which scripts play. Overrides of the weather hide them.
    static inline bool wonderVisible = true;

    static void PlayWonder(int tag, float fadeTime);
    static void StopWonder(float fadeTime);
    static void ClearWonder();
    static void SetWonderVisible(bool visible);

    void ChangeTransformType(TransformType type);                    // the effect stays where it is
    void ReleaseParticle() { renderer.ReleaseParticleResources(); }  // until it is wanted again

    static void Describe(TypeBuilder<WeatherParticle>& t);

protected:
    void Start() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override { ReleaseParticle(); }

private:
    static void UpdateAllWonderFade(float deltaTime);
    void CatchUp();             // with what has changed since the last fade
    void UpdateParticleFade();  // by the area
    void UpdateParticle(float deltaTime);
    void UpdateWonderFade();
    void UpdateUnderWaterChanged();
    void Show(float newAmount);

    WeatherParticleRenderer renderer;
    Ref<GameObject> effect;  // the renderer's, which a copy brings along and replaces
    bool hasStarted = false;
};

}

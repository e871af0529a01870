#pragma once

#include "entities/names.h"
#include "host/maths/curve.h"
#include "host/scene/component.h"

namespace Draxen::ParticleEffect
{

class ParticleEffectBehaviour;

/// What a skill effect does to the picture and the camera while it plays. Its generator starts it; in a preview scene it
/// follows the particle system beside it. The curves run over the seconds since the start.
class ParticleEffectModel : public Component
{
public:
    void PlayEffect(Entites::Entity* caster, bool isMainPlayer);
    void PlayEffect();
    void StopEffect();
    Ref<ParticleEffectBehaviour> effectPlayer();  // that of the main camera, added when it is missing

    bool isGlobalEffect = false;  // plays regardless of the caster

    bool isDarkWorldEnabled = false;
    bool forceEnableDarkWorld = false;  // even when the player has switched the special effects of skills off
    AnimationCurve darkWorldCurve = AnimationCurve::Linear(0, 0, 1, 0);

    bool isRadialBlurEnabled = false;
    AnimationCurve radialBlurStrengthCurve = AnimationCurve::Linear(0, 1, 1, 1);
    AnimationCurve mask = AnimationCurve::Linear(0, 0, 0, 1);
    float strengthMultiplier = 1, distance = 0.25f, colorImpact = 1;
    Ref<Transform> movingCenter;

    bool isCameraShakeEnabled = false;
    AnimationCurve XAxisShakeCurve = AnimationCurve::Linear(0, 0, 1, 0), YAxisShakeCurve = XAxisShakeCurve,
                   ZAxisShakeCurve = XAxisShakeCurve;

    bool isLutBlendToEnabled = false;
    Ref<Texture2D> lutTex;
    AnimationCurve lutBlendStrength = AnimationCurve::Linear(0, 1, 1, 1);

    bool isCameraRotateEnabled = false;
    AnimationCurve rotateCurveX, rotateCurveY, rotateCurveZ;  // pitch, yaw and roll in degrees

    static void Describe(TypeBuilder<ParticleEffectModel>& t);

protected:
    void Update() override;
    void OnDisable() override { StopEffect(); }
    void OnDestroy() override;

private:
    void StartDarkWorld();
    void StopDarkWorld();
    Ref<AnimationClip> BuildShakeClip();

    inline static std::vector<Ref<ParticleEffectModel>> darkening;  // those whose dark world is on

    Ref<Entites::Entity> entity, target;  // the latter as it was locked when the world went dark
    Ref<ParticleEffectBehaviour> effectBehaviour;
    Ref<AnimationClip> cameraShakeClip;
    bool isPlayed = false;  // in a preview scene
};

}
